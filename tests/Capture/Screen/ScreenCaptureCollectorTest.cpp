#include "Capture/Markers/FocusImage.h"
#include "Capture/Screen/ScreenCaptureCollector.h"
#include "Core/Async/Background.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Platform/SessionLock.h"
#include "Support/CaptureContext.h"
#include "Support/FailureText.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"
#include "Support/TemporaryFolder.h"

#include <QGuiApplication>
#include <QPainter>

#include <gmock/gmock.h>
#include <ranges>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

/// What the camera sees at the moment.
struct Scene {
    std::map<quint32, QImage> displays;
    bool isPrivate = false;
    bool isRearranged = false;
    std::optional<QString> failure;
    std::function<Async<>()> delay;
    qint32 processInFront = 7;
    quint32 windowInFront = 1;
    QRect pointer;
    int pictureCount = 0;
};

class FakeCamera final : public ScreenCamera {
  public:
    FakeCamera(const Clock& clock, Scene& scene) : clock_(clock), scene_(scene) {}

    Async<bool> probe() override { co_return !scene_.displays.empty(); }
    std::optional<qint32> frontmostProcessIdentifier() const override { return scene_.processInFront; }

    Async<CapturedScreenBatch> captureScreenBatch(ScreenSignalsByDisplay signals) override {
        ++scene_.pictureCount;
        CapturedScreenBatch batch{
            .takenAt = clock_.monotonic(), .privacySuppressed = scene_.isPrivate, .isRearranged = scene_.isRearranged};
        if (scene_.failure) throw Error(*scene_.failure);
        if (!scene_.isPrivate && !scene_.isRearranged) {
            for (const auto& [id, image] : scene_.displays) batch.frames.push_back(frame(id, image, signals[id]));
        }
        if (scene_.delay) co_await scene_.delay();
        co_return batch;
    }

  private:
    BufferedFrame frame(quint32 id, const QImage& image, const ScreenSemanticSignals& signals) const {
        return {.displayBounds = {0, 0, 400, 300},
                .image = image,
                .signature = ScreenPerceptualSignature::of(image, id, signals, ScreenCapturePolicy()),
                .windowInFront = scene_.windowInFront,
                .pointer = scene_.pointer};
    }

    const Clock& clock_;
    Scene& scene_;
};

QImage plain(int grey) {
    QImage image(400, 300, QImage::Format_RGB32);
    image.fill(qRgb(grey, grey, grey));
    return image;
}

/// A form in which somebody has typed so many letters, with the caret behind them while that is lit. A frame begins it.
QImage form(int letters, bool isCaretLit = false) {
    QImage image = plain(220);
    QPainter painter(&image);
    painter.fillRect(98, 90, 1, 30, Qt::black);
    for (int letter = 0; letter < letters; ++letter) painter.fillRect(100 + 8 * letter, 100, 6, 9, Qt::black);
    if (isCaretLit) painter.fillRect(100 + 8 * letters, 98, 2, 13, Qt::black);
    return image;
}

class ScreenCaptureCollectorTest : public testing::Test {
  protected:
    void start() {
        runAsync(collector.start(context));
        look("session.start");
    }
    ScreenObservationResult look(const char* reason) {
        return runAsync(collector.captureObservation(QString::fromUtf8(reason)));
    }
    std::vector<QString> keepLastLook(quint32 window) { return runAsync(collector.keepLastLook(window)); }
    /// The regular looks of so many seconds.
    void watch(int seconds) { clock.advance(seconds * 1s); }

    std::vector<SessionEvent> events(const char* type) const {
        std::vector<SessionEvent> found;
        for (const SessionEvent& event : context.recorder->snapshot()) {
            if (event.type == QString::fromUtf8(type)) found.push_back(event);
        }
        return found;
    }
    static JSONValue firstObservation(const SessionEvent& event, const char* key) {
        return valueIn(*event.payload.at(u"observations"_s).array()->at(0).object(), QString::fromUtf8(key));
    }

    Scene scene{.displays = {{1, plain(100)}}};
    FakeClock clock;
    TemporaryFolder folder;
    CaptureSessionContext context = beginningNow(folder.path(), clock);
    std::vector<CaptureFailure> failures;
    ScreenCaptureCollector collector{clock, ScreenCapturePolicy(),
                                     [this](const CaptureFailure& failure) { failures.push_back(failure); },
                                     std::make_unique<FakeCamera>(clock, scene)};
};

TEST_F(ScreenCaptureCollectorTest, WaitsForAWindowThatIsOnTheWayToItsPlace) {
    start();
    scene.isRearranged = true;
    scene.displays[1] = plain(10);
    watch(3);
    EXPECT_THAT(keepLastLook(1), ElementsAre(u"screen-frame-001-display-1")) << "how it was left";

    const auto lookFor = [&](std::chrono::milliseconds time) {
        ScreenObservationResult seen;
        AsyncScope looking;
        looking.start([&]() -> Async<> { seen = co_await collector.captureObservation(u"window.changed"_s); });
        clock.advance(time);
        scene.isRearranged = false;
        clock.advance(200ms);
        runAsync(looking.finished());
        return seen;
    };
    EXPECT_THAT(lookFor(300ms).assetRefs, ElementsAre(u"screen-frame-002-display-1"));
    scene.isRearranged = true;
    scene.displays[1] = plain(200);
    const ScreenObservationResult seen = lookFor(5s);
    EXPECT_EQ(seen.freshness, ScreenObservationFreshness::staleFallback);
    EXPECT_THAT(seen.assetRefs, ElementsAre(u"screen-frame-002-display-1"));
}

TEST_F(ScreenCaptureCollectorTest, WaitsUntilTheLockedScreenHasFadedOut) {
    clock.advance(1h);  // later than in other tests
    start();
    SessionLock::note(true, clock.monotonic());
    clock.advance(10s);
    scene.isPrivate = true;
    SessionLock::note(false, clock.monotonic());
    ScreenObservationResult seen;
    AsyncScope looking;
    looking.start([&]() -> Async<> { seen = co_await collector.captureObservation(u"pointer.click"_s); });
    clock.advance(SessionLock::fading);
    scene.isPrivate = false;
    clock.advance(200ms);
    runAsync(looking.finished());
    EXPECT_EQ(seen.freshness, ScreenObservationFreshness::fresh);
}

TEST_F(ScreenCaptureCollectorTest, KeepsOneFileForEachStateOfADisplay) {
    scene.displays[5] = plain(100);
    start();
    const auto know = [&](const std::optional<QString>& text) {
        collector.setSemanticSignals({{1, {u"editor"_s, text, u"editor"_s, u"line"_s}}});
    };
    know(u"1206"_s);
    EXPECT_THAT(look("again").assetRefs, ElementsAre(u"screen-frame-001-display-1", u"screen-frame-002-display-5"));
    EXPECT_EQ(firstObservation(events("screen.event-keyframe").back(), "reuseMethod"), u"exact-alias"_s);

    scene.displays.erase(5);
    scene.displays[1].setPixel(7, 7, qRgb(100, 100, 101));
    EXPECT_THAT(look("hardly changed").assetRefs, ElementsAre(u"screen-frame-001-display-1"));
    const SessionEvent event = events("screen.event-keyframe").back();
    EXPECT_EQ(firstObservation(event, "reuseMethod"), u"deterministic-near-duplicate"_s);
    EXPECT_EQ(firstObservation(event, "similarityClassification"), u"static"_s);

    know({});
    scene.displays[1].setPixel(7, 7, qRgb(100, 100, 102));
    EXPECT_THAT(look("unread text").assetRefs, ElementsAre(u"screen-frame-003-display-1"));
    scene.displays[1] = plain(100);
    EXPECT_THAT(look("as before").assetRefs, ElementsAre(u"screen-frame-001-display-1"));

    EXPECT_THAT(collector.capturedAssets(), SizeIs(3));
    for (const CapturedAsset& asset : collector.capturedAssets()) EXPECT_FALSE(QImage(asset.sourcePath).isNull());
}

TEST_F(ScreenCaptureCollectorTest, TellsHowLongADisplayStoodStill) {
    start();
    watch(9);
    scene.displays[1] = plain(200);
    watch(3);
    look("click");
    watch(2);
    runAsync(collector.stop());

    const auto spans = events("screen.stillness");
    ASSERT_THAT(spans, SizeIs(2));
    EXPECT_EQ(spans[0].durationMs, 9000);
    EXPECT_THAT(spans[0].assetRefs, ElementsAre(u"screen-frame-001-display-1"));
    EXPECT_EQ(spans[0].payload.at(u"sampleCount"_s), 11);
    EXPECT_EQ(spans[0].payload.at(u"equivalence"_s), u"exact-rgba8-sha256"_s);
    EXPECT_EQ(spans[0].payload.at(u"endReason"_s), u"visual-change"_s);
    EXPECT_EQ(spans[1].payload.at(u"startMs"_s), 10'000);
    EXPECT_EQ(spans[1].payload.at(u"endMs"_s), 14'000);
    EXPECT_THAT(spans[1].assetRefs, ElementsAre(u"screen-frame-002-display-1"));
    EXPECT_EQ(spans[1].payload.at(u"endReason"_s), u"collector-stop"_s);
}

TEST_F(ScreenCaptureCollectorTest, KeepsWhatAWindowShowedBeforeItClosed) {
    constexpr quint32 dialog = 2;
    start();
    EXPECT_THAT(keepLastLook(dialog), IsEmpty());
    scene.windowInFront = dialog;
    scene.displays[1] = form(0);
    look("window.changed");
    scene.displays[1] = form(1);
    watch(4);
    scene.windowInFront = 1;
    scene.displays[1] = plain(100);
    watch(3);

    EXPECT_THAT(keepLastLook(dialog), ElementsAre(u"screen-frame-003-display-1"));
    const CapturedAsset filledIn = collector.capturedAssets().back();
    EXPECT_EQ(QImage(filledIn.sourcePath).convertToFormat(QImage::Format_RGB32), form(1));
    EXPECT_EQ(filledIn.capturedAtMs, 4000);
    EXPECT_THAT(keepLastLook(1), ElementsAre(u"screen-frame-001-display-1"));
    EXPECT_THAT(collector.capturedAssets(), SizeIs(3));
}

TEST_F(ScreenCaptureCollectorTest, KeepsWhatAListOfWindowsCovered) {
    start();
    const auto chooseWindow = [&](int letters) {
        scene.displays[1] = form(letters);
        clock.advance(100ms);
        collector.noteWindowSwitch(ObservedKey::alt);
        runPendingEvents();
        collector.noteWindowSwitch(ObservedKey::tab);
        scene.displays[1] = plain(0);
        watch(2);
        collector.noteWindowSwitch(ObservedKey::tab);
        watch(2);
    };
    const auto lastPicture = [&](quint32 window) {
        const std::vector<QString> kept = keepLastLook(window);
        EXPECT_THAT(kept, ElementsAre(collector.capturedAssets().back().id));
        return QImage(collector.capturedAssets().back().sourcePath).convertToFormat(QImage::Format_RGB32);
    };
    chooseWindow(3);
    EXPECT_EQ(lastPicture(1), form(3)) << "before there is a look at the next one";
    chooseWindow(4);
    scene.windowInFront = 2;
    watch(1);
    EXPECT_EQ(lastPicture(1), form(4));

    chooseWindow(5);
    scene.displays[1] = form(6);
    watch(3);
    EXPECT_EQ(lastPicture(2), form(6)) << "the user has stayed in the window";
}

TEST_F(ScreenCaptureCollectorTest, KeepsWhatKeysHaveEndedAndNothingThatIsStillThere) {
    start();
    const auto pressAfter = [&](const QImage& before, const QImage& after) {
        scene.displays[1] = before;
        watch(1);
        scene.displays[1] = after;
        return runAsync(collector.captureKeyPress(u"semantic.press-return"_s)).assetRefs;
    };
    EXPECT_THAT(pressAfter(form(1, true), form(7, true)), ElementsAre(u"screen-frame-002-display-1"));
    EXPECT_THAT(pressAfter(form(8), form(0)),
                ElementsAre(u"screen-frame-003-display-1", u"screen-frame-004-display-1"));
    EXPECT_EQ(collector.capturedAssets().back().capturedAtMs, 2000);
    const auto page = [](int firstLine) {
        QImage image = plain(220);
        QPainter painter(&image);
        for (int y = 20; y < 280; y += 12) painter.drawText(10, y, u"Line %1"_s.arg(100 + firstLine++));
        return image;
    };
    EXPECT_THAT(pressAfter(form(3), page(1)), ElementsAre(u"screen-frame-005-display-1", u"screen-frame-006-display-1"))
        << "the next page shows more";
    EXPECT_THAT(pressAfter(page(11), page(12)), ElementsAre(u"screen-frame-007-display-1")) << "it has moved up";
    const auto withButton = [](int grey) {
        QImage image = form(3);
        QPainter painter(&image);
        painter.fillRect(100, 150, 120, 24, QColor(grey, grey, grey));
        painter.drawText(110, 167, u"Save member"_s);
        return image;
    };
    EXPECT_THAT(pressAfter(withButton(233), withButton(208)), ElementsAre(u"screen-frame-008-display-1"))
        << "the pointer has come to it";
    watch(1);
    clock.advance(100ms);
    scene.isPrivate = true;
    EXPECT_THAT(runAsync(collector.captureKeyPress(u"semantic.press-return"_s)).assetRefs, IsEmpty());
}

TEST_F(ScreenCaptureCollectorTest, LooksAtWhatArrowKeysHaveChosenBeforeAClickClearsIt) {
    start();
    for (const int letters : {2, 5}) {
        collector.noteChoice();
        scene.displays[1] = form(letters);
        clock.advance(130ms);
        runPendingEvents();
    }
    scene.displays[1] = plain(255);
    const auto pictures = runAsync(collector.captureKeyPress(u"pointer.click"_s)).assetRefs;
    ASSERT_EQ(pictures.size(), 2);
    const QImage before(collector.capturedAssets().back().sourcePath);
    EXPECT_EQ(before.convertToFormat(QImage::Format_RGB32), form(5));
}

TEST_F(ScreenCaptureCollectorTest, KeepsWhatWasWrittenAndNoWordsThatWereOnlyOffered) {
    start();
    const auto sendAfter = [&](std::chrono::milliseconds time) {
        collector.noteWords(true);
        scene.displays[1] = form(7);  // with the words below
        watch(2);
        collector.noteWords(false);
        runPendingEvents();
        scene.displays[1] = form(5);
        clock.advance(time);
        runPendingEvents();
        scene.displays[1] = form(0);  // it is sent
        std::vector<QImage> shown;
        for (const QString& id : runAsync(collector.captureKeyPress(u"semantic.press-return"_s)).assetRefs) {
            const auto assets = collector.capturedAssets();
            const auto asset = std::ranges::find(assets, id, &CapturedAsset::id);
            shown.push_back(QImage(asset->sourcePath).convertToFormat(QImage::Format_RGB32));
        }
        return shown;
    };
    EXPECT_THAT(sendAfter(200ms), ElementsAre(form(0), form(5)));
    EXPECT_THAT(sendAfter(100ms), ElementsAre(form(0))) << "nobody has seen what was written";
}

TEST_F(ScreenCaptureCollectorTest, TellsWhetherAClickHasChangedWhatTheWindowShows) {
    start();
    const auto mails = [](int chosen) {
        QImage image = plain(255);
        QPainter painter(&image);
        if (chosen > 0) painter.fillRect(5, 20 * chosen, 120, 20, QColor(200, 220, 255));
        for (int row = 1; row < 5; ++row) painter.drawText(10, 20 * row + 14, u"Mail %1"_s.arg(row));
        return image;
    };
    const auto withText = [](QImage image, const QString& text) {
        QPainter(&image).drawText(150, 60, text);
        return image;
    };
    std::optional<RaisingClick> click;
    const auto isChanged = [&](const QImage& before, const QImage& after) {
        if (click) scene.windowInFront = click->windowBefore;
        scene.displays[1] = before;
        watch(1);
        const ScreenChange change = collector.changeFromNow();
        scene.displays[1] = after;
        if (click) scene.windowInFront = 2;
        return !runAsync(change(u"pointer.effect"_s, click)).empty();
    };
    EXPECT_TRUE(isChanged(mails(0), withText(mails(1), u"Dear Ann"_s)));
    EXPECT_TRUE(isChanged(withText(mails(1), u"Dear Ann"_s), withText(mails(2), u"Hello"_s)));
    EXPECT_FALSE(isChanged(mails(1), mails(0))) << "only another colour";
    EXPECT_FALSE(isChanged(form(2, true), form(2))) << "only the caret";
    const auto withScrollBar = [](QImage image, const QRect& bar) {
        QPainter(&image).fillRect(bar, Qt::darkGray);
        return image;
    };
    EXPECT_FALSE(isChanged(mails(1), withScrollBar(mails(1), QRect(5, 110, 100, 3))));
    EXPECT_FALSE(isChanged(mails(1), withScrollBar(mails(1), QRect(122, 20, 8, 60))));
    scene.windowInFront = 2;
    EXPECT_FALSE(isChanged(mails(0), mails(0)));

    // The click has also brought the window to the front, by which much looks different.
    const auto inBackground = [](const QImage& image) {
        QImage pale = image;
        QPainter(&pale).fillRect(140, 0, 60, 60, Qt::darkGreen);  // what lay over it
        return pale;
    };
    click = {.place = QPoint(40, 50), .window = 2, .windowBefore = 1, .frame = plain(255).rect()};
    EXPECT_TRUE(isChanged(inBackground(mails(0)), mails(2)));
    EXPECT_TRUE(isChanged(inBackground(mails(1)), mails(2)));
    EXPECT_FALSE(isChanged(inBackground(mails(1)), mails(1))) << "another one was selected already";
    EXPECT_FALSE(isChanged(plain(200), plain(255))) << "all of the window has another colour in front";
    click->window = 3;
    EXPECT_FALSE(isChanged(inBackground(mails(0)), mails(2))) << "another window came to the front";
}

TEST_F(ScreenCaptureCollectorTest, TellsWhichPicturesOfTypedTextALaterOneContains) {
    start();
    /// The numbers of the pictures that the one contains which Return now gets.
    const auto pressReturn = [&](const QImage& image) {
        const std::size_t before = events("screen.contained-picture").size();
        scene.displays[1] = image;
        const QString picture = runAsync(collector.captureKeyPress(u"semantic.press-return"_s)).assetRefs.at(0);
        std::string contained;
        for (const SessionEvent& event : events("screen.contained-picture") | std::views::drop(before)) {
            EXPECT_EQ(valueIn(event.payload, u"containedIn"_s), JSONValue(picture));
            contained += valueIn(event.payload, u"assetRef"_s).string()->mid(13, 3).toStdString() + ' ';
        }
        return contained;
    };
    const auto withAmount = [](const QString& amount) {
        QImage image = form(9);
        QPainter(&image).drawText(100, 200, amount);
        return image;
    };
    EXPECT_EQ(pressReturn(form(3, true)), "") << "of what was there before Return was pressed first";
    EXPECT_EQ(pressReturn(form(7, true)), "002 ");
    EXPECT_EQ(pressReturn(form(9)), "003 ");
    EXPECT_EQ(pressReturn(withAmount(u"3"_s)), "004 ");
    EXPECT_EQ(pressReturn(withAmount(u"8"_s)), "") << "another amount";
    const auto withFields = [](const QStringList& values) {  // the cursor is in the last one
        QImage image = plain(255);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        for (int row = 0; row < 3; ++row) {
            const bool hasCursor = row == values.size() - 1;
            painter.setPen(QPen(hasCursor ? Qt::blue : Qt::lightGray, hasCursor ? 2 : 1));
            painter.drawRoundedRect(QRectF(100.4 + row, 20 + 40 * row, 180, 24), 4, 4);
            painter.setPen(Qt::black);
            painter.drawText(105 + row, 37 + 40 * row, values.value(row));
        }
        return image;
    };
    EXPECT_EQ(pressReturn(withFields({u"Bolt"_s})), "") << "another form";
    EXPECT_EQ(pressReturn(withFields({u"Bolt"_s, u"red"_s})), "007 ") << "only the cursor has gone on";
    EXPECT_EQ(pressReturn(withFields({u"Bolt"_s, u"red"_s, u"8"_s})), "008 ");
    EXPECT_EQ(pressReturn(withFields({u"Bolt M8"_s, u"rod"_s, u"8"_s})), "") << "another word";
    const auto marked = [](const QColor& field, const QString& value) {
        QImage image = plain(255);
        QPainter painter(&image);
        painter.fillRect(100, 20, 180, 24, field);
        painter.drawText(110, 37, value);
        return image;
    };
    EXPECT_EQ(pressReturn(marked(Qt::yellow, u"8"_s)), "");
    EXPECT_EQ(pressReturn(marked(Qt::white, {})), "") << "the number is gone, with the colour behind it";
    EXPECT_EQ(pressReturn(form(0, true)), "012 ") << "nothing was there";
    EXPECT_EQ(pressReturn(form(2)), "013 ");
    scene.windowInFront = 2;
    EXPECT_EQ(pressReturn(form(4)), "") << "another window";
    scene.displays[1] = form(5);
    watch(1);
    EXPECT_THAT(keepLastLook(2), ElementsAre(u"screen-frame-016-display-1"));
    EXPECT_EQ(valueIn(events("screen.contained-picture").back().payload, u"assetRef"_s),
              JSONValue(u"screen-frame-015-display-1"_s));

    const auto inTable = [](const QStringList& cells) {  // below a ruler, and above the number of words
        QImage image = plain(255);
        QPainter painter(&image);
        painter.drawText(20 + 9 * int(cells.size()), 15, u"1 · 2 · 3"_s);
        for (int row = 0; row < cells.size(); ++row) painter.drawText(20, 80 + 24 * row, cells[row]);
        painter.drawText(20, 290, u"%1 words"_s.arg(7 + cells.size()));
        return image;
    };
    EXPECT_EQ(pressReturn(inTable({u"Name"_s})), "");
    EXPECT_EQ(pressReturn(inTable({u"Name"_s, u"City"_s})), "") << "nobody knows what was typed for the first";
    EXPECT_EQ(pressReturn(inTable({u"Name"_s, u"City"_s, u"Oslo"_s})), "018 ");
    EXPECT_EQ(pressReturn(inTable({u"Name"_s, u"City"_s, u"Oslo"_s, u"42"_s})), "019 ");
    EXPECT_EQ(pressReturn(inTable({u"Name"_s, u"City"_s, u"Bergen"_s, u"42"_s, u"17"_s})), "") << "another city";
}

TEST_F(ScreenCaptureCollectorTest, KeepsNoLastLookThatOnlyThePointerAndTheCaretTellFromThePicture) {
    scene.displays[1] = form(2);
    start();
    const auto show = [&](const QImage& image, QPoint pointer) {
        scene.displays[1] = image;
        scene.pointer = {pointer, QSize(10, 16)};
        QPainter(&scene.displays[1]).fillRect(scene.pointer, Qt::red);
        watch(1);
    };
    const auto keepNext = [&](const QImage& image, QPoint pointer) {
        show(image, pointer);
        return keepLastLook(scene.windowInFront).at(0);
    };
    EXPECT_EQ(keepNext(form(2, true), {200, 200}), u"screen-frame-001-display-1");
    EXPECT_EQ(keepNext(form(2), {300, 20}), u"screen-frame-001-display-1");
    EXPECT_EQ(keepNext(form(3), {300, 20}), u"screen-frame-002-display-1");
    EXPECT_EQ(keepNext(form(2), {300, 20}), u"screen-frame-003-display-1");

    show(form(2, true), {300, 20});
    const quint32 closed = std::exchange(scene.windowInFront, 9);
    scene.displays[1] = plain(100);
    look("window.changed");
    EXPECT_THAT(keepLastLook(closed), ElementsAre(u"screen-frame-003-display-1"));
}

TEST_F(ScreenCaptureCollectorTest, HasNoEvidenceOfPrivateMoments) {
    start();
    watch(2);
    scene.isPrivate = true;
    watch(5);
    EXPECT_THAT(events("evidence.gap"), SizeIs(1));
    EXPECT_THAT(keepLastLook(scene.windowInFront), IsEmpty());
    const ScreenObservationResult hidden = look("click");
    EXPECT_EQ(hidden.freshness, ScreenObservationFreshness::unavailable);
    EXPECT_EQ(hidden.errorMessage, u"ScreenCaptureKit returned no display frames.");

    scene.isPrivate = false;
    watch(3);
    scene.isPrivate = true;
    watch(1);
    EXPECT_THAT(events("evidence.gap"), SizeIs(2));
    std::vector<std::pair<JSONValue, JSONValue>> times;
    for (const SessionEvent& span : events("screen.stillness")) {
        times.emplace_back(span.payload.at(u"startMs"_s), span.payload.at(u"endMs"_s));
    }
    EXPECT_THAT(times, ElementsAre(std::pair(0, 2000), std::pair(8000, 10'000))) << "nothing spans the gap";
}

TEST_F(ScreenCaptureCollectorTest, GoesOnAfterFailedLooks) {
    start();
    for (int times = 0; times < 2; ++times) {
        scene.failure.reset();
        watch(1);
        scene.failure = u"no memory"_s;
        watch(2);
    }
    EXPECT_THAT(failures, IsEmpty());
    const ScreenObservationResult stale = look("click");
    EXPECT_EQ(stale.freshness, ScreenObservationFreshness::staleFallback);
    EXPECT_EQ(stale.errorMessage, u"no memory");
    EXPECT_THAT(stale.assetRefs, ElementsAre(u"screen-frame-001-display-1"));
    watch(5);
    EXPECT_THAT(failures, ElementsAre(CaptureFailure{CaptureChannel::screen, u"no memory"_s}));

    scene.failure.reset();
    scene.displays[1] = plain(200);
    watch(1);
    waitUntil([&] { return events("screen.visual-heartbeat").size() == 1; });  // makes up for the failed one
    EXPECT_THAT(collector.capturedAssets(), SizeIs(2));

    scene.delay = [never = Promise<>()] { return never.future(); };
    watch(1);
    AsyncScope scope;
    std::optional<ScreenObservationResult> late;
    scope.start([&]() -> Async<> { late = co_await collector.captureObservation(u"click"_s); });
    watch(4);
    EXPECT_EQ(late, std::nullopt);
    watch(6);
    EXPECT_EQ(late.value().errorMessage, u"ScreenCaptureKit did not complete within 5000 ms.");
    watch(12);
    EXPECT_EQ(failures.back().message, u"The screen could not be captured within 5 seconds.") << "for the user";
}

TEST_F(ScreenCaptureCollectorTest, NeverAnswersWithPicturesFromBeforeTheRequest) {
    start();
    const int before = scene.pictureCount;
    scene.delay = [this] { return clock.sleep(300ms); };
    watch(1);
    clock.advance(100ms);
    scene.displays[1] = plain(200);
    AsyncScope scope;
    std::vector<ScreenObservationResult> looks;
    for (int i = 0; i < 2; ++i) {
        scope.start([&]() -> Async<> { looks.push_back(co_await collector.captureObservation(u"click"_s)); });
    }
    clock.advance(600ms);
    waitUntil([&] { return looks.size() == 2; });
    for (const auto& result : looks) EXPECT_THAT(result.assetRefs, ElementsAre(u"screen-frame-002-display-1"));
    EXPECT_EQ(scene.pictureCount, before + 2) << "both share one";
    EXPECT_EQ(firstObservation(events("screen.event-keyframe").back(), "screenCapturedAtMs"), JSONValue(1300))
        << "when it was taken, not when it was there";
}

TEST_F(ScreenCaptureCollectorTest, NotesWhatTheScreenShowsWhenNobodyAsks) {
    start();
    watch(61);
    EXPECT_THAT(events("screen.metadata-heartbeat"), SizeIs(4));
    auto visual = events("screen.visual-heartbeat");
    ASSERT_THAT(visual, SizeIs(1));
    EXPECT_EQ(visual[0].payload.at(u"reason"_s), u"periodic-visual"_s);
    EXPECT_EQ(firstObservation(visual[0], "reusedAsset"), true);

    for (int i = 0; i < 17; ++i) {
        scene.displays[1] = plain(i);
        watch(1);
    }
    runAsync(collector.stop());
    visual = events("screen.visual-heartbeat");
    ASSERT_THAT(visual, SizeIs(2));
    EXPECT_EQ(visual[1].payload.at(u"reason"_s), u"active-without-keyframe"_s);
}

TEST_F(ScreenCaptureCollectorTest, TriesAgainWhenAPictureCannotBeWritten) {
    start();
    const QString keyframes = folder.path(u"assets/screens/keyframes"), away = folder.path(u"away");
    ASSERT_TRUE(QDir().rename(keyframes, away));
    scene.displays[1] = plain(200);
    const ScreenObservationResult lost = look("click");
    EXPECT_EQ(lost.freshness, ScreenObservationFreshness::unavailable);
    EXPECT_THAT(lost.errorMessage->toStdString(), testing::StartsWith("Display 1: "));
    EXPECT_EQ(firstObservation(events("screen.event-keyframe").back(), "assetRef"), JSONValue());

    look("click");
    const auto gaps = events("evidence.gap");
    ASSERT_THAT(gaps, SizeIs(1)) << "of which the user is told once";
    EXPECT_EQ(gaps[0].payload.at(u"reason"_s), KnownGaps::picturesNotSaved);
    EXPECT_THAT(gaps[0].payload.at(u"detail"_s).string()->toStdString(),
                testing::StartsWith("Some pictures could not be saved: "));

    ASSERT_TRUE(QDir().rename(away, keyframes));
    watch(2);
    waitUntil([&] { return !events("screen.visual-heartbeat").empty(); });
    EXPECT_THAT(events("screen.visual-heartbeat").front().assetRefs, ElementsAre(u"screen-frame-004-display-1"));
}

TEST_F(ScreenCaptureCollectorTest, StopsWhenTheLastPictureIsWhole) {
    start();
    scene.displays[1] = plain(200);
    AsyncScope scope;
    scope.start([&]() -> Async<> { co_await collector.captureObservation(u"click"_s); });
    runAsync(collector.stop());
    ASSERT_THAT(collector.capturedAssets(), SizeIs(2));
    EXPECT_EQ(QImage(collector.capturedAssets().back().sourcePath).pixel(0, 0), qRgb(200, 200, 200));
    EXPECT_EQ(events("screen.event-keyframe").back().payload.at(u"reason"_s), u"click"_s);
}

TEST_F(ScreenCaptureCollectorTest, ForgetsADisplayThatIsUnplugged) {
    scene.displays[2] = plain(50);
    start();
    watch(3);
    scene.displays.erase(2);
    EXPECT_THAT(look("click").assetRefs, ElementsAre(u"screen-frame-001-display-1"));
    const auto spans = events("screen.stillness");
    ASSERT_THAT(spans, SizeIs(1));
    EXPECT_EQ(spans[0].payload.at(u"displayID"_s), 2);
    EXPECT_EQ(spans[0].payload.at(u"endReason"_s), u"display-removed"_s);
}

TEST_F(ScreenCaptureCollectorTest, PicturesAMarker) {
    start();
    const QUuid event = QUuid::createUuid();
    FocusGesture gesture{.displayID = 1, .displayBounds = {0, 0, 400, 300}, .points = {{200, 150}}};
    const auto capture = [&] { return runAsync(collector.captureFocusAssets(gesture, 4, 7, event)); };

    const FocusCaptureAssets pictures = capture();
    EXPECT_EQ(pictures.freshness, ScreenObservationFreshness::fresh);
    EXPECT_EQ(pictures.originalRelativePath, u"assets/screens/keyframes/screen-frame-001-display-1.png");
    EXPECT_EQ(pictures.annotatedRelativePath, u"assets/annotations/focus-001-annotated.png");
    EXPECT_EQ(pictures.cropRelativePath, u"assets/screens/crops/focus-001-crop.png");
    EXPECT_THAT(pictures.assetRefs,
                ElementsAre(u"screen-frame-001-display-1", u"focus-001-annotated", u"focus-001-crop"));
    const auto pixels = [](const QImage& image) { return image.convertToFormat(QImage::Format_RGB32); };
    EXPECT_EQ(pixels(QImage(folder.path(*pictures.annotatedRelativePath))),
              pixels(FocusImage::annotatedImage(plain(100), gesture, 4, gesture.displayBounds)));
    const CapturedAsset crop = collector.capturedAssets().back();
    EXPECT_EQ(QImage(crop.sourcePath).size(), QSize(300, 300));
    EXPECT_EQ(crop.sourceEventID, event);
    EXPECT_THAT(crop.derivedFrom, ElementsAre(u"screen-frame-001-display-1"));

    gesture.displayID = 3;
    EXPECT_EQ(capture().errorMessage, u"No screen frame was available for the gesture display.");
    scene.processInFront = 8;
    EXPECT_THROW(capture(), FocusCaptureError);
    scene.processInFront = 7;
    scene.delay = [this]() -> Async<> {
        scene.processInFront = 8;
        co_return;
    };
    EXPECT_THROW(capture(), FocusCaptureError) << "the pictures may show the other application";
}

TEST_F(ScreenCaptureCollectorTest, DoesNothingWithoutARecording) {
    runAsync(collector.stop());
    EXPECT_EQ(runAsync(collector.finish(u"session.stop.user"_s)).freshness, ScreenObservationFreshness::unavailable);
    EXPECT_EQ(scene.pictureCount, 0);

    scene.displays.clear();
    EXPECT_EQ(runAsync(collector.prepare()).message, u"The screen can’t be read right now.");
}

}  // namespace

/// The numbers of markers can only be drawn with this kind of application.
int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}
