#include "UI/Settings/Trash/RecoveryPreviewFile.h"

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
