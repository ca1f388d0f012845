#include "Style/ScreenReader.h"
#include "Style/UserHands.h"
#include "Support/Programs.h"
#include "Support/QmlWindow.h"
#include "Support/ScreenReaderUser.h"

using namespace Qt::StringLiterals;

TEST(Announcement, IsReadWhenItIsNewsAndNotWhenItsPageComesBack) {
    const ScreenReaderUser user;
    const QmlWindow window(
        uR"(Item {
        objectName: "page"

        Column {
            Announcement { objectName: "news" }
            Announcement { objectName: "state"; isNews: false; text: "Not saved yet" }
        }
    })"_s.toUtf8());
    auto* const page = window.find(u"page"_s);
    auto* const news = window.find(u"news"_s);
    const auto hearsAfter = [&](const std::function<void()>& change) {
        change();
        return user.hears();
    };
    const QStringList saved{u"Saved"_s};
    EXPECT_EQ(hearsAfter([&] { news->setProperty("text", u"Saved"_s); }), saved);
    EXPECT_EQ(hearsAfter([&] { page->setVisible(false); }), QStringList());
    EXPECT_EQ(hearsAfter([&] { page->setVisible(true); }), QStringList());
    EXPECT_EQ(hearsAfter([&] {
                  news->setProperty("text", QString());
                  news->setProperty("text", u"Saved"_s);
              }),
              saved);
    hearsAfter([&] { news->setVisible(false); });
    EXPECT_EQ(hearsAfter([&] { news->setVisible(true); }), saved);
}

TEST(Announcement, WaitsUntilTheUserPauses) {
    const ScreenReaderUser user;
    const QmlWindow window("Announcement { objectName: 'news'; followsTyping: true }");
    const auto xdotool = [](const QStringList& arguments) { run(u"xdotool"_s, arguments); };
    const QPointF place = window.find(u"news"_s)->mapToGlobal({100, 100});
    xdotool({u"mousemove"_s, QString::number(place.x()), QString::number(place.y()), u"mousedown"_s, u"1"_s});
    waitUntil([] { return UserHands::shared().areBusy(); });
    window.find(u"news"_s)->setProperty("text", u"Not saved"_s);
    EXPECT_EQ(user.hears(), QStringList());
    xdotool({u"mouseup"_s, u"1"_s});
    EXPECT_EQ(user.hearsSoon(), QStringList{u"Not saved"_s});
}

TEST(ScreenReader, SaysNothingThatARecordingWouldHear) {
    const ScreenReaderUser user;
    ScreenReader::holdBack(true);
    ScreenReader::say(u"One"_s);
    ScreenReader::say(u"Two"_s);
    EXPECT_EQ(user.hears(), QStringList());
    ScreenReader::holdBack(true);  // a spoken note beside the recording
    ScreenReader::holdBack(false);
    EXPECT_EQ(user.hears(), QStringList());
    ScreenReader::holdBack(false);
    EXPECT_EQ(user.hears(), (QStringList{u"One"_s, u"Two"_s}));
}

TEST(ScreenReader, IsNotToldOfControlsThatAreHalfDestroyed) {
    const ScreenReaderUser user;
    const QmlWindow window(R"(Item {
        readonly property Button button: Button { parent: hidden }

        Item {
            id: hidden
            visible: false
        }
    })");
    ScreenReader::endSpeech();
}

int main(int argc, char** argv) { return runSpokenWindowTests(argc, argv, ScreenReaderUser::arrives); }
