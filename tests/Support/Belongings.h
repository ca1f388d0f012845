#pragma once

#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Jobs/RecordingPlaces.h"
#include "Bundle/Trash/RecoveryEntries.h"
#include "Support/TestApplication.h"

#include <unistd.h>

/// What users remember of the things that they have made, by kind.
class Diary {
  public:
    void note(const QString& kind, const QUuid& id, const QString& fact = {}) {
        if (!facts_[kind].try_emplace(id, fact).second || reader_ < 0) return;
        const QByteArray line = QStringList{kind, id.toString(), fact}.join(u'\t').toUtf8() + '\n';
        if (::write(reader_, line.constData(), std::size_t(line.size())) < 0) throw std::runtime_error("no reader");
    }
    bool has(const QString& kind, const QUuid& id) { return facts_[kind].contains(id); }
    const std::map<QUuid, QString>& all(const QString& kind) { return facts_[kind]; }

    /// From now on another process learns at once what is noted here. A pipe is never full as a disk may be.
    void writeTo(int pipe) { reader_ = pipe; }
    /// Notes what the other process does, until that ends.
    void readFrom(int pipe) {
        QByteArray text;
        char part[4096];
        for (ssize_t size = 0; (size = ::read(pipe, part, sizeof part)) > 0;) text.append(part, size);
        for (const QString& line : QString::fromUtf8(text).split(u'\n', Qt::SkipEmptyParts)) {
            const QStringList parts = line.split(u'\t');
            note(parts[0], QUuid(parts[1]), parts[2]);
        }
    }

  private:
    std::map<QString, std::map<QUuid, QString>> facts_;
    int reader_ = -1;
};

/// All that the user has, as it lies on the disk, in the trash or outside.
struct Belongings {
    struct Task {
        QString title;
        QString zip;
    };
    std::map<QUuid, Task> tasks;
    std::set<QUuid> recordings;  ///< that are not tasks yet

    explicit Belongings(const TestApplication& app) {
        const RecoveryEntries trash(app.folders.recoveryTrash());
        for (const RecoveryEntryHead& entry : trash.all()) {
            const QString folder = trash.path(entry.summary.id) + QStringLiteral("/work-bundle/");
            if (entry.sessionID) recordings.insert(*entry.sessionID);
            if (!entry.task) continue;
            const QUuid& id = entry.task->id;
            tasks[id] = {entry.summary.title, folder + VantleTaskRecord::archiveName(id)};
        }
        for (const VantleTaskRecord& task : app.model->tasks().records()) {
            tasks[task.id] = {task.title, app.model->tasks().zipPath(task.id).value_or(QString())};
        }
        const RecordingPlaces places(app.folders.captures(), app.folders.packagingRecovery());
        for (const QUuid& id : places.all()) {
            if (places.find(id).stage > RecordingStage::beginning) recordings.insert(id);
        }
    }
};

/// Writes down what is new, and returns what is gone although nobody has deleted it for good.
inline QStringList takeStock(const TestApplication& app, Diary& diary) {
    const Belongings mine(app);
    for (const auto& [id, task] : mine.tasks) {
        if (diary.has(QStringLiteral("task"), id)) continue;
        const auto bundle = VantleBundleInspector(app.folders.temporary()).inspect(task.zip);
        diary.note(QStringLiteral("task"), id, bundle.archiveSHA256() + task.title);
        diary.note(QStringLiteral("made"), bundle.manifest.session.id);
    }
    for (const QUuid& id : mine.recordings) diary.note(QStringLiteral("recording"), id);

    QStringList lost;
    for (const auto& [id, fact] : diary.all(QStringLiteral("task"))) {
        if (!mine.tasks.contains(id) && !diary.has(QStringLiteral("deleted"), id)) lost += fact;
    }
    for (const auto& [id, fact] : diary.all(QStringLiteral("recording"))) {
        const bool isThere = mine.recordings.contains(id) || diary.has(QStringLiteral("made"), id);
        if (!isThere && !diary.has(QStringLiteral("deleted"), id)) lost += uuidText(id);
    }
    return lost;
}
