#include "Core/ErrorReport.h"

#include "Core/Error.h"

#include <QDebug>

#include <cstdlib>
#include <cxxabi.h>
#include <memory>
#include <mutex>
#include <typeinfo>

namespace {

struct Installed {
    std::mutex lock;
    ErrorReporter reporter;
};

Installed& installed() {
    static auto* const installed = new Installed;  // never destroyed: threads may report until the end
    return *installed;
}

ErrorReporter installedReporter() {
    const std::scoped_lock lock(installed().lock);
    return installed().reporter;
}

QString kindOf(const std::exception_ptr& error) {
    const char* const name = error.__cxa_exception_type()->name();
    const std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr),
                                                               &std::free);
    return QString::fromUtf8(readable ? readable.get() : name);
}

QString detailOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Error& failure) {
        return failure.logDetail();
    } catch (...) {
        return {};
    }
}

}  // namespace

bool isCancellation(const std::exception_ptr& error) noexcept {
    try {
        std::rethrow_exception(error);
    } catch (const CancelledError&) {
        return true;
    } catch (...) {
        return false;
    }
}

void installErrorReporter(ErrorReporter reporter) {
    const std::scoped_lock lock(installed().lock);
    installed().reporter = std::move(reporter);
}

void reportError(const std::exception_ptr& error) noexcept {
    if (isCancellation(error)) return;
    if (const ErrorReporter reporter = installedReporter()) {
        reporter(error);
    } else {
        logError(error);
    }
}

void logError(const std::exception_ptr& error) noexcept {
    if (isCancellation(error)) return;
    QStringList known{kindOf(error), detailOf(error)};
    known.removeAll(QString());
    qWarning().noquote() << "Unexpected failure:" << known.join(u": ");
}
