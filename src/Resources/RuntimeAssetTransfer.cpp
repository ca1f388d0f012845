#include "Resources/RuntimeAssetTransfer.h"

#include "Core/Async/AsyncDeadline.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/GrowingFile.h"
#include "Core/Files/InputFile.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Resources/DownloadError.h"

#include <QNetworkInterface>

#include <algorithm>

namespace {

constexpr qint64 longestDownloadMs = 7'200'000;
constexpr qint64 longestSilenceMs = 45'000;
constexpr qint64 pieceBytes = 1 << 20;
constexpr int mostRedirects = 16;

/// Zero when there was no answer.
int statusOf(const QNetworkReply& reply) { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

/// Where in the file the content of the answer begins; nothing when the server does not say so.
std::optional<qint64> beginningOf(const QNetworkReply& reply) {
    if (statusOf(reply) == 200) return 0;
    const QByteArray range = reply.rawHeader("Content-Range");  // bytes 100-199/200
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

void throwIfInterrupted(const QNetworkReply& reply) {
    if (reply.error() == QNetworkReply::NoError) return;
    throw DownloadError(isConnected() ? DownloadError::Kind::failed : DownloadError::Kind::notConnected);
}

}  // namespace

RuntimeAssetTransfer::RuntimeAssetTransfer(Clock& clock, RuntimeAsset asset, QString path,
                                           RuntimeAssetProgress progress)
    : clock_(clock), asset_(std::move(asset)), path_(std::move(path)), progress_(std::move(progress)) {}

Async<> RuntimeAssetTransfer::download() {
    auto outcome = co_await AsyncDeadline::run(clock_, longestDownloadMs, receive());
    if (outcome.isTimedOut()) throw DownloadError(DownloadError::Kind::timedOut);
    outcome.take();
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

    const std::unique_ptr<QNetworkReply> reply = co_await request(bytes);
    constexpr int rangeNotSatisfiable = 416;
    if (statusOf(*reply) == rangeNotSatisfiable) co_return false;
    if (statusOf(*reply) == 0) throwIfInterrupted(*reply);
    if (statusOf(*reply) != 200 && statusOf(*reply) != 206) {
        Files::remove(path_);
        throw RuntimeAssetError(RuntimeAssetError::Kind::server);
    }
    if (beginningOf(*reply) != bytes) co_return false;

    while (co_await hasMore(*reply)) {
        const QByteArray piece = reply->read(pieceBytes);
        bytes += piece.size();
        if (bytes > asset_.bytes) co_return false;
        co_await inBackground([file, piece](const std::stop_token&) { file->append(piece); });
        progress_(static_cast<double>(bytes) / static_cast<double>(asset_.bytes));
    }
    throwIfInterrupted(*reply);
    co_return true;
}

/// The answer as soon as its content begins. Only redirections within the server are followed.
Async<std::unique_ptr<QNetworkReply>> RuntimeAssetTransfer::request(qint64 offset) {
    QUrl url(asset_.url);
    const QString host = url.host();
    for (int redirects = 0; redirects <= mostRedirects && url.scheme() == u"https" && url.host() == host; ++redirects) {
        QNetworkRequest request(url);
        request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
        request.setRawHeader("Accept-Encoding", "identity");
        if (offset > 0) request.setRawHeader("Range", "bytes=" + QByteArray::number(offset) + '-');
        std::unique_ptr<QNetworkReply> reply(network_.get(request));
        reply->setReadBufferSize(pieceBytes);
        co_await hasMore(*reply);
        const QUrl target = reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
        if (target.isEmpty()) co_return reply;
        url = url.resolved(target);
    }
    Files::remove(path_);
    throw RuntimeAssetError(RuntimeAssetError::Kind::server);
}

/// Waits for content; false at its end.
Async<bool> RuntimeAssetTransfer::hasMore(QNetworkReply& reply) {
    while (reply.bytesAvailable() == 0 && !reply.isFinished()) {
        const Promise<> news;
        const QObject receiver;
        QObject::connect(&reply, &QNetworkReply::readyRead, &receiver, [news] { news.resolve(); });
        QObject::connect(&reply, &QNetworkReply::finished, &receiver, [news] { news.resolve(); });
        const auto outcome = co_await AsyncDeadline::run(clock_, longestSilenceMs, news.future());
        if (outcome.isTimedOut()) throw DownloadError(DownloadError::Kind::timedOut);
    }
    co_return reply.bytesAvailable() > 0;
}
