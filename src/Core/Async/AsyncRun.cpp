#include "Core/Async/AsyncRun.h"

#include "Core/Async/AsyncScope.h"
#include "Core/ErrorReport.h"

#include <QCoreApplication>
#include <QEvent>

namespace {
constexpr auto wakeUp = QEvent::User;
}

AsyncRun::AsyncRun(Async<> work, AsyncScope& scope)
    : work_(std::move(work)), scope_(&scope), waiting_(work_.coroutine_) {
    work_.coroutine_.promise().run = this;
    wake();
}

void AsyncRun::wake() { QCoreApplication::postEvent(this, new QEvent(wakeUp)); }

void AsyncRun::end() {
    scope_ = nullptr;
    if (!isResuming_) delete this;
}

bool AsyncRun::event(QEvent* event) {
    if (event->type() != wakeUp && event->type() != QEvent::Timer) return QObject::event(event);

    isResuming_ = true;
    waiting_.resume();
    isResuming_ = false;

    const auto& result = work_.coroutine_.promise().result;
    if (!result && scope_) return true;
    const std::exception_ptr error = result ? result->error() : nullptr;
    if (scope_) scope_->remove(this);
    delete this;
    if (error) reportError(error);
    return true;
}
