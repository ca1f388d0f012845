#include "Capture/Clipboard/ClipboardObservation.h"
#include "Core/Json/JsonRecord.h"
#include "Support/CaptureContext.h"
#include "Support/FakeClock.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ClipboardObservation, RecordsWhatCouldNotBeSeen) {
    FakeClock clock;
    const auto context = beginningNow({}, clock);
    clock.advance(std::chrono::seconds(5));
    const SessionEvent change =
        ClipboardObservation{.noticedAtMs = 5000, .changeCount = 9, .advance = 2}.record(*context.recorder);

    const auto events = context.recorder->snapshot();
    ASSERT_EQ(events.size(), 5u);
    const std::pair<CaptureChannel, QString> gaps[] = {
        {CaptureChannel::application,
         uR"("channel":"application",)"
         uR"("detail":"Clipboard source context was unavailable or did not match the frontmost process.",)"
         uR"("endMs":5000,"reason":"stale-or-unknown-action-context","startMs":5000})"_s},
        {CaptureChannel::clipboard,
         uR"("channel":"clipboard",)"
         uR"("detail":"Pasteboard changeCount advanced by 2; only the latest state was observable.",)"
         uR"("endMs":5000,"missedMinimumCount":1,"reason":"missed-intermediate-clipboard-changes","startMs":5000})"_s},
        {CaptureChannel::clipboard,
         uR"("channel":"clipboard","endMs":5000,"reason":"unsupported-or-empty-clipboard-content","startMs":5000})"_s},
    };
    const QString affected = uR"({"affectedEventRefs":["%1"],)"_s.arg(uuidText(change.id));
    for (std::size_t i = 0; i < std::size(gaps); ++i) {
        EXPECT_EQ(events[i + 2].source, gaps[i].first);
        EXPECT_EQ(QString::fromUtf8(writeJson(toJson(events[i + 2].payload))), affected + gaps[i].second);
    }
}
