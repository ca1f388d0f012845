#include "Core/Files/OutputFile.h"
#include "Platform/AccessibleWindow.h"
#include "Support/DescribedWindow.h"

#include <QDir>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int comboBox = 11, filler = 20, label = 29, panel = 39, button = 43, cell = 56, columnHeader = 57, text = 61,
              treeTable = 66;

/// Takes the programs of tests for mail programs.
class MailDescription : public testing::Test {
  protected:
    void SetUp() override {
        const QString entries = qEnvironmentVariable("XDG_DATA_HOME") + u"/applications"_s;
        ASSERT_TRUE(QDir().mkpath(entries));
        Files::write(
            entries + u"/mails.desktop"_s,
            "[Desktop Entry]\nType=Application\nName=Mails\nExec=/usr/bin/python3\nCategories=Office;Email;\n");
    }
};

QJsonObject part(int role, const QString& name, const QJsonArray& frame) {
    return {{u"role"_s, role}, {u"name"_s, name}, {u"frame"_s, frame}};
}

QJsonObject with(QJsonObject part, const QString& key, const QJsonValue& value) {
    part[key] = value;
    return part;
}

std::optional<QString> nameAt(QPoint place, const DescribedWindow& program) {
    const auto contents = AccessibleWindow::open(program.shown(), 20s, QDeadlineTimer(60s));
    const auto found = contents->elementAt(place);
    const auto name = found ? contents->nameOf(*found) : std::nullopt;
    return name ? std::optional(name->asWritten()) : std::nullopt;
}

}  // namespace

/// Such programs tell of each row that it lies higher than it does.
TEST_F(MailDescription, TellsWhichMailWasClickedByItsSenderAndSubject) {
    const auto written = [](const QString& name, int left, int top) {
        return with(part(cell, name, {left, top, 150, 20}), u"text"_s, name);
    };
    const QJsonArray parts{u"header"_s, u"icon"_s, u"anna"_s,  u"lamp"_s, u"monday"_s,
                           u"unread"_s, u"ben"_s,  u"chair"_s, u"today"_s};
    const DescribedWindow mails({
        {u"root"_s, QJsonObject{{u"toolkit"_s, u"gtk"_s}, {u"children"_s, QJsonArray{u"window"_s}}}},
        {u"window"_s, QJsonObject{{u"children"_s, QJsonArray{u"list"_s}}}},
        {u"list"_s, QJsonObject{{u"role"_s, treeTable},
                                {u"frame"_s, QJsonArray{20, 100, 480, 300}},
                                {u"children"_s, parts},
                                {u"inside"_s, parts},
                                {u"columns"_s, 4},
                                {u"cells"_s, QJsonObject{{u"0,0"_s, u"icon"_s},
                                                         {u"0,1"_s, u"anna"_s},
                                                         {u"0,2"_s, u"lamp"_s},
                                                         {u"0,3"_s, u"monday"_s},
                                                         {u"1,0"_s, u"unread"_s},
                                                         {u"1,1"_s, u"ben"_s},
                                                         {u"1,2"_s, u"chair"_s},
                                                         {u"1,3"_s, u"today"_s}}}}},
        {u"header"_s,
         with(part(columnHeader, u"From"_s, {20, 100, 480, 20}), u"words"_s, QJsonArray{20, 100, 480, 20})},
        {u"icon"_s, part(cell, u"3"_s, {20, 100, 20, 20})},
        {u"anna"_s, written(u"Anna Stone <anna@mail.example>"_s, 40, 100)},
        {u"lamp"_s, written(u"Lamps until 14:30"_s, 190, 100)},
        {u"monday"_s, written(u"Mon 09:15"_s, 340, 100)},
        {u"unread"_s, part(cell, u"1"_s, {20, 120, 20, 20})},
        {u"ben"_s, written(u"ben@mail.example"_s, 40, 120)},
        {u"chair"_s, written(u"Two chairs"_s, 190, 120)},
        {u"today"_s, written(u"Today 10:30 AM"_s, 340, 120)},
    });
    EXPECT_EQ(nameAt({200, 130}, mails), u"Anna Stone, Lamps until 14:30"_s);
    EXPECT_EQ(nameAt({30, 150}, mails), u"ben@mail.example, Two chairs"_s) << "its symbol was clicked";
}

TEST_F(MailDescription, TellsTheFolderWithoutHowManyMailsAreUnread) {
    const auto folderCalled = [](const QString& name) {
        const DescribedWindow folders({
            {u"root"_s, QJsonObject{{u"toolkit"_s, u"gtk"_s}, {u"children"_s, QJsonArray{u"window"_s}}}},
            {u"window"_s, QJsonObject{{u"children"_s, QJsonArray{u"tree"_s}}}},
            {u"tree"_s, QJsonObject{{u"role"_s, treeTable},
                                    {u"attributes"_s, QJsonObject{{u"toolkit"_s, u"gtk"_s}}},
                                    {u"children"_s, QJsonArray{u"folder"_s}},
                                    {u"inside"_s, u"folder"_s}}},
            {u"folder"_s, with(part(cell, {}, {20, 100, 200, 20}), u"children"_s, QJsonArray{u"symbol"_s, u"words"_s})},
            {u"symbol"_s, part(cell, {}, {20, 100, 20, 20})},
            {u"words"_s, with(part(cell, name, {40, 100, 180, 20}), u"text"_s, name)},
        });
        return nameAt({100, 110}, folders);
    };
    EXPECT_EQ(folderCalled(u"Inbox (24)"_s), u"Inbox"_s);
    EXPECT_EQ(folderCalled(u"Invoices (2026)"_s), u"Invoices (2026)"_s);
}

/// There, each mail is a row with one cell, in which lie its texts and some buttons.
TEST_F(MailDescription, TellsWhichMailWasClickedInProgramsThatAreMadeLikePages) {
    constexpr int section = 85, tableRow = 90;
    const DescribedWindow mails({
        {u"window"_s, QJsonObject{{u"inside"_s, u"list"_s}}},
        {u"list"_s, QJsonObject{{u"role"_s, treeTable}, {u"inside"_s, u"row"_s}}},
        {u"row"_s, with(part(tableRow, u"Anna Stone <anna@mail.example>, 1/2/27, Lamps"_s, {20, 100, 480, 60}),
                        u"inside"_s, QJsonArray{u"cell"_s})},
        {u"cell"_s, with(part(cell, u"Anna Stone Lamps Message menu"_s, {20, 100, 480, 60}), u"inside"_s,
                         QJsonArray{u"subject"_s, u"menu"_s})},
        {u"subject"_s, part(section, {}, {20, 100, 300, 60})},
        {u"menu"_s, part(button, u"Message menu"_s, {400, 100, 40, 60})},
    });
    EXPECT_EQ(nameAt({100, 120}, mails), u"Anna Stone, 1/2/27, Lamps"_s);
    EXPECT_EQ(nameAt({410, 120}, mails), u"Message menu"_s);
}

TEST_F(MailDescription, NamesFieldsByWhatStandsBesideThem) {
    const QJsonObject field = part(text, {}, {});
    const auto at = [](QJsonObject part, const QJsonArray& frame) { return with(std::move(part), u"frame"_s, frame); };
    const DescribedWindow editor({
        {u"root"_s, QJsonObject{{u"toolkit"_s, u"gtk"_s}, {u"children"_s, QJsonArray{u"window"_s}}}},
        {u"window"_s, QJsonObject{{u"children"_s, QJsonArray{u"name"_s, u"phones"_s, u"start"_s, u"birthday"_s}}}},
        {u"name"_s, with(at(field, {150, 20, 200, 30}), u"label"_s, u"full"_s)},
        {u"full"_s, part(button, u"Full Name…"_s, {20, 20, 100, 30})},
        {u"phones"_s, with(part(panel, {}, {20, 60, 480, 30}), u"children"_s,
                           QJsonArray{u"home_phone"_s, u"home"_s, u"work_phone"_s, u"work"_s, u"other"_s})},
        {u"home"_s, part(comboBox, u"Home Phone"_s, {20, 60, 100, 30})},
        {u"home_phone"_s, at(field, {122, 60, 100, 30})},
        {u"work"_s, part(comboBox, u"Work Phone"_s, {230, 60, 100, 30})},
        {u"work_phone"_s, at(field, {332, 60, 100, 30})},
        {u"other"_s, at(field, {450, 60, 50, 30})},
        {u"start"_s, with(part(filler, u"Date and Time"_s, {20, 100, 480, 30}), u"children"_s,
                          QJsonArray{u"start_date"_s, u"start_time"_s})},
        {u"start_date"_s, part(text, u"Date"_s, {20, 100, 100, 30})},
        {u"start_time"_s, with(with(part(comboBox, u"Time"_s, {150, 100, 100, 30}), u"label"_s, u"start_words"_s),
                               u"children"_s, QJsonArray{u"hour"_s})},
        {u"hour"_s, at(field, {150, 100, 80, 30})},
        {u"start_words"_s, with(part(label, u"Start time:"_s, {}), u"text"_s, u"Start time:"_s)},
        {u"birthday"_s, with(part(filler, u"Birthday"_s, {20, 140, 480, 30}), u"children"_s, QJsonArray{u"born"_s})},
        {u"born"_s, part(text, u"Date"_s, {20, 140, 100, 30})},
    });
    const std::pair<QPoint, std::optional<QString>> fields[]{
        {{200, 30}, u"Full Name…"_s},    {{150, 70}, u"Home Phone"_s},       {{350, 70}, u"Work Phone"_s},
        {{470, 70}, std::nullopt},       {{50, 110}, u"Start time: Date"_s}, {{160, 110}, u"Start time:"_s},
        {{50, 150}, u"Birthday Date"_s},
    };
    for (const auto& [place, name] : fields) EXPECT_EQ(nameAt(place, editor), name) << place.x() << ' ' << place.y();
}
