#include "Bundle/TaskRecordingNaming.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace TaskRecordingNaming;
using testing::ElementsAre;
using testing::Pair;

namespace {

QString nameFor(const QString& title, bool usesChinese = false) {
    return fileName(title, u"audio"_s, 1, Role::original, usesChinese);
}

}  // namespace

TEST(TaskRecordingNaming, MakesTitlesFitForFiles) {
    const std::pair<QString, QString> titles[] = {
        {u"Q3: report/final?"_s, u"Q3 report final"_s},
        {u" ..a.b\u200D\tc. ."_s, u"a.b c"_s},
        {u"\"<[*]>\" . \n"_s, u"Untitled task"_s},
        {QString(200, u'a'), QString(160, u'a')},
        {QString(60, u'中'), QString(53, u'中')},
        {QString(200, u'é'), QString(53, u'é')},                       // decomposed three bytes each
        {u"e\u0301"_s, u"é"_s},                                        // stored composed
        {QString(159, u'a') + u"e\u0301"_s, QString(159, u'a')},       // no half characters
        {QString(158, u'a') + u" b"_s, QString(158, u'a') + u" b"_s},  // exactly full
        {QString(159, u'a') + u" b"_s, QString(159, u'a') + u' '},     // the cut may leave a blank
    };
    for (const auto& [title, safe] : titles) EXPECT_EQ(nameFor(title), safe + u" recording"_s) << title.toStdString();
    EXPECT_EQ(nameFor(u"?"_s, true), u"未命名任务的录音"_s);
}

TEST(TaskRecordingNaming, KeepsOnlyPlainExtensions) {
    const std::pair<QString, QString> sources[] = {
        {u"assets/audio/x.y.M4a"_s, u".M4a"_s},
        {u"a.b/x"_s, u""_s},
        {u"x.m4a~"_s, u""_s},
        {u"x.m4a\n"_s, u""_s},
        {u"x.音"_s, u""_s},
        {u"x."_s + QString(16, u'a'), u"."_s + QString(16, u'a')},
        {u"x."_s + QString(17, u'a'), u""_s},
    };
    for (const auto& [source, extension] : sources) {
        EXPECT_EQ(fileName(u"报销"_s, source, 3, Role::supplementary, true), u"报销任务补录的录音 3"_s + extension);
    }
}

TEST(TaskRecordingNaming, NumbersRecordingsAndAvoidsTakenPaths) {
    const std::vector<Recording> recordings{
        {u"late"_s, u"1.m4a"_s, std::nullopt, Role::original},
        {u"b"_s, u"2.m4a"_s, 5, Role::original},
        {u"a"_s, u"3.wav"_s, 5, Role::original},
        {u"first"_s, u"4.m4a"_s, -1, Role::original},
        {u"note 2"_s, u"5.m4a"_s, 90, Role::supplementary},
        {u"note 1"_s, u"6.m4a"_s, 80, Role::supplementary},
    };
    EXPECT_THAT(relativePaths(u"Démo"_s, recordings, {u"ASSETS\\audio\\demo recording.M4A"_s, u"x"_s}, false),
                ElementsAre(Pair(u"a"_s, u"assets/audio/Démo recording 3.wav"_s),
                            Pair(u"b"_s, u"assets/audio/Démo recording 4.m4a"_s),
                            Pair(u"first"_s, u"assets/audio/Démo recording 2.m4a"_s),
                            Pair(u"late"_s, u"assets/audio/Démo recording 5.m4a"_s),
                            Pair(u"note 1"_s, u"assets/audio/Démo supplementary recording.m4a"_s),
                            Pair(u"note 2"_s, u"assets/audio/Démo supplementary recording 2.m4a"_s)));
}

TEST(TaskRecordingNaming, RewritesWholeTextsAtAnyDepth) {
    const auto payload = [](const QString& path) {
        return JSONValue::Object{
            {u"a.m4a"_s, JSONValue::Array{path, u"x/a.m4a"_s, 1, JSONValue::Object{{u"p"_s, path}}}}};
    };
    EXPECT_EQ(rewritingPaths(payload(u"a.m4a"_s), {{u"a.m4a"_s, u"b.m4a"_s}}), JSONValue(payload(u"b.m4a"_s)));
}

TEST(TaskRecordingNaming, KnowsRecordingsByKindAndProvenance) {
    EXPECT_EQ(recordingRole(u"Audio"_s, std::nullopt), Role::original);
    EXPECT_EQ(recordingRole(u"audio"_s, u"user-supplement"_s), Role::supplementary);
    EXPECT_EQ(recordingRole(u"USER-supplement.audio"_s, u"capture"_s), Role::supplementary);
    EXPECT_EQ(recordingRole(u"screen.keyframe"_s, std::nullopt), std::nullopt);
}

TEST(TaskRecordingNaming, PlacesNotesAfterEverythingInTheBundle) {
    using std::chrono::seconds;
    const Date start{};
    const auto startOffset = [&](std::optional<Date> end, const std::vector<SessionEvent>& events) {
        std::vector<BundleTimelineEntry> timeline;
        for (const SessionEvent& event : events) timeline.push_back({.event = event});
        return supplementaryStartOffset({.startedAt = start, .endedAt = end}, timeline);
    };
    const SessionEvent last{.offsetMs = 93'000, .durationMs = 2000};
    const SessionEvent damaged{.offsetMs = 94'000, .durationMs = -5000};
    const SessionEvent endless{.offsetMs = 1, .durationMs = std::numeric_limits<qint64>::max()};
    EXPECT_EQ(startOffset({}, {}), 0);
    EXPECT_EQ(startOffset(start + seconds(90), {last, damaged}), 95'000);
    EXPECT_EQ(startOffset(start + seconds(100), {last}), 100'000);
    EXPECT_EQ(startOffset({}, {endless}), std::numeric_limits<qint64>::max());
}
