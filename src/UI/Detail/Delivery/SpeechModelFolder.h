#pragma once

#include "App/AppModel.h"

/// Where the user can put the speech model by hand.
class SpeechModelFolder : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ REQUIRED)
    Q_PROPERTY(QString fileName READ fileName CONSTANT)
    Q_PROPERTY(QString fileSize READ fileSize CONSTANT)

  public:
    /// Of the model.
    static QString fileName();
    static QString fileSize();

    /// In the file manager.
    Q_INVOKABLE void open() const;

  private:
    AppModel* app_ = nullptr;
};
