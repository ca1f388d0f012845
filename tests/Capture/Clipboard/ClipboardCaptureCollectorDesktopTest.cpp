#include "Capture/Clipboard/ClipboardCaptureCollector.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Platform/RunningApplications.h"
#include "Platform/SessionLock.h"
#include "Support/CaptureContext.h"
#include "Support/Copier.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QImage>
#include <QUrl>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class Contexts final : public ContextCollector {
  public:
    Async<> start(CaptureSessionContext) override { co_return; }
    Async<> stop() override { co_return; }
    std::vector<ContextSnapshot> snapshots() const override { return {}; }
    Async<> lookNow() override { co_return; }
    Async<> lookAt(quint32) override {
        if (onLook) onLook();
        co_return;
    }
    std::optional<ContextSnapshot> latestSnapshot(qint32) const override { return {}; }
    std::optional<ContextSnapshot> latestSnapshotOf(quint32 window) const override {
        const auto known = latest.find(window);
        return known == latest.end() ? std::nullopt : std::optional(known->second);
    }
    std::optional<ContextSnapshot> lastSnapshotOf(quint32, qint32) const override { return {}; }
    Async<bool> closesWindow(ObservedInputEvent) override { co_return false; }
    std::optional<ContextSnapshot> latestSnapshotMatchingFrontmostProcess() const override { return {}; }

    std::map<quint32, ContextSnapshot> latest;  // by window
    std::function<void()> onLook;
};

class ClipboardCaptureCollectorTest : public testing::Test {
  protected:
    ~ClipboardCaptureCollectorTest() override { runAsync(collector.stop()); }

    std::vector<SessionEvent> events() const { return context.recorder->snapshot(); }
    void waitForEvents(std::size_t count, std::source_location caller = std::source_location::current()) const {
        waitUntil([&] { return events().size() >= count; }, caller);
    }
    static QString json(const SessionEvent& event, const QString& key) {
        return QString::fromUtf8(writeJson(valueIn(event.payload, key).toQJson()));
    }

    const TemporaryFolder folder;
    SystemClock clock;
    const CaptureSessionContext context = beginningNow(folder.path(), clock);
    Contexts contexts;
    ClipboardCaptureCollector::Foreground foreground{.window = 1};
    int notices = 0;
    std::vector<SentinelObservation> observations;
    ClipboardCaptureCollector collector{
        clock, [](QString reason) -> Async<std::vector<QString>> { co_return std::vector{u"picture of "_s + reason}; },
        contexts,
        [this] {
            ++notices;
            return foreground;
        },
        [this](SentinelObservation observation) { observations.push_back(std::move(observation)); }};
};

}  // namespace

TEST_F(ClipboardCaptureCollectorTest, RecordsWhatIsCopiedAndWhereItCameFrom) {
    const Copier before({u"text/plain"_s, u"copied before the recording"_s});
    runAsync(collector.start(context));
    contexts.latest[1] = {.id = u"context-1"_s,
                          .applicationName = u"编辑器"_s,
                          .url = u"https://example.com/"_s,
                          .targetLocators = {{.id = u"locator-1"_s}}};
    const Copier program({u"text/plain"_s, u"write to a@b.cn"_s});
    waitForEvents(2);

    const QString asset = u"clipboard-001-text"_s;
    const QString risk = u"risk-clipboard-001-text-email-address"_s;
    EXPECT_EQ(folder.read("assets/clipboard/clipboard-001-text.txt"), "write to a@b.cn");
    ASSERT_EQ(collector.assets().size(), 1u);
    ASSERT_EQ(collector.risks().size(), 1u);
    EXPECT_EQ(collector.risks()[0].id, risk);

    const auto recorded = events();
    ASSERT_EQ(recorded.size(), 2u);
    EXPECT_EQ(recorded[0].type, u"clipboard.changed"_s);
    EXPECT_EQ(recorded[0].contextRef, u"context-1"_s);
    EXPECT_EQ(recorded[0].assetRefs, std::vector({asset, u"picture of clipboard.changed"_s}));
    EXPECT_EQ(recorded[0].riskFindingRefs, std::vector{risk});
    EXPECT_EQ(
        QString::fromUtf8(writeJson(toJson(recorded[0].payload))),
        uR"({"changeCount":1,"changeCountDelta":1,"contentKind":"text","sourceApplicationName":"编辑器",)"
        uR"("sourceBundleIdentifier":null,"sourceContextRef":"context-1","sourceDocumentPath":null,)"
        uR"("sourceTargetLocatorRefs":["locator-1"],"sourceURL":"https://example.com/","sourceWindowTitle":null})"_s);
    const QString change = uuidText(recorded[0].id);
    EXPECT_EQ(recorded[1].type, u"semantic.action"_s);
    EXPECT_EQ(QString::fromUtf8(writeJson(toJson(recorded[1].payload))),
              uR"({"actionId":"copy-%1","attributes":{"clipboardEventRef":"%1","contentKind":"text"},)"
              uR"("evidenceAssetRefs":["picture of clipboard.changed"],"inputAssetRefs":[],"kind":"copy",)"
              uR"("outputAssetRefs":["clipboard-001-text"],"schema":"semantic.action/1","status":"observed",)"
              uR"("targetLocatorRefs":["locator-1"],"trigger":"pasteboard-change"})"_s.arg(change));
    waitUntil([&] { return observations.size() == 1; });
    EXPECT_EQ(observations[0].observedText, u"write to a@b.cn"_s);
    EXPECT_TRUE(observations[0].finalStatePresent);
}

TEST_F(ClipboardCaptureCollectorTest, NotesWhereAndWhenTheUserCopiesWhileItIsBusyWithTheCopyBefore) {
    runAsync(collector.start(context));
    std::optional<Copier> next;
    qint64 wasCopiedByMs = 0;
    contexts.onLook = [&] {
        contexts.latest = {{1, {.id = u"context-1"_s}}, {2, {.id = u"context-2"_s}}, {3, {.id = u"context-3"_s}}};
        foreground.window = 2;
        const int before = notices;
        next.emplace(QStringList{u"text/plain"_s, u"Nordic Rail"_s});
        waitUntil([&] { return notices > before; });
        wasCopiedByMs = context.clock->offsetMilliseconds();
        foreground.window = 3;
        runAsync(clock.sleep(5ms));
    };
    const Copier first({u"text/plain"_s, u"1250"_s});
    waitForEvents(4);
    EXPECT_EQ(events()[0].contextRef, u"context-1"_s);
    EXPECT_EQ(events()[2].contextRef, u"context-2"_s);
    EXPECT_LE(events()[2].offsetMs, wasCopiedByMs);
}

TEST_F(ClipboardCaptureCollectorTest, KnowsWhatAClipboardManagerPutsBack) {
    runAsync(collector.start(context));
    const QStringList text{u"text/plain"_s, u"a customer's number"_s};
    {
        const Copier user(text);
        waitUntil([&] { return collector.assets().size() == 1; });
        const Copier userAgain(text);
        waitUntil([&] { return collector.assets().size() == 2; });
    }
    {
        const Copier lockScreen({u"x-kde-lockscreen"_s, u"empty"_s});
    }
    const Copier manager(text);
    runAsync(collector.stop());
    EXPECT_EQ(collector.assets().size(), 2u);
    const auto isAction = [](const SessionEvent& event) { return event.type == u"semantic.action"; };
    EXPECT_EQ(std::ranges::count_if(events(), isAction), 2);
}

TEST_F(ClipboardCaptureCollectorTest, KnowsWhatWasCopiedBeforeTheRecording) {
    const QStringList text{u"text/plain"_s, u"copied before the recording"_s};
    const QStringList secret = text + QStringList{u"x-kde-passwordManagerHint"_s, u"secret"_s};
    const auto isKnown = [&](const QStringList& before, int copiesAfterwards) {
        ClipboardCaptureCollector recording(
            clock, [](QString) -> Async<std::vector<QString>> { co_return {}; }, contexts, [] { return std::nullopt; },
            [](SentinelObservation) {});
        {
            const Copier user(before);
            runAsync(recording.start(context));
            runAsync(clock.sleep(50ms));
        }
        std::vector<std::unique_ptr<Copier>> manager;
        for (int i = 0; i < copiesAfterwards; ++i) {
            manager.push_back(std::make_unique<Copier>(text));
            runAsync(clock.sleep(150ms));
        }
        runAsync(recording.stop());
        return recording.assets().empty();
    };
    // The program that copied may be asked too late on a busy computer.
    waitUntil([&] { return isKnown(text, 1); });
    waitUntil([&] { return isKnown(secret, 2); });
}

TEST_F(ClipboardCaptureCollectorTest, LeavesOutSecretsAndCopiesFromThisApplication) {
    runAsync(collector.start(context));
    const auto suppressed = [&](std::size_t count) {
        waitForEvents(count);
        return events().back().type == u"evidence.gap"_s ? json(events().back(), u"reason"_s) : QString();
    };
    {
        const Copier passwords({u"text/plain"_s, u"hunter2"_s, u"x-kde-passwordManagerHint"_s, u"secret"_s});
        EXPECT_EQ(suppressed(1), uR"("confidential-clipboard-content")"_s);
    }
    {
        const Copier terminal({u"text/plain"_s, u"-----BEGIN %1-----\nMII"_s.arg(u"PRIVATE KEY"_s)});
        EXPECT_EQ(suppressed(2), uR"("confidential-clipboard-content")"_s);
    }
    Clipboard own;
    own.write(u"a request for an agent"_s);
    EXPECT_EQ(suppressed(3), uR"("privacy-excluded-application")"_s);

    foreground.application.bundleIdentifier = u"org.keepassxc.KeePassXC"_s;
    const Copier manager({u"text/plain"_s, u"a user name"_s});
    EXPECT_EQ(suppressed(4), uR"("privacy-excluded-application")"_s);
    EXPECT_TRUE(collector.assets().empty());
    EXPECT_TRUE(observations.empty());

    // Suppressed changes use up their numbers.
    foreground = {};
    const Copier editor({u"text/plain"_s, u"harmless"_s});
    waitUntil([&] { return !collector.assets().empty(); });
    EXPECT_EQ(collector.assets()[0].id, u"clipboard-005-text"_s);
}

TEST_F(ClipboardCaptureCollectorTest, TellsOfNoCopyWhenAFileManagerFollowsTheFilesThatItHasMoved) {
    runAsync(collector.start(context));
    contexts.latest[1] = {.id = u"context-1"_s};
    const QString file = folder.write("Inbox/list.txt", "content"), moved = folder.write("Done/list.txt");
    const Copier cut(
        {u"text/uri-list"_s, QUrl::fromLocalFile(file).toString(), u"application/x-kde-cutselection"_s, u"1"_s});
    waitForEvents(2);
    ASSERT_TRUE(QFile::remove(moved) && QFile::rename(file, moved));
    const Copier followed({u"text/uri-list"_s, QUrl::fromLocalFile(moved).toString()});
    runAsync(collector.stop());
    EXPECT_EQ(events().size(), 2u);
    EXPECT_EQ(json(events().back(), u"kind"_s), uR"("cut")"_s);
}

/// A clipboard manager remembers the password, and copies it again when the password manager closes or when the user
/// chooses it from the history.
TEST_F(ClipboardCaptureCollectorTest, LeavesOutASecretThatAnotherProgramCopiesAgain) {
    runAsync(collector.start(context));
    {
        const Copier passwords({u"text/plain"_s, u"hunter2\n"_s, u"x-kde-passwordManagerHint"_s, u"secret"_s});
        waitForEvents(1);
    }
    const Copier manager({u"text/plain"_s, u"hunter2"_s});
    const Copier editor({u"text/plain"_s, u"harmless"_s});
    waitUntil([&] { return !collector.assets().empty(); });
    const Copier history({u"text/plain"_s, u"hunter2"_s});
    runAsync(collector.stop());
    ASSERT_EQ(collector.assets().size(), 1u);
    EXPECT_EQ(folder.read(u"assets/clipboard/%1.txt"_s.arg(collector.assets()[0].id)), "harmless");
    EXPECT_EQ(observations.size(), 1u);
}

/// A clipboard manager may have kept it since before this program was started.
TEST_F(ClipboardCaptureCollectorTest, LeavesOutARequestOfThisApplicationThatAClipboardManagerPutsBack) {
    runAsync(collector.start(context));
    const Copier manager({u"text/plain"_s, u"这是我的工作演示。请阅读下面的工作包，理解任务目标……"_s});
    waitForEvents(1);
    EXPECT_EQ(json(events()[0], u"reason"_s), uR"("privacy-excluded-application")"_s);
    EXPECT_TRUE(collector.assets().empty());
}

TEST_F(ClipboardCaptureCollectorTest, TakesWhatALockScreenPutsThereForNoCopy) {
    runAsync(collector.start(context));
    const Copier lockScreen({u"text/plain"_s, u"nothing to see"_s, u"x-kde-lockscreen"_s, u"1"_s});
    runAsync(collector.stop());
    EXPECT_TRUE(events().empty());
    EXPECT_TRUE(collector.assets().empty());
}

TEST_F(ClipboardCaptureCollectorTest, TakesNothingThatIsCopiedWhileTheSessionIsLocked) {
    runAsync(collector.start(context));
    SessionLock::note(true, clock.monotonic());
    const int before = notices;
    const Copier password({u"text/plain"_s, u"hunter2"_s});
    waitUntil([&] { return notices > before; });
    SessionLock::note(false, clock.monotonic());
    runAsync(clock.sleep(SessionLock::fading));
    const Copier editor({u"text/plain"_s, u"harmless"_s});
    runAsync(collector.stop());
    ASSERT_EQ(collector.assets().size(), 1u);
    EXPECT_EQ(folder.read(u"assets/clipboard/%1.txt"_s.arg(collector.assets()[0].id)), "harmless");
}

TEST_F(ClipboardCaptureCollectorTest, TellsOfNoCopyWhenTheClipboardIsEmptiedForTheLockScreen) {
    runAsync(collector.start(context));
    const Copier desktop({u"text/plain"_s, QString()});
    SessionLock::note(true, clock.monotonic());
    runAsync(collector.stop());
    SessionLock::note(false, clock.monotonic());
    EXPECT_TRUE(events().empty());
    runAsync(clock.sleep(SessionLock::fading));
}

TEST_F(ClipboardCaptureCollectorTest, TakesInTheLastCopyWhenItStops) {
    runAsync(collector.start(context));
    const QString file = folder.write("a file.txt", "content");
    QImage picture(3, 2, QImage::Format_ARGB32);
    picture.fill(QColor(255, 0, 0, 100));
    picture.save(folder.path("picture.png"));

    QStringList urls{u"https://example.com/"_s};
    for (int i = 0; i < 12; ++i) urls << QUrl::fromLocalFile(file).toString(QUrl::FullyEncoded);
    const Copier files({u"text/uri-list"_s, urls.join(u"\r\n"_s), u"text/plain"_s, file});
    waitUntil([&] { return collector.assets().size() == 10; });
    const Copier image({u"text/plain"_s, u"red"_s, u"image/png"_s, u'@' + folder.path("picture.png")});
    runAsync(collector.stop());

    ASSERT_EQ(collector.assets().size(), 11u);
    EXPECT_EQ(collector.assets()[9].kind, u"clipboard.file"_s);
    EXPECT_EQ(collector.assets()[10].kind, u"clipboard.image"_s);
    EXPECT_EQ(QImage(collector.assets()[10].sourcePath).pixelColor(2, 1), QColor(255, 0, 0, 100));
    const auto recorded = events();
    const auto gap = std::ranges::find_if(recorded, [](const SessionEvent& event) {
        return valueIn(event.payload, u"reason"_s) == JSONValue(KnownGaps::moreFilesCopied);
    });
    ASSERT_NE(gap, recorded.end());
    EXPECT_EQ(json(*gap, u"detail"_s),
              u"\"The user copied 12 files at once; only the first 10 are in the recording.\""_s);
}

TEST_F(ClipboardCaptureCollectorTest, KeepsAFileWhenTheRecordingEndsMeanwhile) {
    runAsync(collector.start(context));
    AsyncScope end;
    contexts.onLook = [&] { end.start(collector.stop()); };
    const Copier file({u"text/uri-list"_s, QUrl::fromLocalFile(folder.write("list.txt", "content")).toString()});
    waitUntil([&] { return !collector.assets().empty(); });
    runAsync(end.finished());
    EXPECT_EQ(collector.assets()[0].kind, u"clipboard.file"_s);
    EXPECT_EQ(folder.read("assets/clipboard/clipboard-001-file-01-list.txt"), "content");
}

TEST_F(ClipboardCaptureCollectorTest, MissesNothingWhenAProgramTakesTheClipboardTwiceForOneCopy) {
    contexts.latest[1] = {.id = u"context-1"_s};
    // On a busy computer the program may take as long for it as a person who copies twice.
    waitUntil([&] {
        const CaptureSessionContext recorded = beginningNow(folder.path(), clock);
        ClipboardCaptureCollector recording(
            clock, [](QString) -> Async<std::vector<QString>> { co_return {}; }, contexts,
            [this] { return foreground; }, [](SentinelObservation) {});
        runAsync(recording.start(recorded));
        const Copier cells({u"--twice"_s, u"text/plain"_s, u"Nordic Rail"_s});
        waitUntil([&] { return recording.assets().size() == 1; });
        runAsync(recording.stop());
        const auto events = recorded.recorder->snapshot();
        return events.size() == 2 && json(events[0], u"changeCount"_s) == u"2" &&
               json(events[0], u"changeCountDelta"_s) == u"1";
    });
}

TEST_F(ClipboardCaptureCollectorTest, TakesTheTextOfCopiedCellsAndNotTheirPicture) {
    runAsync(collector.start(context));
    QImage picture(3, 2, QImage::Format_RGB32);
    picture.fill(Qt::white);
    picture.save(folder.path("picture.png"));
    const auto copied = [&](const QString& text) -> QStringList {
        return {u"image/png"_s, u'@' + folder.path("picture.png"), u"text/rtf"_s, u"{\\rtf1}"_s, u"text/plain"_s, text};
    };
    const Copier cells(copied(u"1250\t340"_s));
    waitUntil([&] { return collector.assets().size() == 1; });
    EXPECT_EQ(folder.read("assets/clipboard/clipboard-001-text.txt"), "1250\t340");

    const Copier photograph(copied(u"\n"_s));
    waitUntil([&] { return collector.assets().size() == 2; });
    EXPECT_EQ(collector.assets()[1].kind, u"clipboard.image"_s);
}

TEST_F(ClipboardCaptureCollectorTest, GoesOnAfterAProgramThatHangs) {
    runAsync(collector.start(context));
    const Copier hanging({u"--hang"_s, u"text/plain"_s, u"never to be seen"_s});
    waitUntil([&] { return hanging.isHanging(); });
    const qint64 whileReadingMs = context.clock->offsetMilliseconds();
    waitForEvents(4);
    EXPECT_LE(events()[0].offsetMs, whileReadingMs) << "the time of the copy and not that of the report";
    EXPECT_EQ(json(events()[0], u"contentKind"_s), uR"("unsupported")"_s);
    const Copier next({u"text/plain"_s, u"after it"_s});
    waitUntil([&] { return collector.assets().size() == 1; });
    EXPECT_EQ(folder.read("assets/clipboard/clipboard-002-text.txt"), "after it");
}

TEST_F(ClipboardCaptureCollectorTest, NeverTakesWhatWasReplacedWhileItWasRead) {
    runAsync(collector.start(context));
    const Copier slow({u"--hang"_s, u"text/plain"_s, u"read too late"_s});
    waitUntil([&] { return slow.isHanging(); });
    Clipboard own;  // another program might take longer to start than the first one is waited for
    own.write(u"a request for an agent"_s);
    slow.goOn();
    waitForEvents(1);
    runAsync(collector.stop());
    ASSERT_EQ(events().size(), 1u);
    EXPECT_EQ(json(events()[0], u"reason"_s), uR"("privacy-excluded-application")"_s);
    EXPECT_TRUE(collector.assets().empty());
}

TEST_F(ClipboardCaptureCollectorTest, SaysThatACopyWasTooLargeToBeKept) {
    runAsync(collector.start(context));
    const QString log = folder.write("log", QByteArray(CopiedContent::largestText + 1, 'x'));
    const Copier program({u"text/plain"_s, u'@' + log, u"text/html"_s, u"<p>another form</p>"_s});
    waitForEvents(4);
    EXPECT_EQ(json(events()[3], u"reason"_s), uR"("unsupported-or-empty-clipboard-content")"_s);
    EXPECT_EQ(json(events()[3], u"detail"_s), uR"("The copied content is too large to be kept.")"_s);
    EXPECT_TRUE(collector.assets().empty());
}
