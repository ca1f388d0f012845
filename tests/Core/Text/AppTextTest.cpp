#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::Contains;
using testing::SizeIs;

namespace {

class AppTextTest : public testing::Test {
  protected:
    void SetUp() override {
        AppText::readFrom({
            .preferredLanguages = [this] { return languages; },
            .systemWords = [](QStringView text) { return text.toString().replace(u"⌘"_s, u"Ctrl+"_s); },
        });
    }
    void TearDown() override {
        AppText::readFrom({});
        AppText::speakAs(AppPersona::orvel);
    }

    QStringList languages;
};

}  // namespace

TEST_F(AppTextTest, OnlyTheFirstLanguageCounts) {
    const std::pair<QStringList, bool> cases[] = {
        {{u"zh-Hant-TW"_s, u"en"_s}, true},
        {{u"ZH-hans"_s}, true},
        {{u"en-CN"_s, u"zh-Hans"_s}, false},
        {{}, false},
    };
    for (const auto& [preferred, chinese] : cases) {
        languages = preferred;
        EXPECT_EQ(AppText::bilingual(u"中", u"E"), chinese ? u"中"_s : u"E"_s) << preferred.join(u' ').toStdString();
    }
}

TEST_F(AppTextTest, TheChosenCharacterSpeaks) {
    EXPECT_EQ(AppText::orvelRecording(), u"Pemble is learning"_s);
    AppText::speakAs(AppPersona::irvessa);
    EXPECT_EQ(AppText::orvelRecording(), u"Irvessa is learning"_s);
    EXPECT_EQ(AppText::verbatimBilingual(u"岚序", u"Pemble"), u"Pemble"_s);
    languages = {u"zh"_s};
    EXPECT_EQ(AppText::orvelRecording(), u"苓舟在学习"_s);
    EXPECT_EQ(localizedBadgeName(AppPersona::orvel), u"岚序 / Pemble"_s);
}

TEST_F(AppTextTest, ValuesStayAsTheyAre) {
    AppText::speakAs(AppPersona::irvessa);
    const QString title = u"Pemble %2 ⌘V 100%1"_s;
    EXPECT_EQ(AppText::bilingual(u"", u"Pemble saved “%1” (%2 steps, 100% done). Press ⌘V.", {title, 3}),
              u"Irvessa saved “Pemble %2 ⌘V 100%1” (3 steps, 100% done). Press Ctrl+V."_s);
    EXPECT_EQ(AppText::inSystemWords(u"%2 ⌘%1", {u"V"_s, title}), title + u" Ctrl+V"_s);
}

TEST_F(AppTextTest, ChineseTextsHaveBlanksOnlyAroundForeignWords) {
    languages = {u"zh"_s};
    const auto text = [](const QString& name) {
        return AppText::bilingual(u"点击 %1 的输入框，保留 %2 天。打开 %1", u"", {name, 7});
    };
    EXPECT_EQ(text(u"Mail"_s), u"点击 Mail 的输入框，保留 7\u00A0天。打开 Mail"_s);
    EXPECT_EQ(text(u"豆包"_s), u"点击豆包的输入框，保留 7\u00A0天。打开 豆包"_s);
    EXPECT_EQ(text(u"豆包 Lite"_s), u"点击豆包 Lite 的输入框，保留 7\u00A0天。打开 豆包 Lite"_s);
}

TEST_F(AppTextTest, RecordingBadgeIsReadAloud) {
    const auto badge = AppText::orvelRecordingBadgeAccessibilityText;
    EXPECT_EQ(badge(u"00:12"_s, false, AppPersona::orvel, false),
              u"Show usual work, Pemble is learning, recording time 00:12"_s);
    EXPECT_EQ(badge(u"00:12"_s, false, AppPersona::irvessa, true), u"演示平时的工作，苓舟在学习，已录制 00:12"_s);
    EXPECT_EQ(badge(u"00:12"_s, true, AppPersona::irvessa, true), u"演示平时的工作，收起停止卡片，已录制 00:12"_s);
}

TEST_F(AppTextTest, SizesAndDatesReadNaturally) {
    const std::pair<qint64, QString> sizes[] = {
        {0, u"Zero KB"_s},
        {1, u"1 byte"_s},
        {999, u"999 bytes"_s},
        {1'000, u"1 KB"_s},
        {999'499, u"999 KB"_s},
        {999'500, u"1 MB"_s},
        {12'000'000, u"12 MB"_s},
        {12'430'000, u"12.4 MB"_s},
        {999'960'000, u"1 GB"_s},
        {1'250'000'000, u"1.25 GB"_s},
        {5'000'000'000'000'000, u"5000 TB"_s},
    };
    for (const auto& [bytes, text] : sizes) EXPECT_EQ(AppText::fileSize(bytes), text);
    EXPECT_EQ(AppText::minutesAndSeconds(-1), u"00:00"_s);
    EXPECT_EQ(AppText::minutesAndSeconds(59'999), u"00:59"_s);
    EXPECT_EQ(AppText::minutesAndSeconds(6'000'000), u"100:00"_s);
    EXPECT_EQ(AppText::formatDuration(303'999), u"5:03"_s);
    EXPECT_EQ(AppText::formatDuration(3'903'000), u"1:05:03"_s);

    qputenv("TZ", "UTC");
    const Date date = *dateFromIsoText(u"2025-12-25T14:38:00Z"_s);
    EXPECT_EQ(AppText::dayAndTime(date), u"Dec 25, 2:38 PM"_s);
    languages = {u"de-DE"_s};
    EXPECT_EQ(AppText::dateAndTime(date), u"25 Dec 2025, 14:38"_s);
    languages = {u"zh-CN"_s};
    EXPECT_EQ(AppText::dayAndTime(date), u"12月25日 14:38"_s);
    EXPECT_EQ(AppText::day(date), u"2025年12月25日"_s);
    EXPECT_EQ(AppText::fileSize(999), u"999\u00A0字节"_s);
}

TEST(AppPersona, HasArtworkOfItsOwn) {
    const QStringList first = requiredRuntimeAssetNames(AppPersona::orvel);
    const QStringList second = requiredRuntimeAssetNames(AppPersona::irvessa);
    EXPECT_THAT(first, SizeIs(23));
    EXPECT_THAT(first, Contains(u"OrvelIntroductionPosterV5"_s));
    EXPECT_THAT(second, SizeIs(24));
    EXPECT_TRUE(second.contains(u"IrvessaIntroductionPosterV1"_s) && second.contains(u"IrvessaNotebookWritingV1"_s) &&
                second.contains(u"IrvessaRuntimeAppIcon"_s) && second.contains(u"IrvessaMotion_yawn"_s));
    EXPECT_TRUE(second.filter(u"Orvel"_s).isEmpty());
    EXPECT_TRUE(std::ranges::is_sorted(second));
    EXPECT_EQ(assetName(AppPersona::irvessa, u"AgentIcon"_s), u"AgentIcon"_s);
}

TEST(AppPersona, TheSecondOneUsesEmoji) {
    using Mood = AppPersonaSpeechMood;
    const auto says = [](const QString& speech, Mood mood) {
        return decoratingSpeech(AppPersona::irvessa, speech, mood);
    };
    EXPECT_EQ(says(u"Ready"_s, Mood::friendly), u"Ready ✨"_s);
    EXPECT_EQ(says(u""_s, Mood::celebrating), u" ✅✨"_s);
    EXPECT_EQ(says(u"Ready"_s, Mood::serious), u"Ready"_s);
    EXPECT_EQ(says(u"3 steps"_s, Mood::friendly), u"3 steps"_s);
    EXPECT_EQ(says(u"Done 🎉"_s, Mood::friendly), u"Done 🎉"_s);
    EXPECT_EQ(decoratingSpeech(AppPersona::orvel, u"Ready"_s, Mood::friendly), u"Ready"_s);
}
