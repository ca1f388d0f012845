#include "App/Notices.h"

#include "Core/Error.h"
#include "Core/ErrorReport.h"
#include "Core/Text/AppText.h"

#include <QCoreApplication>
#include <QPointer>

void Notices::post(const QString& title, const QString& message, bool showsDesktopBubble) {
    dismiss();  // it may lie behind a sheet: only what opens anew comes to the front
    show(title, message, showsDesktopBubble);
}

void Notices::askToFinishEdits(const QString& message, std::function<void()> afterwards, bool isCalledNow) {
    dismiss();
    isCalled_ = isCalledNow;
    Q_EMIT changed();  // known before the question opens
    afterEdits_ = std::move(afterwards);
    show(AppText::bilingual(u"请先处理当前编辑", u"Finish Your Edits First"), message, false);
}

void Notices::show(const QString& title, const QString& message, bool showsDesktopBubble) {
    wayOut_.clear();
    takeWayOut_ = {};
    id_ = QUuid::createUuid();
    title_ = title;
    message_ = message;
    showsDesktopBubble_ = showsDesktopBubble;
    Q_EMIT changed();
}

void Notices::offer(const QString& title, const QString& message, const QString& wayOut,
                    std::function<void()> takeWayOut) {
    post(title, message);
    wayOut_ = wayOut;
    takeWayOut_ = std::move(takeWayOut);
    Q_EMIT changed();
}

void Notices::takeWayOut() {
    const auto take = std::exchange(takeWayOut_, {});
    dismiss();
    if (take) take();
}

void Notices::present(const std::exception_ptr& error, const QString& title) { post(title, messageOf(error)); }

void Notices::tellUnawaitedFailures() {
    installErrorReporter([notices = QPointer(this)](const std::exception_ptr& error) {
        logError(error);
        // The application object is there for all threads to the end, this one may be gone.
        const auto tell = [=] {
            if (notices) notices->present(error, AppText::bilingual(u"发生了意外错误", u"Something Went Wrong"));
        };
        QMetaObject::invokeMethod(QCoreApplication::instance(), tell, Qt::QueuedConnection);
    });
}

void Notices::dismiss() {
    if (!isShown()) return;
    id_ = {};
    title_.clear();
    message_.clear();
    wayOut_.clear();
    takeWayOut_ = {};
    afterEdits_ = {};
    Q_EMIT changed();
}
