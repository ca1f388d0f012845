#include "UI/Recording/UnfinishedRecordingRows.h"

void UnfinishedRecordingRows::setApp(AppModel* app) {
    app_ = app;
    connect(app->unfinishedRecordings(), &UnfinishedRecordings::changed, this, &UnfinishedRecordingRows::refresh);
    refresh();
}

void UnfinishedRecordingRows::refresh() {
    std::vector<Row> rows;
    for (const PendingTranscriptionEntry& recording : app_->unfinishedRecordings()->pendingTranscriptions()) {
        rows.push_back({recording.id,
                        QVariantMap{{QStringLiteral("id"), recording.id}, {QStringLiteral("title"), recording.title}}});
    }
    show(rows);
}
