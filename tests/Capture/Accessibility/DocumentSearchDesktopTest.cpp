#include "Capture/Accessibility/DocumentSearch.h"
#include "Capture/Accessibility/SystemAccessibilitySnapshotBackend.h"
#include "Support/DescribedWindow.h"
#include "Support/TemporaryFolder.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;

namespace {

constexpr int webDocument = 95, spreadsheet = 92, cell = 56, listItem = 32;

std::unique_ptr<AccessibleWindow> open(const DescribedWindow& program) {
    return AccessibleWindow::open(program.shown(), std::chrono::seconds(5), QDeadlineTimer(20'000));
}

/// More buttons than anyone looks through.
QJsonObject withButtons(QJsonObject elements) {
    QJsonObject window = elements[u"window"].toObject();
    QJsonArray children = window[u"children"].toArray();
    for (int number = 0; number < 200; ++number) {
        const QString name = u"button%1"_s.arg(number);
        elements[name] = QJsonObject();
        children.append(name);
    }
    window[u"children"] = children;
    elements[u"window"] = window;
    return elements;
}

}  // namespace

TEST(DocumentSearch, TakesTheWordOfABrowserWithManyTabs) {
    const DescribedWindow program(withButtons(
        {{u"window"_s, QJsonObject{{u"embeds"_s, u"page"_s}}},
         {u"page"_s, QJsonObject{{u"role"_s, webDocument}, {u"address"_s, u"https://example.com/shop"_s}}}}));
    DocumentSearch search;
    EXPECT_EQ(search.documentOf(*open(program), program.shown()), u"https://example.com/shop"_s);
    EXPECT_TRUE(search.showsWebPage());
    EXPECT_EQ(search.knownFileOf(program.shown()), std::nullopt) << "a page may have another address at any time";
}

/// Chromium describes nothing until somebody asks this.
TEST(DocumentSearch, WakesABrowserThatWasOpenBefore) {
    const DescribedWindow program(
        {{u"root"_s,
          QJsonObject{{u"toolkit"_s, u"Chromium"_s}, {u"asleep"_s, true}, {u"children"_s, QJsonArray{u"window"_s}}}},
         {u"window"_s, QJsonObject{{u"inside"_s, u"button"_s}}},
         {u"button"_s, QJsonObject{{u"role"_s, 43}, {u"name"_s, u"Send"_s}}}});
    const auto labelIn = [&](const std::unique_ptr<AccessibleWindow>& window) {
        const auto element = window->elementAt({100, 100});
        return element ? window->nameOf(*element) : std::nullopt;
    };
    EXPECT_EQ(labelIn(open(program)), std::nullopt);
    DocumentSearch().documentOf(*open(program), program.shown());
    EXPECT_EQ(labelIn(open(program)), u"Send"_s);
}

TEST(DocumentSearch, FindsTheFileThatAnOfficeProgramShowsAmongItsButtons) {
    const DescribedWindow program(withButtons(
        {{u"window"_s, QJsonObject{{u"inside"_s, u"pane"_s}}},
         {u"pane"_s, QJsonObject{{u"inside"_s, u"file"_s}}},
         {u"file"_s, QJsonObject{{u"role"_s, spreadsheet},
                                 {u"name"_s, u"file:///home/me/Q%201/Sales%202026.ods - Spreadsheets"_s}}}}));
    DocumentSearch search;
    const QString file = u"file:///home/me/Q%201/Sales%202026.ods"_s;
    EXPECT_EQ(search.documentOf(*open(program), program.shown()), file);
    EXPECT_FALSE(search.showsWebPage());

    DesktopWindow window = program.shown();
    EXPECT_EQ(search.knownFileOf(window), file);
    window.title = u"Sales 2027"_s;
    EXPECT_EQ(search.knownFileOf(window), std::nullopt);
}

TEST(DocumentSearch, DoesNotBelieveAPageThatCallsItselfAFile) {
    const DescribedWindow program(
        withButtons({{u"window"_s, QJsonObject{{u"inside"_s, u"page"_s}}},
                     {u"page"_s, QJsonObject{{u"role"_s, webDocument}, {u"inside"_s, u"file"_s}}},
                     {u"file"_s, QJsonObject{{u"role"_s, spreadsheet}, {u"name"_s, u"file:///etc/passwd"_s}}}}));
    DocumentSearch search;
    EXPECT_EQ(search.documentOf(*open(program), program.shown()), std::nullopt);
    EXPECT_TRUE(search.showsWebPage());
}

TEST(DocumentSearch, DoesNotTakeTheTitleOfAPageForAFile) {
    const TemporaryFolder folder;
    const auto documentShownWith = [&](int role) {
        const DescribedWindow program({{u"window"_s, QJsonObject{{u"children"_s, QJsonArray{u"page"_s}}}},
                                       {u"page"_s, QJsonObject{{u"role"_s, role}}}});
        DesktopWindow window = program.shown();
        window.title = folder.write("notes.txt");
        DocumentSearch search;
        return std::get<AccessibilityWindowSnapshot>(
                   SystemAccessibilitySnapshotBackend::readFocusedWindowBlocking(
                       window, search, AccessibilityReadPolicy::current, QDeadlineTimer(20'000)))
            .document;
    };
    EXPECT_EQ(documentShownWith(listItem), folder.path("notes.txt"));
    EXPECT_EQ(documentShownWith(webDocument), std::nullopt);
}

TEST(AccessibleWindow, TellsTheNameOfACellAndNeverWhatItHolds) {
    const struct {
        int role;
        QString name;
        std::optional<QString> text;
        std::optional<QString> title;
    } expectations[] = {
        {cell, u"C4"_s, u"120.00"_s, u"C4"_s},
        {cell, u"E5"_s, u""_s, u"E5"_s},
        {cell, u"Ada Lovelace"_s, u"Ada Lovelace"_s, std::nullopt},
        {cell, u"Ada Lovelace"_s, u""_s, std::nullopt},
        {cell, u"Ada Lovelace"_s, u"Ada\nLovelace "_s, std::nullopt},
        {cell, u"Ada Lovelace"_s, u"\uFFFC"_s, std::nullopt},  // it lies in an element inside
        {cell, u"Ada Lovelace"_s, std::nullopt, std::nullopt},
        {listItem, u"Ada Lovelace"_s, u"• Ada Lovelace"_s, std::nullopt},
        {cell, u"C4"_s, QString(5000, u'x'), std::nullopt},
    };
    QJsonObject elements{{u"window"_s, QJsonObject()}};
    QJsonArray children;
    for (const auto& expected : expectations) {
        QJsonObject element{{u"role"_s, expected.role}, {u"name"_s, expected.name}};
        if (expected.text) element[u"text"] = *expected.text;
        const QString name = u"element%1"_s.arg(children.size());
        elements[name] = element;
        children.append(name);
    }
    elements[u"window"] = QJsonObject{{u"children"_s, children}};

    const DescribedWindow program(elements);
    const auto window = open(program);
    const auto found = window->childrenOf(window->root(), 100);
    ASSERT_EQ(found.size(), std::size(expectations));
    for (std::size_t index = 0; index < found.size(); ++index) {
        EXPECT_EQ(window->nameOf(found[index]), expectations[index].title) << index;
    }
}
