#pragma once

#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Support/TestApplication.h"

#include <QRegularExpression>

/// All that the user has, what became of the jobs, and every file in the data folder; for each UUID there is an x.
inline QString describe(const TestApplication& app) {
    QStringList found;
    const auto add = [&](const char* what, const QString& name) { found += QLatin1String(what) + u' ' + name; };
    for (const VantleTaskRecord& task : app.model->tasks().records()) {
        const QString zip = *app.model->tasks().zipPath(task.id);
        const auto bundle = VantleBundleInspector(app.folders.temporary()).inspect(zip);
        add("task", task.title);
        add("objective", bundle.taskDocument->objective);
        for (const TranscriptSegment& segment : bundle.transcript) add("narration", segment.text);
    }
    for (const auto& recording : app.model->unfinishedRecordings()->pendingTranscriptions()) {
        add("recording", recording.title);
    }
    for (const auto& entry : app.model->trash()->recoveryEntries()) add("in the trash", entry.title);
    for (const BackgroundWorkJob& job : app.model->jobs()->all()) {
        add("job", rawValue(job.phase) + u' ' + job.errorMessage.value_or(QString()));
    }
    for (const FolderEntry& entry : Files::contents(app.folders.data())) {
        if (entry.kind == FileKind::file) add("file", entry.path);
    }
    static const QRegularExpression uuid(QStringLiteral("[0-9A-F-]{36}"));
    return found.join(u'\n').replace(uuid, QStringLiteral("x"));
}
