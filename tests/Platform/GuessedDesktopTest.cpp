#include "Platform/Linux/GuessedDesktop.h"

#include <QPainter>

#include <gtest/gtest.h>

TEST(GuessedDesktop, RunsFromTheColoursOnOneSideToThoseOnTheOther) {
    QImage screen(800, 600, QImage::Format_RGB32);
    screen.fill(qRgb(0, 0, 100));
    const QRect area(100, 100, 600, 400), window(0, 0, 800, 100);
    QPainter painter(&screen);
    painter.fillRect(400, 0, 400, 600, QColor(0, 200, 0));
    painter.fillRect(window, Qt::red);
    painter.fillRect(area, Qt::white);
    painter.fillRect(area, guessedDesktop(area, window, screen));

    const QRgb left = screen.pixel(102, 300), right = screen.pixel(697, 300);
    EXPECT_GT(qBlue(left), 80);
    EXPECT_LT(qGreen(left), 40);
    EXPECT_GT(qGreen(right), 160);
    for (int x = area.left(); x <= area.right(); ++x) ASSERT_LT(qRed(screen.pixel(x, 102)), 2) << "of a window";
    EXPECT_EQ(guessedDesktop(area, screen.rect(), screen).textureImage().pixel(300, 200), qRgb(0, 0, 0));
}
