#include "Update/AppcastUpdateChecking.h"

#include "Core/Async/Background.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Text/AppText.h"
#include "Resources/DownloadError.h"
#include "Resources/RuntimeAssetTransfer.h"
#include "Update/Ed25519.h"
#include "Update/SignedPackage.h"

#include <QVersionNumber>

#include <algorithm>

namespace {

QVersionNumber number(const AppcastItem& item) { return QVersionNumber::fromString(item.version); }

bool isSignedFile(const QString& path, const AppcastItem& item, const QByteArray& publicKey) {
    const InputFile file(path);
    return file.size() == item.packageBytes &&
           isSignedWithEd25519(file.readAll(item.packageBytes), item.packageSignature, publicKey);
}

[[noreturn]] void failDownload() {
    throw Error(AppText::bilingual(u"新版本没有下载完成，请稍后重试。",
                                   u"The new version could not be downloaded. Try again later."));
}

}  // namespace

Async<std::optional<AppcastItem>> AppcastUpdateChecking::findUpdate() {
    constexpr qint64 mostBytes = 1 << 20;
    constexpr qint64 timeoutMs = 12'000;
    AsyncResult<LLMHTTPResponse> answer =
        co_await network_.send({.url = QUrl(configuration_.feedURL)}, mostBytes, timeoutMs).result();
    if (answer.error())
        throw Error(AppText::bilingual(u"暂时无法连接更新服务，请稍后重试。",
                                       u"Cannot reach the update service. Try again later."));
    const LLMHTTPResponse response = answer.take();
    if (const QString message = feedMessage(response.statusCode); !message.isEmpty()) throw Error(message);

    const std::vector<AppcastItem> items = Appcast::read(response.body, configuration_.publicKeyBytes());
    const auto newest = std::ranges::max_element(items, {}, number);
    if (newest == items.end() || number(*newest) <= QVersionNumber::fromString(configuration_.machineVersion()))
        co_return std::nullopt;
    co_return *newest;
}

Async<QString> AppcastUpdateChecking::download(AppcastItem item, QString folder, std::function<void(double)> progress) {
    if (item.packageBytes <= 0 || item.packageBytes > largestPackage || item.package.scheme() != u"https")
        throw Error(AppText::bilingual(u"更新信息不完整。", u"The update information is incomplete."));
    // A name of our own: the feed's never reaches the disk.
    const QString path = folder + QStringLiteral("/update.deb");
    Files::remove(path);
    RuntimeAssetTransfer transfer(clock_, network_, {.url = item.package.toString(), .bytes = item.packageBytes}, path,
                                  [progress](std::optional<double> fraction) { progress(fraction.value_or(1)); });
    try {
        co_await transfer.download();
    } catch (const RuntimeAssetError&) {
        failDownload();
    } catch (const DownloadError& error) {
        if (error.kind() != DownloadError::Kind::failed) throw;
        failDownload();
    }
    const bool isSigned = co_await inBackground(
        [path, item, key = configuration_.publicKeyBytes()](std::stop_token) { return isSignedFile(path, item, key); });
    if (isSigned) co_return path;
    Files::remove(path);
    throw Error(AppText::bilingual(u"下载的更新没有通过签名校验，已删除。",
                                   u"The downloaded update does not come from its maker and was deleted."));
}

QString AppcastUpdateChecking::feedMessage(int status) {
    if (status >= 200 && status < 300) return {};
    if (status == 404 || status == 410)
        return AppText::bilingual(u"更新通道尚未开放，你可以继续使用当前版本。",
                                  u"Updates are not published yet. You can keep using this version.");
    return AppText::bilingual(u"更新服务暂时不可用，请稍后重试。", u"The update service is temporarily unavailable.");
}
