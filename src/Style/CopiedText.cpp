#include "Style/CopiedText.h"

#include "Platform/ClipboardQuestions.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

bool CopiedText::isThere() {
    awaitCopiedContent();
    const QMimeData* const content = QGuiApplication::clipboard()->mimeData();
    return content && content->hasText();
}
