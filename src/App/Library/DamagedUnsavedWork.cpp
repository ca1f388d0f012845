#include "App/Library/DamagedUnsavedWork.h"

#include "Core/Files/Folders.h"
#include "Core/Json/JsonText.h"

#include <QJsonArray>
#include <QMimeDatabase>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {

/// The text up to its end or to where the record is damaged.
std::optional<QString> textOf(const QString& key, const QString& record) {
    const QRegularExpression member(uR"("%1"\s*:\s*("(?:[^"\\]++|\\u[0-9A-Fa-f]{4}|\\[^u])*+))"_s.arg(key));
    const QString text = member.match(record).captured(1);
    QString read;
    if (!text.isEmpty()) {
        ignoringErrors([&] { read = parseJson(u"[%1\"]"_s.arg(text).toUtf8())[0].toString(); });
    }
    return read.isEmpty() ? std::nullopt : std::optional(read);
}

}  // namespace

UnsavedWork damagedUnsavedWork(const QByteArray& record, const QString& folder) {
    const QString text = QString::fromUtf8(record);
    UnsavedWork work{.taskInstruction = textOf(u"taskInstruction"_s, text),
                     .workflow = textOf(u"workflow"_s, text),
                     .isDamaged = true};
    for (const FolderEntry& entry : Files::contents(folder)) {
        const Date date = Files::modificationDate(folder + u'/' + entry.path).value_or(Date());
        work.changedAt = std::max(work.changedAt, date);
        if (entry.kind != FileKind::file || !entry.path.contains(u'/')) continue;
        const QString type = QMimeDatabase().mimeTypeForFile(entry.path, QMimeDatabase::MatchExtension).name();
        if (type.startsWith(u"image/")) {
            work.files.push_back({.path = entry.path, .kind = VantleBundleSupplementKind::screenshot, .addedAt = date});
        } else if (type.startsWith(u"audio/")) {
            // A spoken note that was being recorded looks like any other, and nobody knows what was played meanwhile.
            work.files.push_back({.path = entry.path,
                                  .kind = VantleBundleSupplementKind::audio,
                                  .addedAt = date,
                                  .isUnfinished = true,
                                  .mayBeFromLoudspeakers = true});
        }
    }
    return work;
}
