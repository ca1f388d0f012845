#include "Core/Files/Folders.h"
#include "Core/Files/OutputFile.h"
#include "Support/FullDisk.h"
#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"
#include "UI/OrvelWorkbenchNavigation.h"

using namespace Qt::StringLiterals;

TEST(TaskLibraryDetail, MakesRoomOnAFullDiskAsSoonAsTheShownTaskIsDeleted) {
    const TemporaryFolder home;
    TestApplication app(home);
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.narrated());
    model.naming()->setNewTaskNameDraft(u"Report"_s);
    model.naming()->confirmNewTaskName();
    app.waitForRest();
    OrvelWorkbenchNavigation navigation;
    const QmlWindow window("TaskLibraryDetail { anchors.fill: parent; model: window.app; navigation: window.places }",
                           {{u"app"_s, QVariant::fromValue(&model)}, {u"places"_s, QVariant::fromValue(&navigation)}});
    const auto openBundles = [&] {
        const auto isBundle = [&](const QFileInfo& file) {
            return file.symLinkTarget().startsWith(home.path(u"Orvel Rududizir/Task Library"));
        };
        const QFileInfoList files = QDir(u"/proc/self/fd"_s).entryInfoList(QDir::Files | QDir::System);
        return std::ranges::count_if(files, isBundle);
    };
    waitUntil([&] { return openBundles() > 0 && app.isAtRest(); });
    withFilesLimitedTo(0, [&] {
        model.library()->requestTaskDeletion(model.tasks().records()[0].id);
        model.library()->deleteSelectedTasks();
        waitUntil([&] { return model.notices()->wayOut() == u"Delete Permanently" && app.isAtRest(); });
        model.notices()->takeWayOut();
        waitUntil([&] { return model.tasks().records().empty() && openBundles() == 0; });
    });
}

TEST(TaskLibraryDetail, HandsNoTaskOverWhoseEarlierChangesWaitToBeTakenUpOrDiscarded) {
    const TemporaryFolder home;
    TestApplication app(home);
    AppModel& model = *app.model;
    model.naming()->handleCompletedCapture(app.demonstrated());
    model.naming()->setNewTaskNameDraft(u"Report"_s);
    model.naming()->confirmNewTaskName();
    app.waitForRest();
    const QUuid task = model.tasks().records()[0].id;
    UnsavedChanges& kept = model.revisions()->unsavedChanges();
    OrvelWorkbenchNavigation navigation;
    const auto openPage = [&] {
        return std::make_unique<QmlWindow>(
            "TaskLibraryDetail { anchors.fill: parent; model: window.app; navigation: window.places }",
            QVariantMap{{u"app"_s, QVariant::fromValue(&model)}, {u"places"_s, QVariant::fromValue(&navigation)}});
    };
    const auto copies = [&](const QmlWindow& page) {
        waitUntil([&] { return page.findText(u"Copy Only"_s); });
        if (page.findText(u"Copy Only"_s)->isEnabled()) return true;
        model.delivery()->copyDispatchRequest(task);
        return model.delivery()->isDispatching();
    };

    kept.keep(task, {.workflow = u"Open the list"_s});
    {
        const auto page = openPage();
        EXPECT_FALSE(copies(*page));
        const QString reason =
            u"Continue or discard your earlier changes at the top of the page before handing this to AI."_s;
        EXPECT_TRUE(page->findText(reason));
        model.selection()->select({});
        model.selection()->selectOnly(task);
        EXPECT_FALSE(copies(*page)) << "also when the user comes back";
    }
    kept.forget(task);
    EXPECT_TRUE(copies(*openPage()));

    // What nobody can take up any more locks nobody out.
    waitUntil([&] { return !Files::exists(kept.folder(task) + u"/changes.json"_s); });
    Files::ensureFolder(kept.folder(task));
    Files::write(kept.folder(task) + u"/changes.json"_s, "damaged");
    const auto page = openPage();
    EXPECT_TRUE(copies(*page));
    EXPECT_TRUE(page->findText(u"This task has unsaved changes"_s));
}

TEST(TaskBundleTextEditor, EndsALongListOfStepsWithSomethingThatWasDone) {
    const auto shownLines = [](int actionsOfFirstStep) {
        const QString recorded = u"1. Letters"_s + u"\n    Click “Open”"_s.repeated(actionsOfFirstStep) +
                                 u"\n2. Mail"_s + u"\n    Click “Send”"_s.repeated(10);
        const QmlWindow window(
            "TaskBundleTextEditor { width: 600; title: 'Steps'; explanation: ''; text: '';"
            "placeholder: ''; emptyText: ''; isEditable: true; recorded: window.recorded }",
            {{u"recorded"_s, recorded}});
        const QQuickItem& list = *window.findText(recorded);
        return qRound(list.height() * list.property("lineCount").toInt() / list.property("contentHeight").toReal());
    };
    EXPECT_EQ(shownLines(9), 12);
    EXPECT_EQ(shownLines(10), 11) << "without the heading of the second step";
    EXPECT_EQ(shownLines(11), 12);
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
