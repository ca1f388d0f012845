#include "Capture/Audio/AudioCaptureStartError.h"

#include "Core/Files/FileError.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Text/AppText.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Microphone.h"

namespace {

/// The kind of the failure and its number, such as "Microphone (6)".
QString shortForm(const std::exception_ptr& error) {
    const auto form = [](const char* kind, int number) {
        return QStringLiteral("%1 (%2)").arg(QLatin1String(kind)).arg(number);
    };
    try {
        std::rethrow_exception(error);
    } catch (const MicrophoneError& failure) {
        return form("Microphone", failure.code());
    } catch (const AudioFileError& failure) {
        return form("AudioFile", failure.code());
    } catch (const FileError& failure) {
        return form("File", failure.code());
    } catch (const CaptureSessionError& failure) {
        return form("CaptureSession", static_cast<int>(failure.kind()));
    } catch (...) {
        return form("Unknown", 0);
    }
}

}  // namespace

AudioCaptureStartError::AudioCaptureStartError(std::exception_ptr underlyingError)
    : Error(AppText::verbatimBilingual(
                u"未能启动麦克风录音。请在“系统设置 → 声音 → 输入”中选择 Mac "
                u"内置麦克风或其他可用输入设备，再试一次；也请确认已允许麦克风访问。",
                u"Microphone recording could not start. In System Settings → Sound → Input, select the Mac's built-in "
                u"microphone or another available input and try again. Also check that microphone access is allowed.") +
            QStringLiteral("\n\n") + shortForm(underlyingError)),
      underlyingError_(std::move(underlyingError)) {}
