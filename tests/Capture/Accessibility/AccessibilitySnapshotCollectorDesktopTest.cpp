#include "Capture/Accessibility/AccessibilitySnapshotCollector.h"
#include "Core/Json/JsonRecord.h"
#include "Support/CaptureContext.h"
#include "Support/FormWindow.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

class AccessibilitySnapshotCollectorTest : public testing::Test {
  protected:
    Async<AccessibilityCaptureOutcome> mark(const Program& program, QPointF place, QString workingDirectory) {
        return collector.capture({place, {}}, beginningNow(workingDirectory, clock), QUuid::createUuid(),
                                 {.processIdentifier = program.pid(), .bundleIdentifier = u"org.example.form"_s});
    }
    AccessibilityCaptureOutcome markButton(const QString& workingDirectory) {
        AccessibilityCaptureOutcome outcome;
        waitUntil([&] {  // a busy computer may be too slow at first
            outcome = runAsync(mark(form.program, form.placeOf(FormWindow::button), workingDirectory));
            return outcome.status != AccessibilityReadStatus::timeout;
        });
        return outcome;
    }

    const TemporaryFolder folder;
    SystemClock clock;
    const std::shared_ptr<const RunningApplications> applications = std::make_shared<RunningApplications>();
    const FormWindow form{*applications};
    AccessibilitySnapshotCollector collector{clock, applications, std::make_shared<QuestionTime>(clock)};
};

TEST_F(AccessibilitySnapshotCollectorTest, KeepsWhatTheUserMarked) {
    AccessibilityCaptureOutcome first;
    waitUntil([&] {  // a program that has just started needs a while until it answers
        first = markButton(folder.path());
        return first.status == AccessibilityReadStatus::ok;
    });
    EXPECT_EQ(first.role, u"push button");
    EXPECT_EQ(first.name, u"Send");
    EXPECT_EQ(first.asset->id, u"ax-focus-001");
    EXPECT_EQ(first.asset->sourcePath, folder.path(u"assets/ax/focus-001.json"));
    QFile file(first.asset->sourcePath);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QJsonObject document = parseJson(file.readAll()).toObject();
    EXPECT_EQ(document[u"schema"], u"accessibility.snapshot.v2"_s);
    EXPECT_EQ(document[u"bundleIdentifier"], u"org.example.form"_s);
    EXPECT_EQ(fromJson<AccessibilityReadPolicy>(document[u"policy"]), AccessibilityReadPolicy::current);
    EXPECT_EQ(fromJson<AccessibilityNodeSnapshot>(document[u"node"]).title, u"Send");

    const AccessibilityCaptureOutcome unwritable = markButton(folder.write(u"full disk"));
    EXPECT_EQ(unwritable.status, AccessibilityReadStatus::unavailable);
    EXPECT_TRUE(unwritable.detail->startsWith(u"ax-snapshot-write-failed:"));
    EXPECT_EQ(markButton(folder.path()).asset->relativePath, u"assets/ax/focus-003.json") << "no number is used twice";
    EXPECT_EQ(collector.assets().size(), 2u);
}

TEST_F(AccessibilitySnapshotCollectorTest, DescribesAWindowThatTheUserOnlyPointsAt) {
    const Terminal front(*applications, u"front"_s, {u"-geometry"_s, u"20x5+0+0"_s});
    waitUntil([&] { return front.isFrontmost(); });
    const QPoint button = form.placeOf(FormWindow::button);
    ASSERT_FALSE(front.window().frame.contains(button));
    AccessibilityCaptureOutcome outcome;
    waitUntil([&] {
        outcome = runAsync(mark(front, button, folder.path()));
        return outcome.status == AccessibilityReadStatus::ok;
    });
    EXPECT_EQ(outcome.name, u"Send");
    EXPECT_EQ(outcome.window, u"Order form");
    EXPECT_EQ(outcome.application, applications->ownerOf(form.program.window()).localizedName);

    outcome = runAsync(mark(front, front.window().frame.center(), folder.path()));
    EXPECT_FALSE(outcome.window || outcome.application) << "the context of the marker tells them";

    // The user may mark what lies beside a password manager, but not the manager.
    const Terminal passwords(*applications, u"passwords"_s, {u"-class"_s, u"KeePassXC"_s});
    waitUntil([&] { return passwords.isFrontmost(); });
    front.bringToFront();
    EXPECT_EQ(runAsync(mark(front, passwords.window().frame.center(), folder.path())).detail,
              u"privacy-excluded-application");
}

TEST_F(AccessibilitySnapshotCollectorTest, LeavesOutWhatTheUserNoLongerLooksAt) {
    const Terminal other(*applications, u"other"_s, {u"-geometry"_s, u"20x5+0+0"_s});
    waitUntil([&] { return other.isFrontmost(); });
    EXPECT_EQ(markButton(folder.path()).detail, u"focus-origin-application-changed-before-ax-read");

    form.program.bringToFront();
    AsyncScope scope;
    auto outcome = scope.run(mark(form.program, form.placeOf(FormWindow::button), folder.path()));
    scope.start([&]() -> Async<> {  // the read has begun, and its result waits for this thread
        run(u"xdotool"_s, {u"windowactivate"_s, u"--sync"_s, QString::number(other.window().id)});
        co_return;
    });
    EXPECT_EQ(runAsync(std::move(outcome)).detail, u"focus-origin-application-changed-during-ax-read");

    const Terminal passwords(*applications, u"passwords"_s, {u"-class"_s, u"KeePassXC"_s});
    waitUntil([&] { return passwords.isFrontmost(); });
    const AccessibilityCaptureOutcome secret =
        runAsync(mark(passwords, passwords.window().frame.center(), folder.path()));
    EXPECT_EQ(secret.status, AccessibilityReadStatus::blocked);
    EXPECT_EQ(secret.detail, u"privacy-excluded-application");
    EXPECT_TRUE(collector.assets().empty());
}
