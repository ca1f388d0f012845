#include "UI/Settings/Trash/RecoveryPreview.h"

#include "App/FileManager.h"
#include "Core/Text/AppText.h"

#include <QImageReader>

#include <map>

using Kind = RecoveryPreviewItem::Kind;

namespace {

/// What a person calls it: the files themselves are named for programs.
QString nameOfKind(const RecoveryPreviewItem& item) {
    switch (item.kind) {
        case Kind::image:
        case Kind::screenshot:
            return AppText::bilingual(u"截图", u"Screenshot");
        case Kind::audio:
            return AppText::bilingual(u"录音", u"Recording");
        case Kind::archive:
            return AppText::bilingual(u"工作包", u"Work Bundle");
        case Kind::file:
            return item.title.endsWith(QStringLiteral(".txt")) ? AppText::bilingual(u"复制的文字", u"Copied Text")
                                                               : AppText::bilingual(u"录制数据", u"Recording Data");
    }
    Q_UNREACHABLE();
}

}  // namespace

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
        std::map<QString, int> counts;
        for (const RecoveryPreviewItem& item : session->items()) ++counts[nameOfKind(item)];
        std::map<QString, int> numbers;
        for (const RecoveryPreviewItem& item : session->items()) {
            const QString kind = nameOfKind(item);
            const QString title = counts[kind] == 1 ? kind : kind + u' ' + QString::number(++numbers[kind]);
            files_.append(QVariant::fromValue(RecoveryPreviewFile{item, title}));
        }
        warning_ = session->warning().value_or(QString());
    }
    Q_EMIT changed();
}

void RecoveryPreview::reveal(const QString& path, Notices* notices) { FileManager::reveal(path, *notices); }
