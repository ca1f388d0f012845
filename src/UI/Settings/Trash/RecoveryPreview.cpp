#include "UI/Settings/Trash/RecoveryPreview.h"

#include "Platform/DefaultApplications.h"

#include <QImageReader>

using Kind = RecoveryPreviewItem::Kind;

QString RecoveryPreviewFile::symbol() const {
    switch (item.kind) {
        case Kind::image:
        case Kind::screenshot:
            return QStringLiteral("photo");
        case Kind::audio:
            return QStringLiteral("waveform");
        case Kind::archive:
            return QStringLiteral("doc.zipper");
        case Kind::file:
            return QStringLiteral("doc.text");
    }
    Q_UNREACHABLE();
}

bool RecoveryPreviewFile::isPicture() const {
    const QByteArray format = QImageReader::imageFormat(item.path);
    return !format.isEmpty() && !format.startsWith("svg");
}

void RecoveryPreview::setTrash(TrashFlow* trash) {
    trash_ = trash;
    connect(trash, &TrashFlow::recoveryPreviewChanged, this, &RecoveryPreview::refresh);
    refresh();
}

void RecoveryPreview::refresh() {
    const RecoveryPreviewSession* session = trash_->recoveryPreviewSession().get();
    isThere_ = session != nullptr;
    files_.clear();
    warning_.clear();
    if (session) {
        for (const RecoveryPreviewItem& item : session->items()) {
            files_.append(QVariant::fromValue(RecoveryPreviewFile{item}));
        }
        warning_ = session->warning().value_or(QString());
    }
    Q_EMIT changed();
}

void RecoveryPreview::reveal(const QString& path) { DefaultApplications::reveal(path); }
