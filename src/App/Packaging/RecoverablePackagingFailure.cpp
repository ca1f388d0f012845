#include "App/Packaging/RecoverablePackagingFailure.h"

#include "Core/Text/AppText.h"

namespace {

QString describe(const std::exception_ptr& underlying, const std::optional<QString>& recoveryPath) {
    const QString reason = messageOf(underlying);
    if (!recoveryPath) return reason;
    return reason +
           AppText::bilingual(u"\n可恢复材料保留在：%1。", u"\nRecoverable material remains at: %1.", {*recoveryPath});
}

}  // namespace

RecoverablePackagingFailure::RecoverablePackagingFailure(const std::exception_ptr& underlying,
                                                         const std::optional<QString>& recoveryPath)
    : Error(describe(underlying, recoveryPath)) {}
