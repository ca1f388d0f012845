#include "Capture/Transcription/BundledSpeechAssets.h"

#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Sha256.h"

#include <QFileInfo>

namespace {

using Kind = BundledSpeechAssetError::Kind;

void check(const SpeechModel& model, const InputFile& file, const StopCheck& stop) {
    if (file.size() != model.byteCount) throw BundledSpeechAssetError::sizeMismatch(model.byteCount, file.size());
    Sha256 hash;
    qint64 bytes = 0;
    const auto add = [&](QByteArrayView piece) {
        bytes += piece.size();
        if (bytes > model.byteCount) throw BundledSpeechAssetError::sizeMismatch(model.byteCount, bytes);
        hash.add(piece);
    };
    file.readPieces(add, stop);
    if (bytes != model.byteCount) throw BundledSpeechAssetError::sizeMismatch(model.byteCount, bytes);
    if (hash.hexDigest() != model.sha256.toLower()) throw BundledSpeechAssetError(Kind::modelHashMismatch);
    if (!file.isUnchanged()) throw BundledSpeechAssetError(Kind::modelChangedDuringValidation);
}

/// Throws BundledSpeechAssetError unless the file, or that to which a link leads, is the model. Gives its own path.
QString check(const SpeechModel& model, const QString& path, const StopCheck& stop) {
    if (Files::kind(path) == FileKind::missing) throw BundledSpeechAssetError(Kind::modelMissing);
    try {
        const QString file = Paths::resolved(path);
        if (Files::kind(file) != FileKind::file) throw BundledSpeechAssetError(Kind::modelNotRegularFile);
        check(model, InputFile(file), stop);
        return file;
    } catch (const FileError&) {
        throw BundledSpeechAssetError(Kind::modelUnreadable);
    }
}

}  // namespace

BundledSpeechAssets::BundledSpeechAssets(const RuntimeAssetLocations& locations, QString userFolder, SpeechModel model)
    : locations_(locations), userFolder_(std::move(userFolder)), model_(std::move(model)) {}

QString BundledSpeechAssets::modelPath() const {
    return locations_.folder(QStringLiteral("whisper")).value_or(userFolder_) + u'/' + model_.fileName;
}

Async<QString> BundledSpeechAssets::verifiedModelPath() {
    const QString path = modelPath();
    std::vector<Promise<QString>>& waiting = waiting_[path];
    if (waiting.empty()) work_.start(verify(path));
    Promise<QString> promise;
    Async<QString> result = promise.future();
    waiting.push_back(std::move(promise));
    co_return co_await std::move(result);
}

Async<bool> BundledSpeechAssets::isReady() {
    const std::optional<FileIdentity> file = Files::identity(QFileInfo(modelPath()).canonicalFilePath());
    if (file && file == readyFile_) {
        refusal_.reset();
        co_return true;
    }
    try {
        co_await verifiedModelPath();
        readyFile_ = file;
        refusal_.reset();
        co_return true;
    } catch (const BundledSpeechAssetError& error) {
        refusal_.reset();
        if (error.kind() == Kind::modelMissing) co_return false;
        refusal_ = error;
        logError(std::current_exception());
        co_return false;
    }
}

Async<> BundledSpeechAssets::verify(QString path) {
    const auto verified = [path, model = model_](std::stop_token stop) { return check(model, path, stop); };
    const AsyncResult<QString> result = co_await inBackground(verified).result();
    const auto waiting = waiting_.extract(path);
    for (const Promise<QString>& waiter : waiting.mapped()) waiter.settle(result);
}
