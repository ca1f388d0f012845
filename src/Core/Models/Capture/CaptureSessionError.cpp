#include "Core/Models/Capture/CaptureSessionError.h"

#include "Core/Text/AppText.h"

CaptureSessionError CaptureSessionError::unableToCreateWorkingDirectory(const QString& reason) {
    return {Kind::unableToCreateWorkingDirectory,
            AppText::bilingual(u"无法创建录制文件夹：%1", u"Unable to create the capture workspace: %1", {reason})};
}

CaptureSessionError CaptureSessionError::collectorFailed(CaptureChannel channel, const QString& message) {
    return {Kind::collectorFailed,
            AppText::bilingual(u"采集出错：%2", u"The %1 collector failed: %2", {rawValue(channel), message})};
}

CaptureSessionError CaptureSessionError::sessionAlreadyRunning() {
    return {Kind::sessionAlreadyRunning,
            AppText::bilingual(u"已有录制正在进行。", u"A vantle session is already running.")};
}

CaptureSessionError CaptureSessionError::sessionStartCancelled() {
    return {Kind::sessionStartCancelled,
            AppText::bilingual(u"录制在准备过程中被停止。", u"The vantle session was stopped while it was preparing.")};
}

CaptureSessionError CaptureSessionError::corePermissionsMissing() {
    return {Kind::corePermissionsMissing,
            AppText::bilingual(u"需要屏幕录制、麦克风和辅助功能权限；本机语音模型为可选项。",
                               u"Screen recording, microphone, and Accessibility are required. The on-device speech "
                               u"model is optional.")};
}
