#include "Core/Files/Folders.h"
#include "Core/Uuid.h"
#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"
#include "UI/KeyboardPlace.h"
#include "UI/OrvelWorkbenchNavigation.h"
#include "UI/Settings/Trash/RecoveryPreview.h"

using namespace Qt::StringLiterals;
using testing::SizeIs;

namespace {

/// A deleted task and a discarded recording, and somebody at the keyboard before them.
class RecoverySettingsViewTest : public testing::Test {
  protected:
    RecoverySettingsViewTest() {
        app.model->naming()->handleCompletedCapture(app.recorded());
        app.model->naming()->setNewTaskNameDraft(u"Weekly report"_s);
        app.model->naming()->confirmNewTaskName();
        waitUntil([this] { return tasks().size() == 1 && app.model->activity()->canMutateTaskLibraryStructure(); });
        app.model->library()->requestTaskDeletion(tasks()[0].id);
        app.model->library()->deleteSelectedTasks();
        waitUntil([this] { return trash().recoveryEntries().size() == 1; });

        app.model->naming()->handleCompletedCapture(app.recorded());
        app.model->naming()->abandon();
        waitUntil([this] { return trash().recoveryEntries().size() == 2; });

        navigation.showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Trash);
        window.emplace(
            "RecoverySettingsView { objectName: 'trash'; anchors.fill: parent; model: window.app; "
            "navigation: window.places }",
            QVariantMap{{u"app"_s, QVariant::fromValue(app.model.get())},
                        {u"places"_s, QVariant::fromValue(&navigation)}});
        new KeyboardPlace(*window->find(u"trash"_s)->window());
    }

    TrashFlow& trash() const { return *app.model->trash(); }
    const std::vector<VantleTaskRecord>& tasks() const { return app.model->tasks().records(); }

    void goTo(const QString& button) {
        for (int steps = 0; steps < 10 && window->focused() != button; ++steps) window->press(Qt::Key_Tab);
        ASSERT_EQ(window->focused(), button);
    }
    void pressButton(const QString& text) {
        goTo(text);
        window->press(Qt::Key_Return);
    }
    /// With the ring that tells where the keyboard is
    bool isShownAt(const QString& button) const {
        const QQuickItem* const item = window->find(u"trash"_s)->window()->activeFocusItem();
        return window->focused() == button && item->property("visualFocus").toBool();
    }

    const TemporaryFolder home;
    TestApplication app{home};
    OrvelWorkbenchNavigation navigation;
    std::optional<QmlWindow> window;
};

TEST_F(RecoverySettingsViewTest, APreviewLeavesNothingBehind) {
    pressButton(u"Preview Files"_s);
    waitUntil([this] { return trash().recoveryPreviewSession() != nullptr; });
    const QString copies = trash().recoveryPreviewSession()->directory();
    EXPECT_TRUE(QFile::exists(copies));
    RecoveryPreview preview;
    preview.setTrash(&trash());
    std::set<QString> names;
    for (const QVariant& file : preview.property("files").toList())
        names.insert(file.value<RecoveryPreviewFile>().title);
    EXPECT_EQ(names.size(), preview.property("files").toList().size());
    for (const QString& name : names)
        EXPECT_FALSE(name.contains(u'.')) << "that is for programs: " << name.toStdString();
    window->press(Qt::Key_Escape);
    waitUntil([&] { return !QFile::exists(copies); });
    EXPECT_EQ(window->focused(), u"Preview Files");

    window->press(Qt::Key_Return);
    EXPECT_TRUE(trash().isLoadingPreview() || trash().recoveryPreviewSession());  // the copies may be there already
    window.reset();
    EXPECT_FALSE(trash().isLoadingPreview());
    endBackgroundWork(1, patience);  // by then the files would have been copied
    runPendingEvents();
    EXPECT_EQ(trash().recoveryPreviewSession(), nullptr);
}

TEST_F(RecoverySettingsViewTest, DeletesForGoodOnlyAfterAQuestionAndRestoresATask) {
    pressButton(u"Delete Permanently…"_s);
    ASSERT_EQ(window->focused(), u"Cancel");
    window->press(Qt::Key_Return);
    ASSERT_EQ(window->focused(), u"Delete Permanently…");
    EXPECT_THAT(trash().recoveryEntries(), SizeIs(2));

    window->press(Qt::Key_Return);
    pressButton(u"Delete Permanently"_s);
    waitUntil([this] { return trash().recoveryEntries().size() == 1; });
    ASSERT_EQ(trash().recoveryEntries()[0].title, u"Weekly report") << "the latest entry stands first";

    pressButton(u"Restore"_s);
    waitUntil([this] { return trash().recoveryEntries().empty(); });
    ASSERT_THAT(tasks(), SizeIs(1));
    pressButton(u"View Work Bundle"_s);
    EXPECT_EQ(app.model->selection()->selectedTaskID(), tasks()[0].id);
    EXPECT_EQ(navigation.route(), OrvelWorkbenchNavigation::OrvelWorkbenchRoute::Bundles);
}

TEST_F(RecoverySettingsViewTest, ItsListNeverAsksForMoreRoomThanAScreenHas) {
    RecoveryStore store(app.folders.recoveryTrash(), app.folders.temporary());
    for (int i = 0; i < 20; ++i) {
        store.archiveCapture(app.recorded(), {}, false, app.folders.captures(), u"Recording"_s, SystemClock().now());
    }
    runAsync(trash().refreshRecoveryEntries());
    QList<QQuickItem*> items{window->find(u"trash"_s)};
    while (!items[0]->property("contentY").isValid()) items += items.takeFirst()->childItems();
    waitUntil([&] { return items[0]->property("contentHeight").toReal() > 1000; });
    EXPECT_LE(items[0]->parentItem()->implicitHeight(), items[0]->window()->screen()->size().height())
        << "it would get it while the page is made, and make all rows";
}

TEST_F(RecoverySettingsViewTest, PressingRestoreAgainAtOnceIsNoFailure) {
    app.waitForRest();
    const QUuid task = trash().recoveryEntries()[1].id;
    const Activity& activity = *app.model->activity();
    trash().restoreRecoveryEntry(task);
    const QObject user;
    QObject::connect(&activity, &Activity::changed, &user, [&] {
        if (!activity.isMutatingRecoveryEntries()) trash().restoreRecoveryEntry(task);
    });
    waitUntil([this] { return trash().recoveryEntries().size() == 1; });
    app.waitForRest();
    EXPECT_EQ(trash().notices()->title(), u"Work Bundle Restored");
}

TEST_F(RecoverySettingsViewTest, TheKeyboardGoesOnAtRestoringTheNextEntryAndNotAtDeletingIt) {
    goTo(u"Delete Permanently…"_s);
    pressButton(u"Restore"_s);  // of the second entry
    waitUntil([this] { return trash().recoveryEntries().size() == 1; });
    EXPECT_THAT(tasks(), SizeIs(1));
    waitUntil([this] { return isShownAt(u"Restore"_s); });
}

TEST_F(RecoverySettingsViewTest, TheKeyboardGoesOnAtTheNextEntryAlsoWhenNothingCanBeRestored) {
    app.waitForRest();
    app.model->activity()->set(&Activity::State::isBackgroundWorking, true);
    goTo(u"Delete Permanently…"_s);
    window->press(Qt::Key_Tab);
    pressButton(u"Delete Permanently…"_s);  // of the second entry
    pressButton(u"Delete Permanently"_s);
    waitUntil([this] { return trash().recoveryEntries().size() == 1; });
    waitUntil([this] { return isShownAt(u"Preview Files"_s); });
}

TEST_F(RecoverySettingsViewTest, EmptiesTheTrashOfWhatWasThereWhenTheUserWasAsked) {
    pressButton(u"Empty Trash…"_s);
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->abandon();
    waitUntil([this] { return trash().recoveryEntries().size() == 3; });
    app.waitForRest();
    pressButton(u"Delete Permanently"_s);
    waitUntil([this] { return trash().recoveryEntries().size() < 3; });
    EXPECT_THAT(trash().recoveryEntries(), SizeIs(1));
}

TEST_F(RecoverySettingsViewTest, DeletesTheOthersWhenOneHasGoneWhileTheUserWasAsked) {
    std::set<QUuid> asked;
    std::set<QString> folders;
    for (const RecoveryEntrySummary& entry : trash().recoveryEntries()) {
        asked.insert(entry.id);
        folders.insert(app.folders.recoveryTrash() + u'/' + uuidText(entry.id));
    }
    app.waitForRest();
    Files::removeFolder(*folders.begin(), app.folders.recoveryTrash());
    runAsync(trash().refreshRecoveryEntries());
    ASSERT_THAT(trash().recoveryEntries(), SizeIs(1));
    trash().permanentlyDeleteRecoveryEntries(asked);
    waitUntil([this] { return trash().recoveryEntries().empty(); });
    EXPECT_FALSE(trash().notices()->isShown());
}

}  // namespace

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
