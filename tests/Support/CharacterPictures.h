#pragma once

#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Support/TemporaryFolder.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"

#include <QBuffer>
#include <QImage>

/// Pictures of a character as its documents describe them: each is of one colour, with a transparent upper half.
class CharacterPictures {
  public:
    using Resource = OrvelFrameSequence::Resource;

    Resource add(const QString& path, const QColor& color, QSize size = {20, 40}) const {
        QImage image(size, QImage::Format_ARGB32);
        image.fill(Qt::transparent);
        for (int y = size.height() / 2; y < size.height(); ++y) {
            for (int x = 0; x < size.width(); ++x) image.setPixelColor(x, y, color);
        }
        return add(path, image);
    }
    Resource add(const QString& path, const QImage& image) const {
        QByteArray file;
        QBuffer buffer(&file);
        image.save(&buffer, "PNG");
        folder.write(path, file);
        return {path, VantleFileHash::hexDigest(file), image.width(), image.height()};
    }

    /// A sequence that shows these, 0.1 s each, and ends on the first one.
    static OrvelFrameSequence sequence(const QString& id, const std::vector<Resource>& pictures) {
        const OrvelFrameSequence::Geometry geometry{.reviewed = true,
                                                    .notebook = {{0.1, 0.6}, {0.5, 0.6}, {0.5, 0.9}, {0.1, 0.9}},
                                                    .badge = {{0.6, 0.6}, {0.9, 0.6}, {0.9, 0.9}}};
        OrvelFrameSequence result{.id = id,
                                  .persona = QStringLiteral("orvel"),
                                  .scene = QStringLiteral("desktop"),
                                  .trigger = QStringLiteral("idle"),
                                  .sourceFPS = 10};
        for (const Resource& picture : pictures) {
            result.resources[picture.path] = picture;
            result.frames.push_back({picture.path, 0.1, QStringLiteral("all"), geometry});
        }
        result.terminal = result.fallback = result.frames.front();
        return result;
    }

    const TemporaryFolder folder;
};
