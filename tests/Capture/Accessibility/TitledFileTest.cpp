#include "Capture/Accessibility/TitledFile.h"
#include "Platform/OpenFiles.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(TitledFile, IsThePathInTheTitleOrTheOnlyOpenFileOfThatName) {
    const TemporaryFolder home;
    const QByteArray realHome = qgetenv("HOME");
    qputenv("HOME", home.path().toUtf8());
    const QString sales = home.write("Q 1/Sales - 2026.ods", "1");
    const QString otherSales = home.write("Q 2/Sales - 2026.ods", "2");
    const QString notes = home.write("notes", "3");
    const QString history = home.write(".config/browser/History", "4");
    const struct {
        QString title;
        std::vector<QString> openFiles;
        std::optional<QString> file;
    } cases[] = {
        {u"~/Q 1/Sales - 2026.ods - Editor"_s, {}, sales},
        {u"*"_s + sales, {}, sales},
        {u"• Sales - 2026.ods (~/Q 1) - Editor"_s, {otherSales}, sales},
        {u"Sales - 2026.ods — Office"_s, {notes, sales}, sales},
        {u"Sales - 2026.ods — Office"_s, {sales, otherSales}, std::nullopt},  // either of them
        {u"notes"_s, {notes}, notes},
        {u"History - Browser"_s, {history}, std::nullopt},
        {u"~/.config/browser/History"_s, {}, std::nullopt},
        {u"notesbook - Editor"_s, {notes}, std::nullopt},
        {u"About notes - Editor"_s, {notes}, std::nullopt},
        {u"~/Q 1 - Terminal"_s, {}, std::nullopt},  // a folder
        {u"~/gone.txt (copy) - Editor"_s, {}, std::nullopt},
        {u"~"_s, {}, std::nullopt},
        {QString(), {notes}, std::nullopt},
    };
    for (const auto& one : cases)
        EXPECT_EQ(TitledFile::find(one.title, one.openFiles), one.file) << qPrintable(one.title);
    qputenv("HOME", realHome);
}

TEST(TitledFile, IsTheOnlyOpenPDFWhereTheTitleIsThatOfItsText) {
    const QString order = u"/home/me/order 5817.PDF"_s;
    const QString font = u"/usr/share/fonts/Sans.ttf"_s;
    EXPECT_EQ(TitledFile::onlyPDF({font, u"/home/me/.cache/page.pdf"_s, order}), order);
    EXPECT_EQ(TitledFile::onlyPDF({order, u"/home/me/order 5818.pdf"_s}), std::nullopt);
    EXPECT_EQ(TitledFile::onlyPDF({font}), std::nullopt);
}

TEST(OpenFiles, AreThoseThatAProgramHasOpenNow) {
    const TemporaryFolder folder;
    QFile kept(folder.write("kept open", "1"));
    const QString closed = folder.write("closed", "2");
    QFile removed(folder.write("removed", "3"));
    ASSERT_TRUE(kept.open(QIODevice::ReadOnly));
    ASSERT_TRUE(removed.open(QIODevice::ReadOnly));
    QFile::remove(removed.fileName());
    const std::vector<QString> files = openFilesOf(getpid());
    EXPECT_THAT(files, testing::Contains(QFileInfo(kept).canonicalFilePath()));
    EXPECT_THAT(files, testing::Not(testing::Contains(closed)));
    for (const QString& file : files) EXPECT_FALSE(file.contains(u"removed")) << qPrintable(file);
    EXPECT_TRUE(openFilesOf(0).empty());
}

TEST(RecentFiles, AreThoseThatTheDesktopKnowsToHaveBeenOpened) {
    const TemporaryFolder data;
    const QByteArray realData = qgetenv("XDG_DATA_HOME");
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    EXPECT_TRUE(recentFiles().empty());
    data.write("recently-used.xbel", R"(<?xml version="1.0"?><xbel version="1.0">
        <bookmark href="file:///home/me/Letters%202026/Scan%20&amp;%20copy.jpg" visited="2026-03-01T10:00:00Z"/>
        <bookmark href="https://a.example/Scan.jpg"/><bookmark href="file:///home/me/Notes.txt"><info/></book)");
    EXPECT_THAT(recentFiles(),
                testing::ElementsAre(u"/home/me/Letters 2026/Scan & copy.jpg"_s, u"/home/me/Notes.txt"_s));
    // Programs write a new list and let it take the place of the old one.
    const QString next = data.write("next", R"(<xbel><bookmark href="file:///home/me/Plan.txt"/></xbel>)");
    ASSERT_EQ(rename(qPrintable(next), qPrintable(data.path() + u"/recently-used.xbel"_s)), 0);
    EXPECT_THAT(recentFiles(), testing::ElementsAre(u"/home/me/Plan.txt"_s));
    qputenv("XDG_DATA_HOME", realData);
}
