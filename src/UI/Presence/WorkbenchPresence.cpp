#include "UI/Presence/WorkbenchPresence.h"

#include "Core/Text/AppText.h"

#include <algorithm>

void WorkbenchPresence::setApp(AppModel* app) {
    app_ = app;
    const auto follow = [this](auto* flow, auto signal) { connect(flow, signal, this, &WorkbenchPresence::refresh); };
    follow(app, &AppModel::personaChanged);
    follow(app->activity(), &Activity::changed);
    follow(app->processing(), &CaptureProcessing::progressChanged);
    follow(app->permissions(), &PermissionSetup::permissionsChanged);
    follow(app->notices(), &Notices::changed);
    follow(app->selection(), &WorkbenchSelection::changed);
    follow(&app->tasks(), &TaskLibraryStore::recordsChanged);
    follow(app->jobs(), &BackgroundJobs::changed);
    follow(app->delivery(), &DeliveryFlow::changed);
    refresh();
}

void WorkbenchPresence::setNavigation(OrvelWorkbenchNavigation* navigation) {
    navigation_ = navigation;
    connect(navigation, &OrvelWorkbenchNavigation::routeChanged, this, &WorkbenchPresence::refresh);
    connect(navigation, &OrvelWorkbenchNavigation::settingsSectionChanged, this, &WorkbenchPresence::refresh);
    refresh();
}

void WorkbenchPresence::refresh() {
    if (!app_ || !navigation_) return;
    const Activity& activity = *app_->activity();
    const Notices& notices = *app_->notices();
    const WorkbenchSelection& selection = *app_->selection();
    const auto selected = selection.selectedTaskID();
    OrvelWorkbenchMoment::Situation now{
        .isPackaging = activity.isPackaging() && !activity.isBackgroundWorking(),
        .packagingProgress = app_->processing()->progress(),
        .isRecording = activity.isRecording(),
        .isAwaitingTaskName = activity.isAwaitingTaskName(),
        .missingPermissions = app_->permissions()->missingCount(),
        .updatesItself = app_->updateService()->configurationMessage().isEmpty(),
        .shownRecording =
            selection.shouldShowPackagingPreview() ? app_->jobs()->find(selection.packagingPreview()->id) : nullptr,
        .selectedTask = selected ? app_->tasks().find(*selected) : nullptr,
        .hasTasks = !app_->tasks().records().empty(),
        .hasNewResult = !app_->jobs()->unreadResults().empty(),
        .delivery = app_->delivery()->clipboardDeliveryState(),
    };
    if (navigation_->route() == OrvelWorkbenchNavigation::OrvelWorkbenchRoute::Settings) {
        now.settings = navigation_->settingsSection();
    }
    if (notices.isShown()) now.notice = notices.title();
    moment_ = OrvelWorkbenchMoment::of(now).presentation();
    Q_EMIT changed();
}

QString WorkbenchPresence::speech() const {
    using enum AppPersonaSpeechMood;
    const std::pair<QStringView, AppPersonaSpeechMood> moods[] = {
        {u"shield", serious}, {u"exclamation", serious},  {u"checkmark", celebrating}, {u"pencil", working},
        {u"record", working}, {u"sparkles", encouraging}, {u"person", encouraging},
    };
    const auto* const mood =
        std::ranges::find_if(moods, [this](const auto& entry) { return moment_.symbol.contains(entry.first); });
    return decoratingSpeech(AppText::currentPersona(), moment_.title,
                            mood == std::end(moods) ? friendly : mood->second);
}
