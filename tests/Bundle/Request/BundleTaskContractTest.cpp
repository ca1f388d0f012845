#include "Bundle/Request/BundleTaskContract.h"
#include "Core/Text/AppText.h"
#include "Platform/SelfCaptureExclusion.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(BundleTaskContract, WhoReadsEnglishAsksInEnglishFirst) {
    const QString template_ =
        u"这是我的工作演示。请阅读下面的工作包，理解任务目标，并按其中的任务说明帮我完成这项工作。\n\n工作包：/a b/1.zip"_s;
    AppText::readFrom({.preferredLanguages = [] { return QStringList(u"zh-CN"_s); }});
    EXPECT_EQ(BundleTaskContract::requestFor(u"/a b/1.zip"_s), template_);
    AppText::readFrom({});
    const QString english = BundleTaskContract::requestFor(u"/a b/1.zip"_s);
    EXPECT_TRUE(english.startsWith(u"This is a demonstration of my work. "));
    EXPECT_TRUE(english.section(u"\n\n"_s, 0, 0).contains(u"Answer me in English"));
    EXPECT_EQ(english.section(u"\n\n"_s, 1), template_);
    EXPECT_TRUE(SelfCaptureExclusion::isCopiedRequest(template_)) << "recordings have to leave it out";
    EXPECT_TRUE(SelfCaptureExclusion::isCopiedRequest(english));
}
