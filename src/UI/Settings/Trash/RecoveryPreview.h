#pragma once

#include "App/AppModel.h"

/// The copies that the trash has made of an entry's files, as the preview lists them.
class RecoveryPreview : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TrashFlow* trash MEMBER trash_ WRITE setTrash REQUIRED)
    Q_PROPERTY(bool isThere READ isThere NOTIFY changed)
    Q_PROPERTY(QVariantList files READ files NOTIFY changed)
    Q_PROPERTY(QString warning READ warning NOTIFY changed)

  public:
    void setTrash(TrashFlow* trash);

    bool isThere() const { return trash_->recoveryPreviewSession() != nullptr; }
    /// Each is a RecoveryPreviewFile.
    QVariantList files() const;
    QString warning() const;

    /// Shows a file in the file manager.
    Q_INVOKABLE static void reveal(const QString& path);

  Q_SIGNALS:
    void changed();

  private:
    TrashFlow* trash_ = nullptr;
};
