#include "UI/Companion/MotionPlayback/CharacterArtwork.h"

#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"

#include <QQuickImageProvider>

namespace {

const QString provider = QStringLiteral("character");

class Pictures final : public QQuickImageProvider {
  public:
    Pictures() : QQuickImageProvider(Image) {}

    QImage requestImage(const QString& name, QSize* size, const QSize& requestedSize) override {
        const QImage image = OrvelCharacterArtworkStore::shared().image(name);
        if (size) *size = image.size();
        const QSize wanted(requestedSize.width() > 0 ? requestedSize.width() : image.width(),
                           requestedSize.height() > 0 ? requestedSize.height() : image.height());
        if (image.isNull() || (image.width() <= wanted.width() && image.height() <= wanted.height())) return image;
        return image.scaled(wanted, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    }
};

}  // namespace

CharacterArtwork* CharacterArtwork::create(QQmlEngine* engine, QJSEngine* /*scripts*/) {
    engine->addImageProvider(provider, new Pictures);
    return new CharacterArtwork;
}

QUrl CharacterArtwork::source(const QString& name) {
    if (OrvelCharacterArtworkStore::shared().image(name).isNull()) return {};
    return QUrl(QStringLiteral("image://%1/%2").arg(provider, name));
}
