#include "Core/Async/AsyncResult.h"
#include "Platform/Clipboard.h"
#include "Platform/ClipboardReader.h"
#include "Support/ClipboardManager.h"
#include "Support/Copier.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(Clipboard, ReadsWhatAnotherProgramHasCopied) {
    const TemporaryFolder folder;
    const QString text = u"多行\ntext "_s.repeated(1'500'000);  // more than one request takes
    QImage picture(3, 2, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.save(folder.path("picture.png"));

    const Copier program(
        {u"text/plain"_s, u'@' + folder.write("long text", text.toUtf8()), u"image/png"_s,
         u'@' + folder.path("picture.png"), u"text/uri-list"_s,
         u"# two\r\nfile:///tmp/a%20b\r\nhttps://example.com/\r\nfile://elsewhere/etc/c\r\nfile:///d/\r\n"_s,
         u"x-kde-passwordManagerHint"_s, u"secret"_s});
    ClipboardReader reader(20s, {.text = 100 << 20});
    EXPECT_EQ(reader.source()->processIdentifier, program.pid());
    EXPECT_THAT(reader.types(), testing::IsSupersetOf({u"text/plain"_s, u"image/png"_s}));
    EXPECT_EQ(reader.text(u"x-kde-passwordManagerHint"_s), u"secret"_s);
    EXPECT_EQ(reader.filePaths(), std::vector({u"/tmp/a b"_s, u"/d"_s}));
    EXPECT_EQ(reader.image().pixelColor(2, 1), QColor(Qt::red));
    EXPECT_TRUE(reader.text() == text) << "it comes in pieces";
    EXPECT_FALSE(reader.text(u"text/html"_s));
}

TEST(Clipboard, TellsWhetherFilesShallBeMoved) {
    for (const auto& [type, content, areCut] :
         {std::tuple{u"x-special/gnome-copied-files"_s, u"cut\nfile:///a"_s, true},
          {u"x-special/gnome-copied-files"_s, u"copy\nfile:///cut"_s, false},
          {u"application/x-kde-cutselection"_s, u"1"_s, true},
          {u"application/x-kde-cutselection"_s, u"0"_s, false}}) {
        const Copier program({u"text/uri-list"_s, u"file:///a"_s, type, content});
        EXPECT_EQ(ClipboardReader(20s, {}).hasCutFiles(), areCut) << content.toStdString();
    }
}

TEST(Clipboard, AHangingProgramCostsNoMoreThanTheTimeLimit) {
    const Copier program({u"text/plain"_s, u"never to be seen"_s});
    program.hang();
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(ClipboardReader(300ms, {}).types().empty());
    EXPECT_GE(std::chrono::steady_clock::now() - start, 300ms);

    std::stop_source stop;
    const std::jthread stopper([&] { stop.request_stop(); });
    EXPECT_TRUE(ClipboardReader(1h, {}, stop.get_token()).types().empty());
}

TEST(Clipboard, CountsWhatAnybodyCopies) {
    Clipboard clipboard;
    int signalsSeen = 0;
    QObject::connect(&clipboard, &Clipboard::changed, &clipboard, [&] { ++signalsSeen; });
    EXPECT_EQ(clipboard.write(u"one"_s), 1);
    EXPECT_EQ(clipboard.changeCount(), 1);
    {
        const Copier program({u"text/plain"_s, u"two"_s});
        EXPECT_EQ(clipboard.changeCount(), 2);
    }
    EXPECT_EQ(clipboard.changeCount(), 2) << "a program that ends copies nothing";
    waitUntil([&] { return signalsSeen == 2; });
}

TEST(Clipboard, WritesOnlyWhereNobodyElseHasCopied) {
    Clipboard clipboard;
    const qint64 count = clipboard.changeCount();
    {
        const Copier user({u"text/plain"_s, u"the user's"_s});
        EXPECT_FALSE(clipboard.write(u"request"_s, count));
        EXPECT_EQ(ClipboardReader(20s, {}).text(), u"the user's"_s);
        EXPECT_FALSE(clipboard.writtenText());
    }

    const QString request = u"工作包：/tmp/a b.zip"_s;
    ASSERT_TRUE(clipboard.write(request, clipboard.changeCount()));
    EXPECT_EQ(clipboard.writtenText(), request);
    // Read on the thread that wrote, as happens when the user pastes into our own window.
    ClipboardReader reader(20s, {});
    EXPECT_EQ(reader.text(), request);
    EXPECT_THAT(reader.types(), testing::UnorderedElementsAre(u"TARGETS"_s, u"TIMESTAMP"_s, u"MULTIPLE"_s,
                                                              u"UTF8_STRING"_s, u"text/plain;charset=utf-8"_s));
    QProcess other;
    other.start(u"xclip"_s, {u"-selection"_s, u"clipboard"_s, u"-out"_s});
    ASSERT_TRUE(other.waitForFinished());
    EXPECT_EQ(QString::fromUtf8(other.readAllStandardOutput()), request);

    EXPECT_FALSE(clipboard.write(u"x"_s.repeated(20'000'000))) << "too long for one answer";
    EXPECT_EQ(clipboard.writtenText(), request);
}

TEST(Clipboard, LeavesItsTextToTheDesktopWhenTheProgramEnds) {
    ClipboardManager manager;
    Clipboard().write(u"request"_s);
    EXPECT_EQ(manager.keptText(), u"request"_s);
}
