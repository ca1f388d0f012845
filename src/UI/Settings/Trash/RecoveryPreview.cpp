#include "UI/Settings/Trash/RecoveryPreview.h"

#include "Platform/DefaultApplications.h"
#include "UI/Settings/Trash/RecoveryPreviewFile.h"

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
