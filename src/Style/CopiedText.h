#pragma once

#include <QQmlEngine>

/// Whether there is a text to paste. To be asked when the user is about to: fields only know it from before.
class CopiedText final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

  public:
    Q_INVOKABLE static bool isThere();
};
