#pragma once

#include <QQmlEngine>

/// The characters' still pictures in QML:
///
///     Image { source: CharacterArtwork.source("OrvelCompanion") }
class CharacterArtwork final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

  public:
    /// The engine owns it, and gets the pictures with it.
    static CharacterArtwork* create(QQmlEngine* engine, QJSEngine* scripts);

    /// Empty when there is no such picture.
    Q_INVOKABLE static QUrl source(const QString& name);

  private:
    CharacterArtwork() = default;
};
