#pragma once

#include "App/AppModel.h"

/// The copies that the trash has made of an entry's files, as the preview lists them.
class RecoveryPreview : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TrashFlow* trash MEMBER trash_ WRITE setTrash REQUIRED)
    Q_PROPERTY(bool isThere MEMBER isThere_ NOTIFY changed)
    /// Each is a RecoveryPreviewFile.
    Q_PROPERTY(QVariantList files MEMBER files_ NOTIFY changed)
    Q_PROPERTY(QString warning MEMBER warning_ NOTIFY changed)

  public:
    void setTrash(TrashFlow* trash);
    /// Shows a file in the file manager.
    Q_INVOKABLE static void reveal(const QString& path);

  Q_SIGNALS:
    void changed();

  private:
    void refresh();

    TrashFlow* trash_ = nullptr;
    bool isThere_ = false;
    QVariantList files_;
    QString warning_;
};
