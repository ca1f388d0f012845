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

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
