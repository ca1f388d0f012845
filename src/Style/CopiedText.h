#pragma once

#include <QQmlEngine>

/// Whether there is a text to paste. Fields only know it from before.
class CopiedText final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

  public:
    Q_INVOKABLE static bool isThere();
};
