#pragma once

#include "Bundle/Trash/RecoveryPreviewSession.h"

#include <QObject>
#include <QUrl>

/// What a preview of a trash entry shows of one file.
struct RecoveryPreviewFile {
    Q_GADGET
    Q_PROPERTY(QString title READ title)
    Q_PROPERTY(QString path READ path)
    Q_PROPERTY(QUrl url READ url)
    Q_PROPERTY(QString symbol READ symbol)
    Q_PROPERTY(bool isAudio READ isAudio)
    Q_PROPERTY(bool isPicture READ isPicture)

  public:
    const QString& title() const { return item.title; }
    const QString& path() const { return item.path; }
    QUrl url() const { return QUrl::fromLocalFile(item.path); }
    QString symbol() const;
    bool isAudio() const { return item.kind == RecoveryPreviewItem::Kind::audio; }
    /// Looks into the file: a picture made of pixels, which can't refer to anything outside of it.
    bool isPicture() const;

    RecoveryPreviewItem item;
};
