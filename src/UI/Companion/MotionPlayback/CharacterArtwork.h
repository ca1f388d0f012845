#pragma once

#include <QJSValue>
#include <QQmlEngine>

/// The characters' still pictures in QML, named as those of the first character:
///
///     Image { source: CharacterArtwork.source("OrvelCompanion") }
class CharacterArtwork final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    /// Finds the chosen character's own variant; empty when there is no such picture. A function in a property, so that
    /// every picture is found again when another character is chosen.
    Q_PROPERTY(QJSValue source READ source NOTIFY changed)

  public:
    /// The engine owns it, and gets the pictures with it.
    static CharacterArtwork* create(QQmlEngine* engine, QJSEngine* scripts);

    /// The variant of a character that need not be the chosen one.
    Q_INVOKABLE static QUrl sourceFor(const QString& persona, const QString& name);

    const QJSValue& source() const { return source_; }

  Q_SIGNALS:
    void changed();

  private:
    explicit CharacterArtwork(QJSEngine& engine);

    QJSValue source_;
};
