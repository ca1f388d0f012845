#pragma once

#include "App/AppModel.h"
#include "Bundle/Trash/RecoveryPreviewSession.h"

#include <QObject>
#include <QUrl>

/// What a preview of a trash entry shows of one file.
struct RecoveryPreviewFile {
    Q_GADGET
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString path READ path)
    Q_PROPERTY(QUrl url READ url)
    Q_PROPERTY(QString symbol READ symbol)
    Q_PROPERTY(bool isAudio READ isAudio)
    Q_PROPERTY(bool isPicture READ isPicture)

  public:
    const QString& path() const { return item.path; }
    QUrl url() const { return QUrl::fromLocalFile(item.path); }
    QString symbol() const;
    bool isAudio() const { return item.kind == RecoveryPreviewItem::Kind::audio; }
    /// Looks into the file: a picture made of pixels, which can't refer to anything outside of it.
    bool isPicture() const;

    RecoveryPreviewItem item;
    QString title;
};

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
    /// Shows a file in the file manager, or tells there where it lies.
    Q_INVOKABLE static void reveal(const QString& path, Notices* notices);

  Q_SIGNALS:
    void changed();

  private:
    void refresh();

    TrashFlow* trash_ = nullptr;
    bool isThere_ = false;
    QVariantList files_;
    QString warning_;
};
