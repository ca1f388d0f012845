#include "UI/Settings/Trash/RecoveryRows.h"

#include "UI/Settings/Trash/RecoveryRow.h"

void RecoveryRows::setApp(AppModel* app) {
    app_ = app;
    connect(app->trash(), &TrashFlow::recoveryEntriesChanged, this, &RecoveryRows::refresh);
    connect(app->activity(), &Activity::changed, this, &RecoveryRows::refresh);
    refresh();
    work_.start(app->trash()->refreshRecoveryEntries());
}

void RecoveryRows::refresh() {
    const TrashFlow& trash = *app_->trash();
    std::vector<Row> rows;
    for (const RecoveryEntrySummary& entry : trash.recoveryEntries()) {
        rows.push_back({entry.id, QVariant::fromValue(RecoveryRow::of(entry, *trash.listedAt()))});
    }
    show(rows);
    isLoading_ = !trash.listedAt() && app_->activity()->state().trash == TrashPhase::loading;
    Q_EMIT changed();
}

QVariantList RecoveryRows::ids() const {
    QVariantList ids;
    for (const Row& row : rows()) ids.append(row.id);
    return ids;
}

void RecoveryRows::permanentlyDelete(const QVariantList& ids) {
    std::set<QUuid> entries;
    for (const QVariant& id : ids) entries.insert(id.toUuid());
    app_->trash()->permanentlyDeleteRecoveryEntries(entries);
}

void RecoveryRows::selectRestoredTask() {
    const auto id = app_->trash()->recoveryRestoredTaskID();
    if (id && app_->tasks().find(*id)) app_->selection()->chooseOnly(*id);
}
