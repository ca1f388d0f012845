#include "App/DamageNotices.h"

#include "Bundle/Library/TaskLibraryError.h"
#include "Core/Async/NextSignal.h"
#include "Core/Files/FileStatus.h"
#include "Core/Text/AppText.h"

void DamageNotices::tellOfLibrary(TaskLibraryStore& library) {
    const QString title = AppText::bilingual(u"无法读取任务库", u"Could Not Load Task Library");
    // A link that leads nowhere is the user's to mend.
    const bool isLink = Files::kind(library.folder().rootDirectory()) == FileKind::link;
    if (isLink || !TaskLibraryError::isLibraryAbsent(library.loadFailure())) {
        notices_.present(library.loadFailure(), title);
        return;
    }
    notices_.offer(title, messageOf(library.loadFailure()),
                   AppText::bilingual(u"建立新的任务库", u"Begin a New Library"), [this, &library, title] {
                       const auto begun = AsyncResult<void>::of([&] { library.beginAnew(); });
                       if (begun.error()) notices_.present(begun.error(), title);
                   });
}

void DamageNotices::tellOfJobs() {
    notices_.post(
        AppText::bilingual(u"后台作业记录已损坏，材料已保留", u"Background Jobs Were Damaged; Materials Preserved"),
        AppText::bilingual(u"损坏的记录已保留。这些录制可以重新命名并继续。",
                           u"The damaged list was kept. Its recordings wait to be named again."));
}

void DamageNotices::tellOfUnreadJobs(const std::exception_ptr& error) {
    notices_.present(error, AppText::bilingual(u"后台作业记录无法读取，材料已保留",
                                               u"Background Jobs Cannot Be Read; Materials Preserved"));
}

Async<> DamageNotices::tellOfSettings(QString keptFile) {
    while (notices_.isShown()) co_await nextSignal(notices_, &Notices::changed);
    notices_.post(AppText::bilingual(u"设置文件已损坏", u"The Settings Were Damaged"),
                  AppText::bilingual(u"还能读出的设置仍然有效，其余的请重新设置。损坏的文件已另存为“%1”。",
                                     u"What could still be read of them holds. Please set the others again. The "
                                     u"damaged file was kept as “%1”.",
                                     {keptFile}));
}
