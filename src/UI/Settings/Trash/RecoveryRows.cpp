#include "UI/Settings/Trash/RecoveryRows.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Settings/Trash/RecoveryTrashPresentation.h"

RecoveryRow RecoveryRow::of(const RecoveryEntrySummary& entry, Date now) {
    return {.entry = entry, .remaining = RecoveryTrashPresentation::remainingTime(entry.expiresAt, now)};
}

QString RecoveryRow::symbol() const {
    const bool isRecording = entry.kind == RecoveryEntryKind::discardedRecording;
    return isRecording ? QStringLiteral("record.circle") : QStringLiteral("doc.zipper");
}

QString RecoveryRow::kind() const {
    const bool isRecording = entry.kind == RecoveryEntryKind::discardedRecording;
    return isRecording ? AppText::bilingual(u"放弃的录制", u"Discarded recording")
                       : AppText::bilingual(u"已删工作包", u"Deleted work bundle");
}

QString RecoveryRow::version() const { return AppText::versionAndTime(entry.version, entry.originalCreatedAt); }

QString RecoveryRow::removed() const {
    return AppText::bilingual(u"删除于 %1", u"Removed %1", {AppText::dateAndTime(entry.discardedAt)});
}

QString RecoveryRow::size() const { return AppText::fileSize(entry.byteSize); }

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
