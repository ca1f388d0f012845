#pragma once

#include <QQmlEngine>

/// Where people read and ask about privacy: settings of the build. Each is empty when this build has none.
class PrivacyContact final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString page READ page CONSTANT)
    Q_PROPERTY(QString mailAddress READ mailAddress CONSTANT)

  public:
    static QString page();
    static QString mailAddress();
};
