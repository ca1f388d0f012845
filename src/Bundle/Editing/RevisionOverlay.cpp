#include "Bundle/Editing/RevisionOverlay.h"

#include "Bundle/Editing/RevisionTaskMarkdown.h"
#include "Bundle/Editing/UserAuthoredTask.h"
#include "Bundle/Editing/VantleBundleUserAuthoredText.h"
#include "Bundle/TaskAssembly/TaskAssemblyMarkdownRenderer.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

#include <QJsonArray>
#include <QJsonObject>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

const QString taskName = u"task.json"_s;
const QString assetsName = u"assets.jsonl"_s;
const QString userAuthored = u"user-authored"_s;
const QString userSupplement = u"user-supplement"_s;

QJsonObject merged(QJsonObject object, const QJsonObject& members) {
    for (auto member = members.begin(); member != members.end(); ++member) object[member.key()] = member.value();
    return object;
}

/// task.json of the old bundle. A damaged one counts as absent, as for every reader.
QJsonObject taskOf(const VantleArchiveIO& source) {
    QJsonObject task;
    if (!source.contains(taskName)) return task;
    const QByteArray text = source.readEntry(taskName, VantleArchiveIO::largestDocument);
    ignoringErrors([&] { task = parseJson(text).toObject(); });
    return task;
}

QString originOf(const std::optional<QString>& userText, bool hasDraft, const QString& otherwise) {
    if (userText) return userAuthored;
    return hasDraft ? u"ai-generated-evidence-validated"_s : otherwise;
}

/// What assets.jsonl tells of a file that the user added, beyond what it tells of every file.
QJsonObject supplementMetadata(const StagedSupplement& supplement) {
    QJsonObject metadata{{u"provenance"_s, userSupplement},
                         {u"originalFileName"_s, supplement.originalFileName},
                         {u"importedAt"_s, isoText(supplement.importedAt)}};
    if (supplement.durationMs) metadata[u"durationMs"_s] = *supplement.durationMs;
    return metadata;
}

/// The same from an earlier revision. That may come from anywhere.
QJsonObject retainedSupplementMetadata(const QJsonObject& row) {
    if (row[u"provenance"] != userSupplement) return {};
    QJsonObject metadata{{u"provenance"_s, userSupplement}};
    const auto retainText = [&](const QString& key, qsizetype maximumBytes) {
        const QJsonValue value = row[key];
        if (value.isString() && value.toString().toUtf8().size() <= maximumBytes) metadata[key] = value;
    };
    retainText(u"originalFileName"_s, 4096);
    retainText(u"importedAt"_s, 128);
    if (row[u"durationMs"].toDouble(-1) >= 0) metadata[u"durationMs"_s] = row[u"durationMs"];
    return metadata;
}

QByteArray assetRows(const QByteArray& rows, const QByteArray& sourceRows,
                     const std::vector<StagedSupplement>& supplements) {
    std::map<QString, QJsonObject, Text::Less> metadata;
    for (const auto& row : fromJsonLines<JSONValue>(sourceRows)) {
        const QJsonObject asset = row.toQJson().toObject();
        metadata[asset[u"id"].toString()] = retainedSupplementMetadata(asset);
    }
    for (const StagedSupplement& supplement : supplements) {
        metadata[supplement.asset.id] = supplementMetadata(supplement);
    }
    QByteArray result;
    for (const auto& row : fromJsonLines<JSONValue>(rows)) {
        const QJsonObject asset = row.toQJson().toObject();
        result += writeJson(merged(asset, metadata[asset[u"id"].toString()])) + '\n';
    }
    return result;
}

QJsonArray supplementDescriptors(const std::vector<StagedSupplement>& supplements,
                                 const std::vector<AssetRecord>& assets) {
    QJsonArray descriptors;
    for (const StagedSupplement& supplement : supplements) {
        const auto asset = std::ranges::find(assets, supplement.asset.id, &AssetRecord::id);
        if (asset == assets.end()) continue;
        const QJsonObject file{{u"id"_s, asset->id},
                               {u"kind"_s, supplement.isAudio() ? u"audio"_s : u"screenshot"_s},
                               {u"relativePath"_s, asset->relativePath},
                               {u"mimeType"_s, asset->mimeType},
                               {u"byteSize"_s, asset->byteSize},
                               {u"sha256"_s, asset->sha256}};
        descriptors.append(merged(file, supplementMetadata(supplement)));
    }
    return descriptors;
}

/// What the revision was made from, and what the user took away. The supplements come to it in manifest.json.
QJsonObject revisionProvenance(const VantleBundleInspection& source, const RevisionRemoval& removal,
                               const QUuid& derivedBundleID) {
    const auto list = [](const RevisionRemoval::AssetIDs& ids) {
        return toJson(std::vector<QString>(ids.begin(), ids.end()));
    };
    const auto& policy = source.manifest.taskAssemblyPolicy;
    return {
        {u"format"_s, QJsonObject{{u"identifier"_s, u"brivanta-bundle-revision"_s}, {u"version"_s, 1}}},
        {u"sourceBundleID"_s, uuidText(source.manifest.bundleID)},
        {u"sourceFormatVersion"_s, source.manifest.format.version},
        {u"sourceArchiveSHA256"_s, source.archiveSHA256()},
        {u"sourceTaskAssemblyPolicy"_s,
         policy ? QJsonObject{{u"identifier"_s, policy->identifier}, {u"version"_s, policy->version}} : QJsonValue()},
        {u"derivedBundleID"_s, uuidText(derivedBundleID)},
        {u"provenance"_s, u"derived-revision"_s},
        {u"removedAssetIDs"_s, list(removal.removedAssetIDs)},
        {u"requiredRemovedAssetIDs"_s, list(removal.requiredRemovedAssetIDs)}};
}

QJsonObject taskMembers(const BundleTaskDocument& task) {
    QJsonObject json = toJson(task).toObject();
    if (task.userAuthoredWorkflow) {
        QJsonArray steps = json[u"workflow"].toArray();
        QJsonObject step = steps.takeAt(steps.size() - 1).toObject();
        for (const QString& absent : {u"contextRef"_s, u"observedApplicationName"_s, u"observedWindowTitle"_s}) {
            step[absent] = QJsonValue();
        }
        steps.append(step);
        json[u"workflow"_s] = steps;
    }
    return json;
}

}  // namespace

void applyUserAuthoredOverlay(const VantleBundleDraft& draft, const RevisionRemoval& removal,
                              const std::vector<StagedSupplement>& supplements,
                              const std::optional<BundleTaskDocument>& semanticTask, const VantleArchiveIO& source,
                              const BundleContents& bundle, const QString& folder) {
    const auto write = [&](const QString& name, const QByteArray& content) {
        Files::write(folder + u'/' + name, content, Storage::temporary);
    };
    const auto read = [&](const QString& name) {
        return InputFile(folder + u'/' + name).readAll(VantleArchiveIO::largestDocument);
    };

    const UserAuthoredTask userTask{
        .instruction = draft.userTaskInstruction() ? draft.userTaskInstruction() : draft.sourceUserTaskInstruction(),
        .workflow = draft.userWorkflow() ? draft.userWorkflow() : draft.sourceUserWorkflow()};
    const BundleTaskDocument task = userTask.applied(semanticTask.value_or(bundle.task));
    const QString taskOrigin = originOf(userTask.instruction, semanticTask.has_value(), u"source-task-authority"_s);
    const QUuid& sourceBundleID = draft.source().manifest.bundleID;

    namespace Markdown = TaskAssemblyMarkdownRenderer;
    const QString taskMarkdown = semanticTask ? Markdown::taskMarkdown(task, userTask.instruction, userTask.workflow)
                                              : RevisionTaskMarkdown::taskMarkdown(draft, taskOf(source), task);
    write(u"TASK.md"_s, taskMarkdown.toUtf8());
    write(u"START_HERE.md"_s, RevisionTaskMarkdown::startHereMarkdown(draft.title(), taskOrigin).toUtf8());
    if (userTask.workflow) {
        const QString notes = VantleBundleUserAuthoredText::workflowMarkdown(*userTask.workflow, sourceBundleID);
        write(u"WORKFLOW.md"_s, (notes + u'\n' + Markdown::workflowMarkdown(bundle.task, bundle.assets)).toUtf8());
    } else if (semanticTask) {
        write(u"WORKFLOW.md"_s, Markdown::workflowMarkdown(*semanticTask, bundle.assets).toUtf8());
    }

    QJsonObject revision = revisionProvenance(draft.source(), removal, bundle.bundleID);
    revision[u"taskInstructionOrigin"_s] = taskOrigin;
    revision[u"workflowOrigin"_s] = originOf(userTask.workflow, semanticTask.has_value(), u"evidence-assembled"_s);
    const QJsonObject taskAuthority{
        {u"file"_s, u"TASK.md"_s},
        {u"provenance"_s, taskOrigin},
        {u"sourceBundleID"_s, uuidText(sourceBundleID)},
        {u"sourceTaskSHA256"_s, VantleFileHash::hexDigest(draft.sourceTaskAuthority().toUtf8())}};
    write(
        taskName,
        writeJson(merged(taskMembers(task), {{u"revision"_s, revision}, {u"taskAuthority"_s, taskAuthority}})) + '\n');
    revision[u"supplements"_s] = supplementDescriptors(supplements, bundle.assets);
    const QString manifestName = u"manifest.json"_s;
    write(manifestName,
          writeJson(merged(parseJson(read(manifestName)).toObject(), {{u"revision"_s, revision}})) + '\n');
    write(assetsName,
          assetRows(read(assetsName), source.readEntry(assetsName, VantleArchiveIO::largestDocument), supplements));
}
