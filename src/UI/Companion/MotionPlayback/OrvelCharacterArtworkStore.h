#pragma once

#include "Core/Text/AppPersona.h"
#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include <QCache>
#include <QImage>

#include <mutex>
#include <set>

/// The still pictures of both characters, by name. Those that "static-artwork.json" lists are checked against it; when
/// one is missing or damaged, the plain picture of the same name takes its place. For any thread.
class OrvelCharacterArtworkStore final {
  public:
    /// One picture of the list.
    struct Entry {
        QString name;
        QString path;
        QString sha256;
        int width = 0;
        int height = 0;
        std::optional<OrvelFrameSequence::Geometry> geometry;

        void describe(JsonMembers& json);
    };

    enum class Fault { invalidIndex, invalidImage };
    using ArtworkError = CaseError<Fault>;

    /// The list holds exactly these, or it is not used at all.
    static const std::set<QString>& requiredNames();

    /// The one for all windows.
    static OrvelCharacterArtworkStore& shared();

    /// `root` holds the list, and a folder for each character with files named like their pictures.
    explicit OrvelCharacterArtworkStore(QString root);

    /// Another folder of such files: those that were downloaded.
    void addPlainPictures(const QString& folder);
    /// All that are looked through.
    QStringList folders() const;

    /// Whether there is a file for it that was not refused yet; what is in it shows when it is asked for. Quick.
    bool hasImage(const QString& name) const;
    /// The same for all pictures of the character.
    bool isComplete(AppPersona persona) const;
    /// Null when there is none. Unpacking one takes a tenth of a second.
    QImage image(const QString& name);
    /// The outlines of what the character holds in the picture that `image` has given, if they are known: also a plain
    /// picture may be one of the list, found elsewhere.
    std::optional<OrvelFrameSequence::Geometry> geometry(const QString& name) const;

  private:
    void readIndex();
    QImage listedImage(const QString& name);
    QImage plainImage(const QString& name);
    /// The files that may take the place of a picture of the list. Under the lock.
    QStringList plainFiles(const QString& name) const;
    bool hasFailed(const QString& name) const;

    const QString root_;
    QStringList plainPictures_;
    std::map<QString, Entry> entries_;
    std::set<QString> failedNames_;
    std::map<QString, QString> plainDigests_;  ///< of the plain pictures in use
    QCache<QString, QImage> cache_;
    mutable std::mutex lock_;
};
template <>
struct RawValues<OrvelCharacterArtworkStore::Fault> {
    static constexpr std::array texts{"invalidIndex", "invalidImage"};
};
