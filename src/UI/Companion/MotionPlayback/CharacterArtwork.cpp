#include "UI/Companion/MotionPlayback/CharacterArtwork.h"

#include "Core/Text/AppText.h"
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

QUrl address(AppPersona persona, const QString& name) {
    const QString variant = assetName(persona, name);
    if (!OrvelCharacterArtworkStore::shared().hasImage(variant)) return {};
    return QUrl(QStringLiteral("image://%1/%2").arg(provider, variant));
}

class Finder final : public QObject {
    Q_OBJECT

  public:
    using QObject::QObject;

    Q_INVOKABLE static QUrl source(const QString& name) { return address(AppText::currentPersona(), name); }
};

}  // namespace

CharacterArtwork* CharacterArtwork::create(QQmlEngine* engine, QJSEngine* scripts) {
    engine->addImageProvider(provider, new Pictures);
    return new CharacterArtwork(*scripts);
}

CharacterArtwork::CharacterArtwork(QJSEngine& engine)
    : source_(engine.newQObject(new Finder(this)).property(QStringLiteral("source"))) {}

QUrl CharacterArtwork::sourceFor(const QString& persona, const QString& name) {
    return address(fromRawValue<AppPersona>(persona).value_or(AppPersona::orvel), name);
}

#include "CharacterArtwork.moc"
