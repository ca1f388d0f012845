#include "UI/Settings/Trash/RecoveryPreview.h"

#include "Platform/FileManager.h"
#include "UI/Settings/Trash/RecoveryPreviewFile.h"

void RecoveryPreview::setTrash(TrashFlow* trash) {
    trash_ = trash;
    connect(trash, &TrashFlow::recoveryPreviewChanged, this, &RecoveryPreview::changed);
    Q_EMIT changed();
}

QVariantList RecoveryPreview::files() const {
    QVariantList files;
    if (!isThere()) return files;
    for (const RecoveryPreviewItem& item : trash_->recoveryPreviewSession()->items()) {
        files.append(QVariant::fromValue(RecoveryPreviewFile{item}));
    }
    return files;
}

QString RecoveryPreview::warning() const {
    return isThere() ? trash_->recoveryPreviewSession()->warning().value_or(QString()) : QString();
}

void RecoveryPreview::reveal(const QString& path) { FileManager::reveal(path); }
