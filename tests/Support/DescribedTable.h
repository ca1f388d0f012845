#pragma once

#include "Core/Files/OutputFile.h"
#include "Platform/RunningApplications.h"
#include "Support/DescribedWindow.h"
#include "Support/EventLoop.h"

#include <QDir>

/// A program that describes the table "Members" as office programs under KDE do, and is in front with an empty window.
/// It does not tell where the keyboard goes. C5 and D5 lie side by side at (65, 100) and (125, 100).
class DescribedTable {
  public:
    enum class Keyboard { inD5, inListOfC5 };

    explicit DescribedTable(const RunningApplications& applications, Keyboard keyboard = Keyboard::inD5)
        : program_((install(), elements(keyboard))) {
        waitUntil([&] {
            window_ = applications.frontmostWindow().value_or(DesktopWindow());
            return window_.title.asWritten() == name;
        });
    }

    const DesktopWindow& window() const { return window_; }
    RunningApplication application() const {
        return {.processIdentifier = window_.processIdentifier, .bundleIdentifier = name};
    }

  private:
    static inline const QString name = QStringLiteral("sheets");

    static void install() {
        const QString programs = qEnvironmentVariable("XDG_DATA_HOME") + QStringLiteral("/applications");
        EXPECT_TRUE(QDir().mkpath(programs));
        Files::write(programs + QStringLiteral("/sheets.desktop"),
                     "[Desktop Entry]\nType=Application\nName=Sheets\nExec=sh\nCategories=Office;Spreadsheet;\n");
    }

    static QJsonObject part(int role, const QString& name, const QJsonArray& frame, const QJsonArray& children = {}) {
        using namespace Qt::StringLiterals;
        return {{u"role"_s, role}, {u"name"_s, name}, {u"frame"_s, frame}, {u"children"_s, children}};
    }

    static QJsonObject elements(Keyboard keyboard) {
        using namespace Qt::StringLiterals;
        constexpr int frame = 23, list = 31, sheet = 55, cell = 56, spreadsheet = 92;
        const bool isListOpen = keyboard == Keyboard::inListOfC5;
        QJsonObject cells = part(sheet, u"Sheet Members"_s, {0, 20, 500, 100}, {u"C5"_s, u"D5"_s});
        cells[u"inside"_s] = QJsonArray{u"C5"_s, u"D5"_s};
        cells[u"focused"_s] = true;
        cells[u"cells"_s] = QJsonObject{{u"4,2"_s, u"C5"_s}, {u"4,3"_s, u"D5"_s}};
        QJsonObject c5 = part(cell, u"C5"_s, {25, 0, 60, 20}), d5 = part(cell, u"D5"_s, {85, 0, 60, 20});
        c5[u"text"_s] = d5[u"text"_s] = u""_s;
        c5[u"role name"_s] = d5[u"role name"_s] = u"table cell"_s;
        d5[u"focused"_s] = !isListOpen;
        return {
            {u"root"_s,
             QJsonObject{{u"toolkit"_s, u"Qt"_s},
                         {u"name"_s, u"soffice.bin"_s},
                         {u"children"_s, isListOpen ? QJsonArray{u"window"_s, u"values"_s} : QJsonArray{u"window"_s}},
                         {u"shown"_s, name},
                         {u"opened"_s, isListOpen}}},
            {u"window"_s, part(frame, u"Members"_s, {10, 40, 500, 400}, {u"contents"_s})},
            {u"contents"_s, part(frame, u"Members"_s, {10, 40, 500, 370}, {u"client"_s})},
            {u"client"_s, part(spreadsheet, {}, {0, 0, 500, 370}, {u"sheet"_s})},
            {u"sheet"_s, cells},
            {u"C5"_s, c5},
            {u"D5"_s, d5},
            {u"values"_s, part(list, {}, {25, 70, 90, 71})},
        };
    }

    const DescribedWindow program_;
    DesktopWindow window_;
};
