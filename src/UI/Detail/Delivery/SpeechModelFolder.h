#pragma once

#include "App/AppModel.h"

/// Where the user can put the speech model by hand.
class SpeechModelFolder : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppModel* app MEMBER app_ REQUIRED)
    Q_PROPERTY(QString fileName READ fileName CONSTANT)
    Q_PROPERTY(QString fileSize READ fileSize CONSTANT)
    Q_PROPERTY(QString modelName READ modelName CONSTANT)

  public:
    /// Of the model.
    static QString fileName();
    static QString fileSize();
    /// By which the script that downloads it knows it.
    static QString modelName();

    /// The steps that lead to the model, for somebody who can do them, with the folder's path.
    Q_INVOKABLE void copy(const QString& steps) const;
    /// In the file manager.
    Q_INVOKABLE void open() const;

  private:
    AppModel* app_ = nullptr;
};
