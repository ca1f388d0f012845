#include "UI/Welcome/WhiteboardFontPreviewSettings.h"

#include <gtest/gtest.h>

TEST(WhiteboardFontPreviewSettings, TellsTheChoice) {
    WhiteboardFontPreviewSettings settings;
    EXPECT_EQ(
        settings.selectionText(),
        u"白板字体选 A：现在这款 · 霞鹜文楷。字号 95%，标题加粗。按钮放在白板下方；请将这套字体应用到正式欢迎页。");
    settings.setProperty("font", AppTypography::Yozai);
    settings.setProperty("scale", 1.125);
    EXPECT_EQ(settings.selectionText(),
              u"白板字体选 C：悠哉字体。字号 113%，标题保留原笔画。按钮放在白板下方；请将这套字体应用到正式欢迎页。");
    settings.setProperty("heavierHeadings", true);
    EXPECT_TRUE(settings.selectionText().contains(u"113%，标题加粗。"));
}
