#include "UI/Recording/UnfinishedRecordingRows.h"

#include "Core/Text/ValueTexts.h"

void UnfinishedRecordingRows::setApp(AppModel* app) {
    app_ = app;
    connect(app->unfinishedRecordings(), &UnfinishedRecordings::changed, this, &UnfinishedRecordingRows::refresh);
    refresh();
}

void UnfinishedRecordingRows::refresh() {
    std::vector<Row> rows;
    for (const PendingTranscriptionEntry& recording : app_->unfinishedRecordings()->pendingTranscriptions()) {
        const SessionDescriptor& session = recording.capture.descriptor;
        const QString details = AppText::dayAndTime(session.startedAt) + QStringLiteral("  ·  ") +
                                AppText::formatDuration(session.durationMilliseconds().value_or(0));
        rows.push_back({recording.id, QVariantMap{{QStringLiteral("id"), recording.id},
                                                  {QStringLiteral("title"), recording.title},
                                                  {QStringLiteral("details"), details}}});
    }
    show(rows);
}
