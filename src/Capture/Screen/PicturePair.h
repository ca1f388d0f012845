#pragma once

#include "Capture/Screen/ScreenCamera.h"

#include <vector>

/// Two pictures of one size, compared pixel by pixel. They count as equal where only the pointer differs.
class PicturePair {
  public:
    /// Between the greys of two pixels.
    static constexpr int visibleStep = 16;
    /// In pixels of a picture.
    static constexpr int caretWidth = 3;

    PicturePair(const BufferedFrame& a, const BufferedFrame& b);

    /// Where an area of the desktop lies in the picture, which may be smaller than the display.
    static QRect inPicture(const QRect& area, const BufferedFrame& frame);
    static QRect pointerIn(const BufferedFrame& frame);

    QRect rect() const { return before_.rect(); }
    const QRgb* lineBefore(int y) const { return line(before_, y); }
    const QRgb* lineAfter(int y) const { return line(after_, y); }

    /// Makes both equal there.
    void hide(const QRect& area);
    void swap() { std::swap(before_, after_); }

    QRect changedArea() const { return changedArea(0, before_.height() - 1); }
    /// The areas that have changed, each some letters away from the others, and so many rows. None is smaller than a
    /// letter, as the signs on a ruler are.
    std::vector<QRect> changedParts(const QRect& changed, int rows) const;

    /// How much there is to see.
    int edgesBefore(const QRect& area) const { return edgesIn(before_, area); }
    int edgesAfter(const QRect& area) const { return edgesIn(after_, area); }
    /// How much of what was there still is, in its place or moved up or down.
    int edgesKept(const QRect& area) const;
    /// Whether all that was there still is; a caret may have gone on.
    bool isAllKept(const QRect& changed) const;
    /// Whether the pointer has only come to buttons, which get another colour then. Elsewhere a caret may blink.
    bool isOnlyRecoloured(const QRect& changed) const;

  private:
    static const QRgb* line(const QImage& image, int y);
    static int edgesIn(const QImage& image, const QRect& area);
    QRect changedArea(int firstRow, int lastRow) const;
    std::vector<QRect> recolouredLines(const QRect& changed) const;
    QRect touchedArea(const QRect& changed) const;
    bool isRecoloured(const QRect& area) const;

    QImage before_, after_;
};
