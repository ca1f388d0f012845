#include "Style/Style.h"

#include "Platform/ClipboardQuestions.h"

#include <QQuickStyle>
#include <QQuickWindow>

void Style::use() {
    QQuickStyle::setStyle(QStringLiteral("Brivanta.Style"));
    QQuickStyle::setFallbackStyle(QStringLiteral("Basic"));
    // As sharp as the texts of other programs.
    QQuickWindow::setTextRenderType(QQuickWindow::NativeTextRendering);
    limitClipboardQuestions();  // by its text fields
}
