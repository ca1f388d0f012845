#include "Capture/Transcription/SegmentStorage.h"
#include "Core/Uuid.h"

#include <gtest/gtest.h>

namespace {

TranscriptSegment segment(int number, qint64 startMs, const char* text, bool isFinal = true) {
    const QUuid id(QStringLiteral("00000000-0000-0000-0000-00000000000%1").arg(number));
    return {.id = id, .startMs = startMs, .endMs = 5000, .text = QString::fromUtf8(text), .isFinal = isFinal};
}

/// "identifier text" for each segment that stays.
std::string contentOf(const SegmentStorage& storage) {
    QStringList content;
    for (const TranscriptSegment& one : storage.snapshot()) {
        content += uuidText(one.id).last(1) + u' ' + one.text + QString::fromUtf8(one.isFinal ? "" : " …");
    }
    return content.join(u" | ").toStdString();
}

}  // namespace

TEST(SegmentStorage, ReplacesAPhraseByItsNewVersion) {
    SegmentStorage storage;
    storage.accept(segment(1, 1000, "he", false));
    EXPECT_EQ(storage.accept(segment(2, 1200, "hello", false))->id, segment(1, 0, "").id);
    storage.accept(segment(3, 1449, "hello world"));
    EXPECT_EQ(contentOf(storage), "1 hello world");
}

TEST(SegmentStorage, KeepsAPhraseThatAnotherFollows) {
    SegmentStorage storage;
    storage.accept(segment(1, 1200, "hello", false));
    storage.accept(segment(2, 1450, "world"));
    storage.accept(segment(3, 9000, "and", false));
    EXPECT_EQ(contentOf(storage), "1 hello … | 2 world");
    storage.closeAndFinishVolatile();
    EXPECT_EQ(contentOf(storage), "1 hello … | 2 world | 3 and …");
}

TEST(SegmentStorage, TakesNothingWithoutTextAndNothingWhenClosed) {
    SegmentStorage storage;
    EXPECT_FALSE(storage.accept(segment(1, 0, " \n")));
    storage.replaceWith({segment(3, 0, "c"), segment(2, 0, "b")});
    EXPECT_FALSE(storage.accept(segment(4, 0, "d")));
    EXPECT_EQ(contentOf(storage), "2 b | 3 c");
    storage.reset();
    EXPECT_TRUE(storage.accept(segment(4, 0, "d")));
    EXPECT_EQ(contentOf(storage), "4 d");
}
