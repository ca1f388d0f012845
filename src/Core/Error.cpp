#include "Core/Error.h"

#include "Core/Text/AppText.h"

#include <new>

InternalError::InternalError(const QString& detail)
    : Error(AppText::bilingual(u"应用内部出错，这一步没有完成。已保存的内容不受影响，请再试一次。",
                               u"Something inside the app failed, so this was not done. What was saved is not "
                               u"affected. Please try again."),
            detail) {}

QString messageOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const Error& failure) {
        return failure.message();
    } catch (const std::bad_alloc&) {
        return AppText::bilingual(u"内存不足。请关闭一些程序，再试一次。",
                                  u"There is not enough memory. Close some programs and try again.");
    } catch (...) {
        return InternalError(QString()).message();
    }
}
