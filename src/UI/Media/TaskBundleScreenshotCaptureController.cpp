#include "UI/Media/TaskBundleScreenshotCaptureController.h"

#include "Bundle/Inspection/PictureReader.h"
#include "Capture/ManualScreenshot/ScreenshotCaptureProcess.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Text/AppText.h"
#include "Platform/EscapeKeyMonitor.h"
#include "Platform/WindowActivation.h"
#include "Style/ScreenReader.h"
#include "UI/Media/NewMediaFile.h"

#include <QGuiApplication>
#include <QPointer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// Takes all our windows off the screen, as long as it lives.
class HiddenApplication {
  public:
    explicit HiddenApplication(Activity& activity) : activity_(activity) {
        activity_.set(&Activity::State::isCapturingSupplementScreenshot, true);
        for (QWindow* window : QGuiApplication::topLevelWindows()) {
            if (!window->isVisible()) continue;
            windows_.emplace_back(window, window->framePosition());
            window->hide();
        }
    }
    ~HiddenApplication() {
        for (const auto& [window, position] : windows_) {
            if (!window) continue;
            window->setFramePosition(position);  // or the window manager would choose another
            window->show();
        }
        if (front_) bringToFront(*front_);
        activity_.set(&Activity::State::isCapturingSupplementScreenshot, false);
    }
    Q_DISABLE_COPY_MOVE(HiddenApplication)

  private:
    Activity& activity_;
    const QPointer<QWindow> front_ = QGuiApplication::focusWindow();
    std::vector<std::pair<QPointer<QWindow>, QPoint>> windows_;
};

}  // namespace

void TaskBundleScreenshotCaptureController::captureSupplementScreenshot() {
    if (!viewModel_->changes()->obstacles().screenshot.isEmpty()) return;
    errorMessage_.clear();
    setCapturing(true);
    work_.start(capture());
}

Async<> TaskBundleScreenshotCaptureController::capture() {
    std::shared_ptr<const ScratchFolder> files;
    QString path;
    try {
        files = viewModel_->cache();
        path = newMediaFile(files->path(), u"captured-screenshots"_s, u"screenshot"_s, u"png"_s);
    } catch (const Error&) {
        end(AppText::bilingual(u"无法准备截图文件：%1", u"Could not prepare the screenshot file: %1",
                               {messageAbout(viewModel_->title(), std::current_exception())}));
        co_return;
    }

    auto isTaken = AsyncResult<bool>(false);
    {
        const HiddenApplication hidden(*app_->activity());
        ScreenReader::say(
            AppText::bilingual(u"截图：按 Tab 选择窗口，按回车截取，按 Esc 取消。",
                               u"Capture the screen: Tab chooses a window, Return takes the picture, Escape cancels."));
        const EscapeKeyMonitor escape([this] { cancel(); });
        isTaken = co_await picture_.run(takePicture(path)).result();
    }
    if (!isTaken.error() && isTaken.take()) {
        viewModel_->changes()->importSupplements({path}, VantleBundleSupplementKind::screenshot);
        end();
        co_return;
    }
    ignoringErrors([&path] { Files::remove(path); });
    const bool hasFailed = isTaken.error() && !isCancellation(isTaken.error());
    if (hasFailed) logError(isTaken.error());
    end(hasFailed
            ? AppText::bilingual(u"截图没有完成，请确认屏幕录制权限后再试一次。",
                                 u"The screenshot was not completed. Confirm Screen Recording access and try again.")
            : QString());
}

Async<bool> TaskBundleScreenshotCaptureController::takePicture(QString path) {
    co_await clock_.sleep(180ms);  // until the windows are gone and what was behind them is drawn
    const int status = co_await ScreenshotCaptureProcess::run(
        program_, {u"-i"_s, u"-o"_s, u"-x"_s, u"-t"_s, u"png"_s, path}, &ScreenReader::say);
    if (status == ScreenshotCaptureProcess::dismissed) co_return false;
    const auto isPicture = [path](const std::stop_token&) { return !readPicture(path).isNull(); };
    if (status != ScreenshotCaptureProcess::written || !co_await inBackground(isPicture)) {
        throw InternalError(u"The screenshot program ended with status %1."_s.arg(status));
    }
    co_return true;
}

void TaskBundleScreenshotCaptureController::end(const QString& errorMessage) {
    errorMessage_ = errorMessage;
    setCapturing(false);
}

void TaskBundleScreenshotCaptureController::setCapturing(bool isCapturing) {
    isCapturing_ = isCapturing;
    viewModel_->changes()->set(&TaskPageState::isCapturingScreenshot, isCapturing);
    Q_EMIT changed();
}
