#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include "Core/Files/Paths.h"
#include "Core/Files/VantleFileHash.h"
#include "UI/Companion/MotionPlayback/CharacterFiles.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"

#include <QCoreApplication>
#include <QFile>

#include <algorithm>

using Fault = OrvelCharacterArtworkStore::Fault;
using Entry = OrvelCharacterArtworkStore::Entry;

namespace {

struct Index {
    int schemaVersion = 0;
    QString visualReview;
    std::vector<Entry> assets;

    void describe(JsonMembers& json) {
        json.member("schemaVersion", schemaVersion);
        json.member("visualReview", visualReview);
        json.member("assets", assets);
    }
};

constexpr qsizetype mostImages = 6;
constexpr qsizetype mostImageBytes = 64 * 1024 * 1024;

void require(bool holds, Fault fault) {
    if (!holds) throw OrvelCharacterArtworkStore::ArtworkError(fault);
}

/// The rules for outlines are those of a sequence; so it is checked as one of a single frame.
void requireGoodOutlines(const Entry& asset, const OrvelFrameSequence::Geometry& geometry) {
    const QString key = QStringLiteral("art");
    const OrvelFrameSequence::Frame frame{key, 1, QStringLiteral("static"), geometry};
    const OrvelFrameSequence sequence{.id = QStringLiteral("static"),
                                      .persona = QStringLiteral("orvel"),
                                      .sourceFPS = 1,
                                      .resources = {{key, {asset.path, asset.sha256, asset.width, asset.height}}},
                                      .frames = {frame},
                                      .terminal = frame,
                                      .fallback = frame};
    sequence.validate(true);
}

void requireGood(const Entry& asset, const QString& root) {
    OrvelCharacterFramePack::containedURL(asset.path, root);
    require(CharacterFiles::isDigest(asset.sha256), Fault::invalidIndex);
    require(asset.width >= 1 && asset.width <= 2048 && asset.height >= 1 && asset.height <= 3072, Fault::invalidIndex);
    const bool holdsNothing = asset.name.contains(u"Motion_settings") || asset.name.endsWith(u"FirstMeetingPointing");
    require(asset.geometry ? asset.geometry->reviewed : holdsNothing, Fault::invalidIndex);
    if (asset.geometry) requireGoodOutlines(asset, *asset.geometry);
}

}  // namespace

void OrvelCharacterArtworkStore::Entry::describe(JsonMembers& json) {
    json.member("name", name);
    json.member("path", path);
    json.member("sha256", sha256);
    json.member("width", width);
    json.member("height", height);
    json.member("geometry", geometry);
}

const std::set<QString>& OrvelCharacterArtworkStore::requiredNames() {
    static const std::set<QString> names = [] {
        std::set<QString> result;
        for (const QString& character : {QStringLiteral("Orvel"), QStringLiteral("Irvessa")}) {
            for (const char* picture :
                 {"Companion", "FirstMeetingPointing", "Motion_breathing", "Motion_blankStare", "Motion_adjustBadge",
                  "Motion_inspectFolder", "Motion_yawn", "Motion_sleepy", "Motion_wake", "Motion_preparing",
                  "Motion_permissionWait", "Motion_organizing", "Motion_completed", "Motion_failed",
                  "Motion_settingsPermissions", "Motion_settingsGeneral", "Motion_settingsAgent",
                  "Motion_settingsUpdates", "Motion_settingsTrash"}) {
                result.insert(character + QString::fromLatin1(picture));
            }
        }
        return result;
    }();
    return names;
}

OrvelCharacterArtworkStore& OrvelCharacterArtworkStore::shared() {
    static OrvelCharacterArtworkStore store(QCoreApplication::applicationDirPath() +
                                            QStringLiteral("/CharacterMotionV2"));
    return store;
}

OrvelCharacterArtworkStore::OrvelCharacterArtworkStore(QString root)
    : root_(std::move(root)),
      plainPictures_{root_, root_ + QStringLiteral("/orvel"), root_ + QStringLiteral("/irvessa")},
      cache_(mostImageBytes) {
    try {
        readIndex();
    } catch (const Error& error) {
        entries_.clear();
        qWarning("Character artwork index rejected; keeping legacy artwork: %s", error.what());
    }
}

void OrvelCharacterArtworkStore::readIndex() {
    const QString path = root_ + QStringLiteral("/static-artwork.json");
    if (!QFile::exists(path)) return;
    constexpr qint64 mostBytes = 1024 * 1024;
    const QByteArray text = CharacterFiles::read(path, mostBytes);
    require(!text.isEmpty(), Fault::invalidIndex);
    const auto index = fromJson<Index>(text);
    std::set<QString> names;
    for (const Entry& asset : index.assets) names.insert(asset.name);
    require(index.schemaVersion == 1 && index.visualReview == u"accepted-production", Fault::invalidIndex);
    require(names == requiredNames() && index.assets.size() == names.size(), Fault::invalidIndex);
    for (const Entry& asset : index.assets) {
        requireGood(asset, root_);
        entries_[asset.name] = asset;
    }
}

void OrvelCharacterArtworkStore::addPlainPictures(const QString& folder) {
    const std::scoped_lock lock(lock_);
    if (!plainPictures_.contains(folder)) plainPictures_ += folder;
}

bool OrvelCharacterArtworkStore::hasImage(const QString& name) const {
    const std::scoped_lock lock(lock_);
    const auto entry = entries_.find(name);
    if (entry != entries_.end() && !failedNames_.contains(name) && QFile::exists(root_ + u'/' + entry->second.path)) {
        return true;
    }
    return std::ranges::any_of(plainFiles(name), [](const QString& file) { return QFile::exists(file); });
}

bool OrvelCharacterArtworkStore::isComplete(AppPersona persona) const {
    return std::ranges::all_of(requiredRuntimeAssetNames(persona),
                               [this](const QString& name) { return hasImage(name); });
}

QStringList OrvelCharacterArtworkStore::folders() const {
    const std::scoped_lock lock(lock_);
    return plainPictures_;
}

QImage OrvelCharacterArtworkStore::image(const QString& name) {
    {
        const std::scoped_lock lock(lock_);
        if (const QImage* kept = cache_.object(name)) return *kept;
    }
    // Without the lock: the interface must not wait for another thread that unpacks.
    QImage image = listedImage(name);
    if (image.isNull()) image = plainImage(name);
    // An equal share at least, so that there are never more than so many.
    const qsizetype cost = std::max(image.sizeInBytes(), mostImageBytes / mostImages);
    const std::scoped_lock lock(lock_);
    if (!image.isNull()) cache_.insert(name, new QImage(image), cost);
    return image;
}

QImage OrvelCharacterArtworkStore::listedImage(const QString& name) {
    const auto entry = entries_.find(name);
    if (entry == entries_.end() || hasFailed(name)) return {};
    const Entry& asset = entry->second;
    try {
        const QByteArray file = CharacterFiles::read(OrvelCharacterFramePack::containedURL(asset.path, root_));
        require(VantleFileHash::hexDigest(file) == asset.sha256, Fault::invalidImage);
        QImage image = CharacterFiles::decode(file, {asset.width, asset.height});
        require(image.hasAlphaChannel(), Fault::invalidImage);  // so it is no null one either
        return image;
    } catch (const Error& error) {
        const std::scoped_lock lock(lock_);
        if (failedNames_.insert(name).second) {
            qWarning("Character artwork failed for %s; keeping same-persona legacy image: %s", qUtf8Printable(name),
                     error.what());
        }
        return {};
    }
}

QImage OrvelCharacterArtworkStore::plainImage(const QString& name) {
    const QStringList files = [&] {
        const std::scoped_lock lock(lock_);
        return plainFiles(name);
    }();
    for (const QString& path : files) {
        QFile file(path);
        if (!file.open(QFile::ReadOnly)) continue;
        const QByteArray content = file.readAll();
        QImage image = QImage::fromData(content);
        if (image.isNull()) continue;
        const QString digest = VantleFileHash::hexDigest(content);
        const std::scoped_lock lock(lock_);
        plainDigests_[name] = digest;
        return image;
    }
    return {};
}

QStringList OrvelCharacterArtworkStore::plainFiles(const QString& name) const {
    QStringList files;
    for (const QString& folder : plainPictures_) {
        // What was refused here doesn't replace itself.
        if (failedNames_.contains(name) && Paths::isInside(folder, root_)) continue;
        files += folder + u'/' + name + QStringLiteral(".webp");
    }
    return files;
}

bool OrvelCharacterArtworkStore::hasFailed(const QString& name) const {
    const std::scoped_lock lock(lock_);
    return failedNames_.contains(name);
}

std::optional<OrvelFrameSequence::Geometry> OrvelCharacterArtworkStore::geometry(const QString& name) const {
    const std::scoped_lock lock(lock_);
    const auto plain = plainDigests_.find(name);
    const auto entry = std::ranges::find_if(entries_, [&](const auto& candidate) {
        const Entry& asset = candidate.second;
        return plain == plainDigests_.end() ? asset.name == name : asset.sha256 == plain->second;
    });
    if (entry == entries_.end()) return std::nullopt;
    return entry->second.geometry;
}
