#include "UI/Detail/EarlierChanges.h"

#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

EarlierChanges::EarlierChanges(AsyncResult<std::optional<UnsavedWork>> found, const QString& title) {
    if (found.error()) {
        description = AppText::bilingual(u"但它们无法读取：%1", u"They could not be read: %1",
                                         {messageAbout(title, found.error())});
        return;
    }
    work = found.take();
    if (!work) return;
    const QString time = AppText::dayAndTime(work->changedAt);
    description =
        work->isDamaged
            ? AppText::bilingual(u"最后一次修改：%1。其中一部分已损坏，其余的可以继续编辑。",
                                 u"Last edited on %1. Some of it is damaged; you can go on with the rest.", {time})
            : AppText::bilingual(u"最后一次修改：%1", u"Last edited on %1", {time});
}
