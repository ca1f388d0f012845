#include "Update/UpdateService.h"

#include "Core/Error.h"
#include "Core/ErrorReport.h"
#include "Core/Text/AppText.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

const QString skippedKey = QStringLiteral("brivanta.skippedUpdate.v1");

QString textOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Error& failure) {
        return failure.message();
    }
}

}  // namespace

UpdateService::UpdateService(Services services)
    : services_(std::move(services)),
      isConfigured_(services_.configuration.isSecure()),
      driver_(services_.clock, services_.network, services_.configuration) {}

void UpdateService::startScheduledChecks() {
    if (isConfigured_) work_.start(checkRegularly());
}

Async<> UpdateService::checkRegularly() {
    while (true) {
        AsyncResult<std::optional<AppcastItem>> found = co_await driver_.findUpdate().result();
        if (found.error()) {
            logError(found.error());  // mostly there is no network now
        } else if (offer_ == Offer::Hidden) {
            item_ = found.take();
            if (item_ && services_.settings.value<QString>(skippedKey) == item_->version) item_.reset();
            gentleReminderAvailable_ = deferredAutomaticPresentation_ = false;
            if (item_) holdBack();
            activityDidChange();
        }
        constexpr auto betweenChecks = 24h;
        co_await services_.clock.sleep(betweenChecks);
    }
}

void UpdateService::holdBack() {
    gentleReminderAvailable_ = true;
    deferredAutomaticPresentation_ = item_->policy != UpdateReminderPolicy::weak;
}

void UpdateService::activityDidChange() {
    if (isSafe() && deferredAutomaticPresentation_ && offer_ == Offer::Hidden) show(Offer::Shown);
    Q_EMIT changed();
}

void UpdateService::checkForUpdates() {
    if (!canCheckForUpdates()) return;
    isCheckingFeed_ = true;
    checkMessage_.clear();
    work_.start(checkForUser());
    Q_EMIT changed();
}

Async<> UpdateService::checkForUser() {
    const auto end = qScopeGuard([this] {
        isCheckingFeed_ = false;
        Q_EMIT changed();
    });
    AsyncResult<std::optional<AppcastItem>> found = co_await driver_.findUpdate().result();
    if (found.error()) {
        checkMessage_ = textOf(found.error());
        co_return;
    }
    if (offer_ != Offer::Hidden) co_return;  // the daily check was quicker
    item_ = found.take();
    if (!item_) {
        gentleReminderAvailable_ = deferredAutomaticPresentation_ = false;
        checkMessage_ = AppText::bilingual(u"当前已是最新版本。", u"You have the newest version.");
    } else {
        showAvailableUpdate();
    }
}

void UpdateService::showAvailableUpdate() {
    if (!item_ || offer_ != Offer::Hidden) return;
    gentleReminderAvailable_ = deferredAutomaticPresentation_ = true;
    activityDidChange();
}

void UpdateService::install() {
    if (offer_ != Offer::Shown) return;
    downloadProgress_ = 0;
    show(Offer::Downloading);
    installation_.start(installItem());
}

Async<> UpdateService::installItem() {
    AsyncResult<bool> isInstalled = co_await downloadAndInstall().result();
    if (isInstalled.error()) {
        gentleReminderAvailable_ = true;  // so that the user can come back to it
        show(Offer::Hidden);
        Q_EMIT installationFailed(isInstalled.error());
    } else if (isInstalled.take()) {
        item_.reset();
        show(Offer::Hidden);
        Q_EMIT installed();
    } else {
        holdBack();
        show(Offer::Hidden);
    }
}

/// False when the user has begun something else meanwhile.
Async<bool> UpdateService::downloadAndInstall() {
    const QString package = co_await driver_.download(*item_, services_.folder, [this](double progress) {
        downloadProgress_ = progress;
        Q_EMIT changed();
    });
    if (!isSafe()) co_return false;
    show(Offer::Installing);
    co_await services_.installPackage(package, item_->packageSignature);
    co_return true;
}

void UpdateService::dismiss() {
    if (offer_ == Offer::Downloading) {
        installation_.endAll();
        gentleReminderAvailable_ = true;
    }
    if (offer_ == Offer::Shown || offer_ == Offer::Downloading) show(Offer::Hidden);
}

void UpdateService::skip() {
    if (offer_ != Offer::Shown) return;
    ignoringErrors([this] { services_.settings.set(skippedKey, item_->version); });
    item_.reset();
    show(Offer::Hidden);
}

void UpdateService::show(Offer offer) {
    if (offer == Offer::Shown) gentleReminderAvailable_ = deferredAutomaticPresentation_ = false;
    offer_ = offer;
    Q_EMIT changed();
}

bool UpdateService::isSafe() {
    safetyMessage_ = services_.safetyGate();
    return safetyMessage_.isEmpty();
}

bool UpdateService::canCheckForUpdates() const {
    return isConfigured_ && !isCheckingFeed_ && offer_ == Offer::Hidden && services_.safetyGate().isEmpty();
}

QString UpdateService::installedVersion() const {
    return QStringLiteral("%1 (%2)").arg(services_.configuration.version, services_.configuration.build);
}

QString UpdateService::configurationMessage() const {
    if (isConfigured_) return {};
    return AppText::bilingual(u"此版本不会自动更新，新版本请到原来的安装来源获取。",
                              u"This version does not update itself. New versions come from where you got this one.");
}

QString UpdateService::availableUpdateDescription() const {
    if (!item_) return {};
    return AppText::bilingual(u"有新版本 %1 可用", u"Version %1 is available", {item_->displayVersion});
}
