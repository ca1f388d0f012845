#include "UI/Welcome/WhiteboardFontPreviewSettings.h"

#include <QClipboard>
#include <QGuiApplication>

#include <cmath>

QString WhiteboardFontPreviewSettings::letter(AppTypography::WhiteboardFontCandidate font) {
    return {QChar(u'A' + font)};
}

QString WhiteboardFontPreviewSettings::name(AppTypography::WhiteboardFontCandidate font) {
    switch (font) {
        case AppTypography::Wenkai:
            return QStringLiteral("现在这款 · 霞鹜文楷");
        case AppTypography::Xiaolai:
            return QStringLiteral("小赖字体");
        case AppTypography::Yozai:
            return QStringLiteral("悠哉字体");
        case AppTypography::Marker:
            return QStringLiteral("霞鹜漫黑");
    }
    Q_UNREACHABLE();
}

QString WhiteboardFontPreviewSettings::selectionText() const {
    const bool isBold = font_ == AppTypography::Wenkai || heavierHeadings_;
    return QStringLiteral("白板字体选 %1：%2。字号 %3%，标题%4。按钮放在白板下方；请将这套字体应用到正式欢迎页。")
        .arg(letter(font_), name(font_), QString::number(std::lround(scale_ * 100)),
             isBold ? QStringLiteral("加粗") : QStringLiteral("保留原笔画"));
}

bool WhiteboardFontPreviewSettings::copySelection() const {
    QGuiApplication::clipboard()->setText(selectionText());
    return QGuiApplication::clipboard()->ownsClipboard();
}
