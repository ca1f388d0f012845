#include "Bundle/TaskRecordingNaming.h"

#include "Core/Text/Characters.h"
#include "Core/Text/Folding.h"
#include "Core/Text/Regex.h"

#include <QFileInfo>

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;
using TaskRecordingNaming::Recording;
using TaskRecordingNaming::Role;

namespace {

constexpr qsizetype maximumTitleBytes = 160;

/// Whole characters only. Some file systems store names decomposed, which is never the shorter form.
QString shortened(const QString& title) {
    qsizetype kept = 0;
    qsizetype bytes = 0;
    for (const QStringView character : Text::characters(title)) {
        bytes += character.toString().normalized(QString::NormalizationForm_D).toUtf8().size();
        if (bytes > maximumTitleBytes) break;
        kept += character.size();
    }
    return title.first(kept);
}

QString safeTitle(const QString& title, bool usesChinese) {
    static const Regex unsafe(u"[/\\\\:<>\"|?*\\[\\]\\p{Cc}\\p{Cf}]");
    QString safe = unsafe.replaceIn(title, u" ").simplified();
    while (safe.startsWith(u'.') || safe.startsWith(u' ')) safe.remove(0, 1);
    while (safe.endsWith(u'.') || safe.endsWith(u' ')) safe.chop(1);
    safe = shortened(Text::canonical(safe));
    if (safe.isEmpty()) return usesChinese ? u"未命名任务"_s : u"Untitled task"_s;
    return safe;
}

QString label(Role role, bool usesChinese) {
    if (role == Role::original) return usesChinese ? u"的录音"_s : u" recording"_s;
    return usesChinese ? u"任务补录的录音"_s : u" supplementary recording"_s;
}

/// The same for paths that some file system takes for one.
QString collisionKey(QString path) { return Text::foldCase(Text::foldAccents(path.replace(u'\\', u'/'))); }

bool wasMadeBefore(const Recording& a, const Recording& b) {
    if (a.capturedAtMs == b.capturedAtMs) return Text::compare(a.id, b.id) < 0;
    return a.capturedAtMs && (!b.capturedAtMs || *a.capturedAtMs < *b.capturedAtMs);
}

}  // namespace

std::optional<Role> TaskRecordingNaming::recordingRole(const QString& assetKind,
                                                       const std::optional<QString>& provenance) {
    const QString kind = assetKind.toLower();
    if (provenance == u"user-supplement" || kind == u"user-supplement.audio" || kind == u"audio.user-supplement") {
        return Role::supplementary;
    }
    if (kind == u"audio.original" || kind == u"audio" || kind == u"microphone" || kind == u"microphone.original") {
        return Role::original;
    }
    return std::nullopt;
}

QString TaskRecordingNaming::fileName(const QString& taskTitle, const QString& sourceFileName, int ordinal, Role role,
                                      bool usesChinese) {
    static const Regex usableExtension(u"^[A-Za-z0-9]{1,16}\\z");
    QString name = safeTitle(taskTitle, usesChinese) + label(role, usesChinese);
    if (ordinal > 1) name += u' ' + QString::number(ordinal);
    const QString extension = QFileInfo(sourceFileName).suffix();
    if (usableExtension.isIn(extension)) name += u'.' + extension;
    return name;
}

TaskRecordingNaming::Paths TaskRecordingNaming::relativePaths(const QString& taskTitle,
                                                              std::vector<Recording> recordings,
                                                              const std::vector<QString>& reservedPaths,
                                                              bool usesChinese) {
    std::set<QString> taken;
    for (const QString& path : reservedPaths) taken.insert(collisionKey(path));

    std::ranges::sort(recordings, wasMadeBefore);
    std::map<Role, int> ordinals;
    Paths paths;
    for (const Recording& recording : recordings) {
        QString path;
        do {
            path = u"assets/audio/"_s +
                   fileName(taskTitle, recording.relativePath, ++ordinals[recording.role], recording.role, usesChinese);
        } while (!taken.insert(collisionKey(path)).second);
        paths[recording.id] = path;
    }
    return paths;
}

JSONValue TaskRecordingNaming::rewritingPaths(JSONValue value, const Paths& newPathsByOld) {
    if (const QString* text = value.string()) {
        const auto found = newPathsByOld.find(*text);
        if (found != newPathsByOld.end()) return found->second;
    } else if (auto* members = value.object()) {
        for (auto& [key, member] : *members) member = rewritingPaths(std::move(member), newPathsByOld);
    } else if (auto* elements = value.array()) {
        for (JSONValue& element : *elements) element = rewritingPaths(std::move(element), newPathsByOld);
    }
    return value;
}

qint64 TaskRecordingNaming::supplementaryStartOffset(const SessionDescriptor& session,
                                                     const std::vector<BundleTimelineEntry>& timeline) {
    qint64 end = std::max<qint64>(0, session.durationMilliseconds().value_or(0));
    for (const BundleTimelineEntry& entry : timeline) end = std::max(end, entry.event.endMs());
    return end;
}
