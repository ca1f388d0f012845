#include "Capture/Accessibility/SurroundedCells.h"
#include "Support/RunAsync.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// A table with cells 60 wide and 20 high, below a heading and beside the numbers of its rows.
Async<std::optional<SurroundedCells::Cell>> cellAt(QPointF place) {
    const auto column = static_cast<int>(std::floor((place.x() - 30) / 60));
    const auto row = static_cast<int>(std::floor((place.y() - 100) / 20));
    if (column < 0 || row < 0) co_return std::nullopt;
    co_return SurroundedCells::Cell{QChar(u'A' + column) + QString::number(row + 1),
                                    QRectF(30 + column * 60, 100 + row * 20, 60, 20)};
}

std::optional<QString> range(const QRectF& area) {
    const auto middle = runAsync(cellAt(area.center()));
    return runAsync(SurroundedCells::range(area, middle.value(), cellAt));
}

}  // namespace

TEST(SurroundedCells, NamesThoseInsideTheLine) {
    EXPECT_EQ(range(QRectF(QPointF(20, 136), QPointF(320, 244))), u"A3:E7") << "around whole rows";
    EXPECT_EQ(range(QRectF(QPointF(25, 132), QPointF(318, 248))), u"A3:E7") << "the line runs through the rows beside";
    EXPECT_EQ(range(QRectF(QPointF(10, 88), QPointF(100, 118))), u"A1") << "and through the heading";
    EXPECT_EQ(range(QRectF(QPointF(85, 142), QPointF(155, 158))), u"B3");
}

TEST(SurroundedCells, NamesNothingThatItDoesNotKnow) {
    const auto unnamed = [](QPointF) -> Async<std::optional<SurroundedCells::Cell>> {
        co_return SurroundedCells::Cell{u"Price"_s, QRectF(0, 0, 50, 20)};
    };
    const QRectF area(0, 0, 50, 20);
    EXPECT_EQ(runAsync(SurroundedCells::range(area, {u"Price"_s, area}, unnamed)), std::nullopt);
    const auto silent = [](QPointF) -> Async<std::optional<SurroundedCells::Cell>> { co_return std::nullopt; };
    EXPECT_EQ(runAsync(SurroundedCells::range(QRectF(0, 0, 900, 900), {u"C4"_s, {445, 440, 10, 20}}, silent)),
              std::nullopt);
}
