#include "Support/TestApplication.h"
#include "UI/Detail/DetailPane.h"
#include "UI/Media/TaskBundleScreenshotCaptureController.h"

#include <QGuiApplication>
#include <QWindow>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(TaskBundleScreenshotCapture, AddsThePictureOrTellsWhyThereIsNone) {
    const TemporaryFolder home;
    TestApplication app(home);
    app.model->naming()->handleCompletedCapture(app.recorded());
    app.model->naming()->setNewTaskNameDraft(u"Report"_s);
    app.model->naming()->confirmNewTaskName();
    app.waitForRest();
    app.model->selection()->selectOnly(app.model->tasks().records()[0].id);
    DetailPane pane;
    pane.setApp(app.model.get());
    waitUntil([&] { return pane.task()->loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    TaskBundleChanges& changes = *pane.task()->changes();
    QImage(30, 20, QImage::Format_RGB32).save(home.path("picture.png"));
    QWindow window;
    window.show();

    struct Case {
        QString program;  ///< gets the path of the picture as its sixth argument
        bool isAdded;
        bool isTold;
    };
    const Case cases[] = {
        {u"exit 1"_s, false, false},
        {u"exit 2"_s, false, true},
        {u"echo text > \"$6\""_s, false, true},
        {u"cp '%1' \"$6\""_s.arg(home.path("picture.png")), true, false},
    };
    for (const auto& [script, isAdded, isTold] : cases) {
        SCOPED_TRACE(script.toStdString());
        const QString program = home.write("program", "#!/bin/sh\n" + script.toUtf8() + '\n');
        QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        TaskBundleScreenshotCaptureController camera(program);
        camera.setProperty("app", QVariant::fromValue(app.model.get()));
        camera.setProperty("viewModel", QVariant::fromValue(pane.task()));
        bool wasHidden = false;
        const auto watch = QObject::connect(&window, &QWindow::visibleChanged, [&](bool isVisible) {
            if (!isVisible) wasHidden = true;
        });
        camera.captureSupplementScreenshot();
        waitUntil([&] { return !camera.property("isCapturing").toBool() && changes.checkMessage().isEmpty(); });
        EXPECT_EQ(changes.draft()->supplements().size(), isAdded ? 1 : 0);
        EXPECT_EQ(!camera.property("errorMessage").toString().isEmpty(), isTold);
        EXPECT_TRUE(wasHidden) << "it would be in the picture";
        EXPECT_TRUE(window.isVisible());
        QObject::disconnect(watch);
    }
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const QGuiApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}
