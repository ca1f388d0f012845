#include "Bundle/Build/VantleBundleBuilder.h"
#include "Support/Demonstration.h"
#include "Support/QmlWindow.h"
#include "UI/Media/KeyFrames.h"

using namespace Qt::StringLiterals;

int main(int argc, char** argv) { return runWindowTests(argc, argv); }

TEST(KeyFrameStrip, ShowsTheNeighboursOfAPictureThatIsLeftOutAndKeepsItUnderThePointer) {
    SystemClock clock;
    const TemporaryFolder folder;
    Demonstration recording(folder, u"Bills"_s, u"en_GB"_s);
    for (int i = 0; i < 20; ++i) recording.lookAt({.application = u"Firefox"_s, .title = QString::number(i)});
    const VantleBundleResult bundle = VantleBundleBuilder(clock, folder.path()).build(recording.finish());
    UnsavedChanges unsaved{clock, folder.path("unsaved")};
    TaskBundleDetailViewModel page{clock,
                                   unsaved,
                                   {.id = bundle.bundleID, .title = u"Bills"_s},
                                   bundle.zipPath,
                                   [](const QString&) { return true; },
                                   folder.makeFolder(u"temporary"),
                                   [](const VantleBundleDraft&, const auto&) -> Async<> { co_return; },
                                   [](const QString&) -> Async<std::optional<SpokenText>> { co_return {}; }};
    waitUntil([&] { return page.loadState() == TaskBundleDetailViewModel::LoadState::Loaded; });
    KeyFrames frames;
    frames.setViewModel(&page);

    for (const auto& [scrolled, buttonLeft] : {std::pair(250, 304), std::pair(0, 358), std::pair(700, 246)}) {
        frames.setShowsAllKeyFrames(false);
        QmlWindow window("KeyFrameStrip { objectName: 'strip'; width: 450; height: 130; viewModel: page; frames: all }",
                         {{u"page"_s, QVariant::fromValue(&page)}, {u"all"_s, QVariant::fromValue(&frames)}});
        QQuickItem* const strip = window.find(u"strip"_s);

        strip->setProperty("contentX", scrolled);
        const QPointF corner(buttonLeft, 20);
        const auto pointedAt = [&] {
            int index = -1;
            const auto isLaidOut = [&] {
                QMetaObject::invokeMethod(strip, "indexAt", Q_RETURN_ARG(int, index),
                                          Q_ARG(qreal, strip->property("contentX").toDouble() + corner.x()),
                                          Q_ARG(qreal, corner.y()));
                return index >= 0;
            };
            waitUntil(isLaidOut);
            return frames.rows().at(std::size_t(index)).content.value<KeyFrame>().id;
        };
        const QString picture = pointedAt();
        window.click(corner);
        EXPECT_GT(frames.rows().size(), KeyFrames::representativeKeyFrameLimit);
        EXPECT_THAT(page.changes()->draft()->deletedScreenshotAssetIDs(), testing::ElementsAre(picture));
        EXPECT_EQ(pointedAt(), picture);
        window.click(corner);
        EXPECT_THAT(page.changes()->draft()->deletedScreenshotAssetIDs(), testing::IsEmpty());
    }
}
