#include "Support/QmlWindow.h"
#include "UI/Media/TaskBundleSupplementAudioController.h"

#include <QQmlPropertyMap>

using namespace Qt::StringLiterals;

TEST(TaskBundleAudioPlaybackButton, PlaysNothingOutOfSight) {
    QQmlPropertyMap page;
    page.insert(u"isSeen"_s, true);
    const QmlWindow window(R"(
        TaskBundleAudioPlaybackButton {
            objectName: "button"
            name: "Note"
            isMediaActive: window.page.isSeen
            controller: TaskBundleSupplementAudioController {
                source: window.recording
            }
        })",
                           {{u"page"_s, QVariant::fromValue(&page)},
                            {u"recording"_s, QVariant::fromValue(MediaSource::file(u"/missing.m4a"_s))}});
    auto* const controller =
        window.find(u"button"_s)->property("controller").value<TaskBundleSupplementAudioController*>();
    controller->togglePlayback();
    EXPECT_TRUE(controller->property("isLoading").toBool());
    page.insert(u"isSeen"_s, false);
    EXPECT_FALSE(controller->property("isLoading").toBool());
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
