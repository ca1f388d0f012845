#include "Bundle/Editing/SemanticBundleBaselineWriter.h"

#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Bundle/Request/BundleTaskContract.h"
#include "Bundle/TaskAssembly/TaskAssemblyMarkdownRenderer.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"
#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

namespace {

QString textOf(SemanticBundleBaselineError::Kind kind, const QString& detail) {
    using enum SemanticBundleBaselineError::Kind;
    switch (kind) {
        case verificationMismatch:
            return AppText::bilingual(u"AI 结果保存校验未通过（%1），原始内容未改变。",
                                      u"AI result save verification failed (%1); original content unchanged.",
                                      {detail});
        case unreadableTask:
            return AppText::bilingual(u"工作包缺少可安全整理的任务证据。",
                                      u"The work bundle has no readable task evidence.");
        case rejectedCandidate:
        case inconsistentCompilation:
            return AppText::bilingual(u"AI 结果未通过证据与安全校验，已保留原始工作包。",
                                      u"The AI result failed evidence and safety validation. The original work bundle "
                                      u"is preserved.");
    }
    Q_UNREACHABLE();
}

using Failure = SemanticBundleBaselineError;

const QString provenance = u"ai-generated-evidence-validated"_s;
const QString checksums = u"checksums.sha256"_s;

void require(bool isSame, const QString& detail) {
    if (!isSame) throw Failure(Failure::Kind::verificationMismatch, detail);
}

QJsonObject readObject(const QString& path) {
    const QJsonValue document = parseJson(InputFile(path).readAll(VantleArchiveIO::largestDocument));
    require(document.isObject(), u"json-object"_s);
    return document.toObject();
}

void write(const QString& path, const QByteArray& content) { Files::write(path, content, Storage::temporary); }

/// A revision says who wrote its texts.
bool noteOrigin(QJsonObject& document) {
    if (!document[u"revision"].isObject()) return false;
    QJsonObject revision = document[u"revision"].toObject();
    revision[u"taskInstructionOrigin"_s] = revision[u"workflowOrigin"_s] = provenance;
    document[u"revision"_s] = revision;
    return true;
}

void writeTask(const BundleTaskDocument& task, const VantleBundleInspection& source, const QString& folder) {
    QJsonObject document = readObject(folder + u"/task.json"_s);
    const QJsonObject members = toJson(task).toObject();
    for (auto member = members.begin(); member != members.end(); ++member) document[member.key()] = member.value();
    document.remove(u"userAuthoredInstruction"_s);
    document.remove(u"userAuthoredWorkflow"_s);
    document[u"taskAuthority"_s] = QJsonObject{{u"file"_s, u"TASK.md"_s},
                                               {u"provenance"_s, provenance},
                                               {u"sourceBundleID"_s, uuidText(task.bundleID)},
                                               {u"sourceArchiveSHA256"_s, source.archiveSHA256()}};
    noteOrigin(document);
    write(folder + u"/task.json"_s, writeJson(document, JsonStyle::indented));

    QJsonObject manifest = readObject(folder + u"/manifest.json"_s);
    if (noteOrigin(manifest)) write(folder + u"/manifest.json"_s, writeJson(manifest, JsonStyle::indented));
    write(folder + u"/TASK.md"_s, TaskAssemblyMarkdownRenderer::taskMarkdown(task).toUtf8());
    write(folder + u"/WORKFLOW.md"_s,
          TaskAssemblyMarkdownRenderer::workflowMarkdown(task, source.assetRecords).toUtf8());
}

void writeChecksums(const std::vector<QString>& names, const QString& folder, const StopCheck& check) {
    QString lines;
    for (const QString& name : names) {
        if (name == checksums) continue;
        lines += VantleFileHash::hexDigest(folder + u'/' + name, check) + u"  "_s + name + u'\n';
    }
    write(folder + u'/' + checksums, lines.toUtf8());
}

void requireWritten(const VantleBundleInspection& written, const BundleTaskDocument& task,
                    const VantleBundleInspection& source) {
    require(written.taskDocument == task, u"task-document"_s);
    require(written.manifest.bundleID == source.manifest.bundleID, u"bundle-identity"_s);
    require(written.assetRecords == source.assetRecords, u"evidence-records"_s);
    require(written.taskMarkdown && written.taskMarkdown->contains(BundleTaskContract::authorityAndDispatchMarkdown()),
            u"authority"_s);
}

}  // namespace

SemanticBundleBaselineError::SemanticBundleBaselineError(Kind kind, const QString& detail)
    : Error(textOf(kind, detail)), kind_(kind) {}

VantleBundleResult SemanticBundleBaselineWriter::write(const SemanticTaskCompiler::Compilation& draft,
                                                       const VantleBundleInspection& source, const QString& zipPath,
                                                       std::stop_token stop) const {
    require(Paths::isStrictlyInside(zipPath, temporaryFolder_), u"staging-ownership"_s);
    const StopCheck check(stop);
    const bool completeRecording = draft.candidate.schemaVersion == SemanticTaskCompiler::candidateSchemaV2;
    const BundleTaskDocument task =
        applying(draft, taskForCompilation(source, completeRecording, stop), source.archiveSHA256());

    const VantleBundleMaterializationSession session(source);
    session.requireInspectedArchive(check);
    const ScratchFolder root(temporaryFolder_ + u"/Brivanta-Semantic-"_s + uuidText(QUuid::createUuid()));
    const QString folder = root.path() + u"/bundle"_s;
    session.archive().extractArchive(source.archiveEntries, folder, check);
    writeTask(task, source, folder);
    writeChecksums(source.archiveEntries, folder, check);

    const QString packed = root.path() + u"/bundle.zip"_s;
    VantleArchiveIO::createArchive(folder, source.archiveEntries, packed, check, Storage::temporary);
    BundleArchivePreflight().validate(packed, source.archiveEntries, check);
    const VantleBundleInspection written = VantleBundleInspector(root.path()).inspect(packed, check);
    requireWritten(written, task, source);
    if (!session.archive().file().isUnchanged()) session.requireInspectedArchive(check);

    Files::move(packed, zipPath, Storage::temporary);
    return {.bundleID = task.bundleID,
            .zipPath = zipPath,
            .byteSize = written.archiveByteSize,
            .sizeStatus = BundleSizePolicy().sizeStatus(written.archiveByteSize),
            .completeness = written.manifest.completeness,
            .riskCount = static_cast<qint64>(written.manifest.riskFindings.size()),
            .sessionDurationMs = written.manifest.session.durationMilliseconds().value_or(0)};
}
