#include "Style/CopiedText.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

bool CopiedText::isThere() {
    const QMimeData* const content = QGuiApplication::clipboard()->mimeData();
    return content && content->hasText();
}
