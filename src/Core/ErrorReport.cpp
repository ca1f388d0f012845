#include "Core/ErrorReport.h"

#include "Core/Error.h"

#include <QDebug>

#include <cstdlib>
#include <cxxabi.h>
#include <memory>
#include <typeinfo>

namespace {

ErrorReporter& installedReporter() {
    static ErrorReporter* const reporter = new ErrorReporter;  // never destroyed: threads may report until the end
    return *reporter;
}

QString kindOf(const std::exception_ptr& error) {
    const char* const name = error.__cxa_exception_type()->name();
    const std::unique_ptr<char, decltype(&std::free)> readable(abi::__cxa_demangle(name, nullptr, nullptr, nullptr),
                                                               &std::free);
    return QString::fromUtf8(readable ? readable.get() : name);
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

void installErrorReporter(ErrorReporter reporter) { installedReporter() = std::move(reporter); }

void reportError(const std::exception_ptr& error) noexcept {
    if (isCancellation(error)) return;
    if (const ErrorReporter& reporter = installedReporter()) {
        reporter(error);
    } else {
        qWarning().noquote() << "Unexpected failure:" << kindOf(error);
    }
}
