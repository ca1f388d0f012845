#include "Intelligence/Drafts/SemanticRequestJournal.h"

#include "Bundle/Jobs/StoreFile.h"
#include "Bundle/TaskAssembly/Compiler/SemanticTaskCompiler.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Uuid.h"

using namespace SemanticTaskCompiler;

namespace {

constexpr qint64 maximumRecordBytes = 8192;

struct Record {
    QUuid taskID;
    QUuid requestID;
    QString inputSHA256;
    bool semanticRetryUsed = false;
    std::optional<QString> attemptID;
    std::optional<QString> errorCategory;
    std::optional<QString> validatedResultSHA256;
    std::optional<QString> serverTraceID;
    std::optional<QString> serverErrorCode;

    void describe(JsonMembers& json) {
        json.member("taskID", taskID);
        json.member("requestID", requestID);
        json.member("inputSHA256", inputSHA256);
        json.member("semanticRetryUsed", semanticRetryUsed);
        json.member("attemptID", attemptID);
        json.member("errorCategory", errorCategory);
        json.member("validatedResultSHA256", validatedResultSHA256);
        json.member("serverTraceID", serverTraceID);
        json.member("serverErrorCode", serverErrorCode);
    }
};

std::optional<Record> read(const QString& path) {
    const auto content = StoreFile::read(path, maximumRecordBytes);
    return content ? std::optional(fromJson<Record>(*content)) : std::nullopt;
}

void write(const QString& path, const Record& record) {
    StoreFile::write(path, writeJson(toJson(record)), maximumRecordBytes);
}

QString hashOf(const Input& input) { return VantleFileHash::hexDigest(writeJson(toJson(input))); }

}  // namespace

SemanticRequestJournal::SemanticRequestJournal(const QString& folder, const QUuid& taskID)
    : taskID_(taskID),
      path_(folder + u'/' + uuidText(taskID) + QStringLiteral("-request.json")),
      draftPath_(folder + u'/' + uuidText(taskID) + QStringLiteral("-draft.json")) {}

std::optional<Compilation> SemanticRequestJournal::acceptedDraft(const Input& input) const {
    std::optional<Compilation> accepted;
    ignoringErrors([&] {
        const auto record = read(path_);
        if (!record || record->inputSHA256 != hashOf(input)) return;
        const auto draft = StoreFile::read(draftPath_, maximumResponseBytes);
        if (!draft || record->validatedResultSHA256 != VantleFileHash::hexDigest(*draft)) return;
        const Outcome outcome = compile(*draft, input);
        if (const auto* compilation = std::get_if<Compilation>(&outcome)) accepted = *compilation;
    });
    return accepted;
}

void SemanticRequestJournal::noteRequest(const Input& input) const {
    ignoringErrors(
        [&] { write(path_, {.taskID = taskID_, .requestID = QUuid::createUuid(), .inputSHA256 = hashOf(input)}); });
}

void SemanticRequestJournal::noteAccepted(const Candidate& draft) const {
    ignoringErrors([&] {
        auto record = read(path_);
        if (!record) return;
        const QByteArray content = writeJson(toJson(draft));
        StoreFile::write(draftPath_, content, maximumResponseBytes);
        record->validatedResultSHA256 = VantleFileHash::hexDigest(content);
        write(path_, *record);
    });
}

void SemanticRequestJournal::recordFailureCategory(const QString& category) const {
    ignoringErrors([&] {
        auto record = read(path_);
        if (!record) return;
        record->errorCategory = category;
        write(path_, *record);
    });
}
