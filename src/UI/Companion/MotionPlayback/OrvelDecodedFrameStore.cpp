#include "UI/Companion/MotionPlayback/OrvelDecodedFrameStore.h"

#include "Core/Async/Background.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/VantleFileHash.h"
#include "UI/Companion/MotionPlayback/CharacterFiles.h"

#include <cmath>

using Fault = OrvelDecodedFrameStore::Fault;
using Resource = OrvelFrameSequence::Resource;

namespace {

void require(bool holds, Fault fault) {
    if (!holds) throw OrvelDecodedFrameStore::StoreError(fault);
}

bool isSide(int pixels) { return pixels >= 1 && pixels <= CharacterFiles::mostPixels; }

/// All that decoding may need at its peak: the file, the whole picture and the small one.
qint64 reservation(const Resource& resource, qint64 fileSize, int maximumDimension) {
    const double scale = std::min(1.0, double(maximumDimension) / std::max(resource.width, resource.height));
    const auto scaled = [scale](int side) { return std::max<qint64>(1, std::llround(std::ceil(side * scale))); };
    return fileSize + 8 * qint64(resource.width) * resource.height +
           13 * scaled(resource.width) * scaled(resource.height);
}

}  // namespace

QString OrvelDecodedFrameStore::key(const Resource& resource, int maximumDimension) {
    return resource.sha256 + u':' + QString::number(maximumDimension);
}

OrvelDecodedFrameStore::Frame OrvelDecodedFrameStore::cached(const QString& key) {
    const auto found = entries_.find(key);
    if (found == entries_.end()) return nullptr;
    found->second.access = ++access_;
    ++metrics_.hits;
    return found->second.frame;
}

Async<OrvelDecodedFrameStore::Frame> OrvelDecodedFrameStore::load(Resource resource, QString root,
                                                                  int maximumDimension) {
    for (;;) {
        if (auto frame = cached(key(resource, maximumDimension))) co_return frame;
        if (!decoding_.isBusy()) break;
        co_await decoding_.finished();
    }
    require(isSide(resource.width) && isSide(resource.height) && isSide(maximumDimension), Fault::invalidImage);
    const auto path = CharacterFiles::contained(resource.path, root);
    if (!path) throw StoreError(Fault::unsafePath);
    const auto file = std::make_shared<const InputFile>(*path);
    require(file->size() >= 1 && file->size() <= CharacterFiles::mostBytes, Fault::oversizedInput);
    const qint64 bytes = reservation(resource, file->size(), maximumDimension);
    makeRoom(bytes);
    metrics_.reservedBytes = bytes;
    notePeak();
    co_return co_await decoding_.run(decode(file, resource, maximumDimension));
}

Async<OrvelDecodedFrameStore::Frame> OrvelDecodedFrameStore::decode(std::shared_ptr<const InputFile> file,
                                                                    Resource resource, int maximumDimension) {
    const QString name = key(resource, maximumDimension);
    const auto work = [file = std::move(file), resource, maximumDimension, name](const std::stop_token&) {
        const QByteArray content = file->readAll(CharacterFiles::mostBytes);
        require(VantleFileHash::hexDigest(content) == resource.sha256, Fault::mismatchedHash);
        QImage image = CharacterFiles::decode(content, {resource.width, resource.height}, maximumDimension);
        require(!image.isNull(), Fault::invalidImage);
        return std::make_shared<const OrvelDecodedFrame>(std::move(image), name);
    };
    auto result = co_await inBackground(work).result();
    metrics_.reservedBytes = 0;
    try {
        Frame frame = result.take();
        makeRoom(frame->byteSize());
        entries_[name] = {frame, ++access_};
        metrics_.residentBytes += frame->byteSize();
        ++metrics_.decodes;
        notePeak();
        co_return frame;
    } catch (...) {
        ++metrics_.failures;
        throw;
    }
}

void OrvelDecodedFrameStore::makeRoom(qint64 bytes) {
    require(bytes <= budget_, Fault::budgetExceeded);
    while (metrics_.residentBytes + bytes > budget_) {
        auto oldest = entries_.end();
        for (auto entry = entries_.begin(); entry != entries_.end(); ++entry) {
            if (pinned_.contains(entry->first)) continue;
            if (oldest == entries_.end() || entry->second.access < oldest->second.access) oldest = entry;
        }
        require(oldest != entries_.end(), Fault::budgetExceeded);
        remove(oldest);
    }
}

void OrvelDecodedFrameStore::purgeUnpinned() {
    for (auto entry = entries_.begin(); entry != entries_.end();) {
        const auto next = std::next(entry);
        if (!pinned_.contains(entry->first)) remove(entry);
        entry = next;
    }
}

void OrvelDecodedFrameStore::remove(std::map<QString, Entry>::iterator entry) {
    metrics_.residentBytes -= entry->second.frame->byteSize();
    entries_.erase(entry);
}

void OrvelDecodedFrameStore::notePeak() {
    metrics_.peakAccountedBytes =
        std::max(metrics_.peakAccountedBytes, metrics_.residentBytes + metrics_.reservedBytes);
}
