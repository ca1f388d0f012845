#pragma once

#include "Core/Text/AppPersona.h"

#include <QQmlEngine>

/// The state of the application: the one object that the windows are given. It lives as long as the process, on the
/// interface thread.
class AppModel final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The windows are given the one there is.")
    Q_PROPERTY(QString personaName READ personaName CONSTANT)

  public:
    explicit AppModel(AppPersona selectedPersona);

    /// The name of the character in whose voice the application speaks.
    QString personaName() const;

  private:
    const AppPersona selectedPersona_;
};
