#include "Resources/RuntimeAssetTransfer.h"

#include "Core/Async/AsyncDeadline.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/GrowingFile.h"
#include "Core/Files/InputFile.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Network/LLMHTTPTransportError.h"
#include "Resources/DownloadError.h"

#include <QNetworkInterface>

#include <algorithm>

namespace {

constexpr qint64 longestDownloadMs = 7'200'000;
constexpr qint64 longestSilenceMs = 45'000;

/// Where in the file the content of the answer begins; nothing when the server does not say so.
std::optional<qint64> beginningOf(const LLMHTTPAnswer& answer) {
    if (answer.statusCode() == 200) return 0;
    const QByteArray range = answer.header("Content-Range");  // bytes 100-199/200
    if (!range.startsWith("bytes ")) return std::nullopt;
    bool isNumber = false;
    const qint64 beginning = range.sliced(6, std::max<qsizetype>(range.indexOf('-') - 6, 0)).toLongLong(&isNumber);
    return isNumber ? std::optional(beginning) : std::nullopt;
}

bool isConnected() {
    return std::ranges::any_of(QNetworkInterface::allInterfaces(), [](const QNetworkInterface& network) {
        const auto flags = network.flags();
        return flags.testFlag(QNetworkInterface::IsRunning) && !flags.testFlag(QNetworkInterface::IsLoopBack);
    });
}

DownloadError::Kind reasonFor(const LLMHTTPTransportError& error) {
    if (error.kind() == LLMHTTPTransportError::Kind::timedOut) return DownloadError::Kind::timedOut;
    return isConnected() ? DownloadError::Kind::failed : DownloadError::Kind::notConnected;
}

}  // namespace

RuntimeAssetTransfer::RuntimeAssetTransfer(Clock& clock, LLMHTTPTransport& network, RuntimeAsset asset, QString path,
                                           RuntimeAssetProgress progress)
    : clock_(clock),
      network_(network),
      asset_(std::move(asset)),
      path_(std::move(path)),
      progress_(std::move(progress)) {}

Async<> RuntimeAssetTransfer::download() {
    auto outcome = co_await AsyncDeadline::run(clock_, longestDownloadMs, receive());
    if (outcome.isTimedOut()) throw DownloadError(DownloadError::Kind::timedOut);
    try {
        outcome.take();
    } catch (const LLMHTTPTransportError& error) {
        throw DownloadError(reasonFor(error));
    }
}

Async<> RuntimeAssetTransfer::receive() {
    const bool isContinued = Files::exists(path_);
    if (co_await receiveRest()) co_return;
    Files::remove(path_);
    if (isContinued && co_await receiveRest()) co_return;
    Files::remove(path_);
    throw DownloadError(DownloadError::Kind::failed);
}

/// False when nothing good can come of what the file holds now.
Async<bool> RuntimeAssetTransfer::receiveRest() {
    const auto file = std::make_shared<GrowingFile>(GrowingFile::continued(path_));
    qint64 bytes = InputFile(path_).size();
    if (bytes >= asset_.bytes) co_return bytes == asset_.bytes;

    LLMHTTPRequest request{.url = QUrl(asset_.url)};
    if (bytes > 0) request.headers.emplace_back("Range", "bytes=" + QByteArray::number(bytes) + '-');
    LLMHTTPAnswer answer = co_await network_.open(std::move(request), longestSilenceMs);
    constexpr int rangeNotSatisfiable = 416;
    if (answer.statusCode() == rangeNotSatisfiable) co_return false;
    if (answer.statusCode() != 200 && answer.statusCode() != 206) {
        Files::remove(path_);
        throw RuntimeAssetError(RuntimeAssetError::Kind::server);
    }
    if (beginningOf(answer) != bytes) co_return false;

    while (co_await answer.hasMore()) {
        const QByteArray piece = answer.read();
        bytes += piece.size();
        if (bytes > asset_.bytes) co_return false;
        co_await inBackground([file, piece](const std::stop_token&) { file->append(piece); });
        progress_(static_cast<double>(bytes) / static_cast<double>(asset_.bytes));
    }
    co_return true;
}
