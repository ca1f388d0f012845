#include "UI/Shell/SpokenNews.h"

#include "App/AppModel.h"
#include "Core/Text/AppText.h"
#include "Style/ScreenReader.h"

#include <QGuiApplication>

namespace {

/// While the collectors finish, the microphone may still be open.
bool isListening(RecordingPhase phase) {
    return phase == RecordingPhase::recording || phase == RecordingPhase::finishing;
}

}  // namespace

SpokenNews::SpokenNews(AppModel& model) : model_(model) {
    connect(model.activity(), &Activity::changed, this, &SpokenNews::followRecording);
    connect(model.jobs(), &BackgroundJobs::changed, this, &SpokenNews::followJobs);
    connect(model.notices(), &Notices::changed, this, &SpokenNews::followNotices);
    connect(model.naming(), &NamingFlow::discarded, this,
            [] { ScreenReader::say(AppText::bilingual(u"已放弃这次录制。", u"The recording was discarded.")); });
}

void SpokenNews::followRecording() {
    const RecordingPhase phase = model_.activity()->state().recording;
    const RecordingPhase last = std::exchange(phase_, phase);
    if (phase == RecordingPhase::countingDown && last != phase) {
        // After the countdown has told of itself
        QMetaObject::invokeMethod(this, [this] { tellHowToEnd(); }, Qt::QueuedConnection);
    }
    if (isListening(phase) == isListening(last)) return;
    ScreenReader::holdBack(isListening(phase));
    if (isListening(phase)) return;
    // Why, when it has ended by itself: that stands in a window which the user has not called.
    const QString reason = model_.naming()->endReason();
    ScreenReader::say(reason.isEmpty() ? AppText::bilingual(u"录制已结束。", u"Recording ended.") : reason);
}

/// In few words: they must be over when the microphone opens.
void SpokenNews::tellHowToEnd() const {
    const GlobalShortcutSetup& shortcut = *model_.shortcut();
    ScreenReader::say(shortcut.works()
                          ? AppText::bilingual(u"按 %1 结束。", u"%1 ends it.", {shortcut.displayText()})
                          : AppText::bilingual(u"回到岚序的窗口就能结束。", u"End it in Pemble’s window."));
}

void SpokenNews::followJobs() {
    for (const BackgroundWorkJob& job : model_.jobs()->all()) {
        const bool isPrepared = job.phase == BackgroundWorkJob::Phase::waitingForResources && !job.errorMessage;
        if (isActive(job.phase) || isPrepared) {
            activeJobs_.insert(job.id);
        } else if (activeJobs_.erase(job.id) == 0) {
            continue;
        } else if (model_.jobs()->hasResultInLibrary(job)) {
            looks_.start(tellResult(job.title, *job.resultID));
        } else if (job.phase == BackgroundWorkJob::Phase::failed) {
            ScreenReader::say(AppText::bilingual(u"“%1”没能整理好：%2", u"“%1” could not be organized: %2",
                                                 {job.title, job.errorMessage.value_or(QString())}));
        } else if (job.errorMessage) {  // it waits until the user decides
            ScreenReader::say(AppText::bilingual(u"“%1”还没有整理好：%2", u"“%1” is not ready yet: %2",
                                                 {job.title, *job.errorMessage}));
        }
    }
}

/// Others see on the task's page what it lacks.
Async<> SpokenNews::tellResult(QString title, QUuid taskID) {
    const QString gap = co_await model_.delivery()->gapIn(taskID);
    ScreenReader::say(gap.isEmpty()
                          ? AppText::bilingual(u"工作包“%1”整理好了。", u"The work bundle “%1” is ready.", {title})
                          : AppText::bilingual(u"工作包“%1”已生成，但还不完整：%2",
                                               u"The work bundle “%1” is there, but incomplete: %2", {title, gap}));
}

void SpokenNews::followNotices() {
    const Notices& notices = *model_.notices();
    if (std::exchange(notice_, notices.id()) == notices.id() || !notices.isShown()) return;
    if (QGuiApplication::focusWindow() || notices.isAboutEdits()) return;  // its dialog has the keyboard
    ScreenReader::say(AppText::bilingual(u"%1：%2", u"%1: %2", {notices.title(), notices.message()}));
}
