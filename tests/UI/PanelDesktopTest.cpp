#include "Platform/SecondClick.h"
#include "Style/UserHands.h"
#include "Support/EventLoop.h"
#include "UI/Panel.h"

#include <QGuiApplication>
#include <QImage>
#include <QMouseEvent>
#include <QPixmap>
#include <QProcess>
#include <QQuickItem>
#include <QSGRectangleNode>
#include <QScreen>

#include <gmock/gmock.h>

namespace {

QString xdotool(const char* arguments) {
    QProcess process;
    process.start(QStringLiteral("xdotool"), QString::fromLatin1(arguments).split(u' '));
    process.waitForFinished();
    return QString::fromUtf8(process.readAllStandardOutput()).trimmed();
}

QColor colourAt(QPoint place) {
    return QGuiApplication::primaryScreen()->grabWindow(0, place.x(), place.y(), 1, 1).toImage().pixelColor(0, 0);
}

struct Card : QQuickItem {
    Card() { setFlag(ItemHasContents); }
    QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override {
        auto* const node = old ? static_cast<QSGRectangleNode*>(old) : window()->createRectangleNode();
        node->setColor(Qt::red);
        node->setRect(boundingRect());
        return node;
    }
};

/// A red card with round corners, over a white window of another program that has the keyboard.
class PanelTest : public testing::Test {
  protected:
    PanelTest() {
        other.start(QStringLiteral("xterm"), QStringLiteral("-bg white -geometry 200x60+0+0 -e cat").split(u' '));
        xdotool("search --sync --onlyvisible --class xterm windowactivate --sync");
        waitUntil([] { return colourAt(inside) == Qt::white; });
        keyboardOwner = xdotool("getwindowfocus");

        panel.setGeometry(QRect(100, 100, 200, 200));
        panel.setCardRadius(60);
        card.setSize(panel.size());
        card.setParentItem(panel.contentItem());
        panel.installEventFilter(&presses);
        panel.show();
        waitUntil([] { return colourAt(inside) == Qt::red; });
    }
    ~PanelTest() override { other.kill(), other.waitForFinished(); }

    struct Presses : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() == QEvent::MouseButtonPress) ++count;
            return false;
        }
        int count = 0;
    };

    static constexpr QPoint inside{200, 200}, corner{103, 103};
    QProcess other;
    QString keyboardOwner;
    Presses presses;
    Panel panel;
    Card card;
};

TEST_F(PanelTest, TakesOnlyTheClicksOnWhatIsDrawn) {
    EXPECT_EQ(xdotool("getwindowfocus"), keyboardOwner);
    EXPECT_EQ(colourAt(corner), Qt::white) << "nothing can be half transparent here, so the corners are cut off";
    xdotool("mousemove 103 103 click 1");
    xdotool("mousemove 200 200 click 1");
    waitUntil([this] { return presses.count > 0; });
    runPendingEvents();
    EXPECT_EQ(presses.count, 1);
    EXPECT_EQ(xdotool("getwindowfocus"), keyboardOwner);
}

TEST_F(PanelTest, KeepsASecondClickFromTheProgramBelowWhenTheFirstHasClosedIt) {
    UserHands::shared();
    QProcess second;  // comes in front when it is clicked
    second.start(QStringLiteral("xterm"), QStringLiteral("-class Second -geometry 20x5-0-0 -e cat").split(u' '));
    xdotool("search --sync --onlyvisible --class Second windowactivate --sync");
    const QString user = xdotool("getwindowfocus");
    xdotool("mousemove 200 200 click 1");
    waitUntil([this] { return presses.count > 0; });
    panel.close();
    waitUntil([] { return colourAt(inside) == Qt::white; });
    xdotool("click 1");
    const bool wasQuick = SecondClick::remaining() > std::chrono::milliseconds::zero();
    runPendingEvents();
    if (wasQuick) EXPECT_EQ(xdotool("getwindowfocus"), user);

    waitUntil([] { return SecondClick::remaining() == std::chrono::milliseconds::zero(); });
    waitUntil([&] {
        xdotool("click 1");
        return xdotool("getwindowfocus") == keyboardOwner;
    });
    second.kill();
    second.waitForFinished();
}

TEST_F(PanelTest, StaysAboveAWindowThatIsBroughtToTheFront) {
    for (const bool isHiddenMeanwhile : {false, true}) {
        panel.setVisible(!isHiddenMeanwhile);
        QProcess second;
        second.start(QStringLiteral("xterm"),
                     QStringLiteral("-bg blue -class Second -geometry 200x60+0+0").split(u' '));
        xdotool("search --sync --onlyvisible --class Second windowactivate --sync");
        waitUntil([] { return colourAt(corner) == Qt::blue; });
        panel.show();
        waitUntil([] { return colourAt(inside) == Qt::red; });
        second.kill();
        second.waitForFinished();
    }
}

TEST_F(PanelTest, BlendsWithTheDesktopAsSoonAsACompositorRuns) {
    EXPECT_FALSE(panel.blends());
    card.setVisible(false);
    QProcess compositor;
    compositor.start(QStringLiteral("xcompmgr"), QStringList());
    waitUntil([this] { return panel.blends() && colourAt(inside) == Qt::white; });
    compositor.kill();
    compositor.waitForFinished();
    waitUntil([this] { return !panel.blends() && colourAt(corner) == Qt::white; });
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
