#include "Capture/Screen/PicturePair.h"

#include <QPainter>

#include <algorithm>
#include <array>
#include <cstring>
#include <map>
#include <unordered_set>

namespace {

/// Letters and frames have edges, empty places have none.
bool isEdge(const QRgb* pixels, int x) {
    return std::abs(qGray(pixels[x]) - qGray(pixels[x + 1])) > PicturePair::visibleStep;
}

/// Whether an edge belongs to the left or right side of a frame with these lines, or to its round corners.
bool isSideOf(const QRect& lines, int x, int y) {
    constexpr int corner = 6;
    const bool isBeside = x <= lines.left() || x >= lines.right() - 1;
    return isBeside && lines.adjusted(-corner, -1, corner, 1).contains(x, y);
}

}  // namespace

PicturePair::PicturePair(const BufferedFrame& a, const BufferedFrame& b)
    : before_(a.image.convertToFormat(QImage::Format_RGB32)), after_(b.image.convertToFormat(QImage::Format_RGB32)) {
    if (a.pointer == b.pointer) return;  // it may stand in what is being typed
    for (const BufferedFrame* const frame : {&a, &b}) hide(pointerIn(*frame));
}

QRect PicturePair::inPicture(const QRect& area, const BufferedFrame& frame) {
    const double scale = frame.image.width() / std::max(frame.displayBounds.width(), 1.0);
    const QRectF place = QRectF(area).translated(-frame.displayBounds.topLeft());
    return QRectF(place.topLeft() * scale, place.size() * scale).toAlignedRect();
}

QRect PicturePair::pointerIn(const BufferedFrame& frame) {
    return inPicture(frame.pointer, frame).adjusted(-1, -1, 1, 1);
}

const QRgb* PicturePair::line(const QImage& image, int y) {
    return reinterpret_cast<const QRgb*>(image.constScanLine(y));
}

void PicturePair::hide(const QRect& area) {
    for (QImage* const image : {&before_, &after_}) QPainter(image).fillRect(area, Qt::black);
}

QRect PicturePair::changedArea(int firstRow, int lastRow) const {
    QRect area;
    const int width = before_.width();
    for (int y = firstRow; y <= lastRow; ++y) {
        const QRgb *const before = lineBefore(y), *const after = lineAfter(y);
        if (std::memcmp(before, after, sizeof(QRgb) * width) == 0) continue;
        const auto first = static_cast<int>(std::mismatch(before, before + width, after).first - before);
        int last = width - 1;
        while (before[last] == after[last]) --last;
        area |= QRect(QPoint(first, y), QPoint(last, y));
    }
    return area;
}

std::vector<QRect> PicturePair::changedParts(const QRect& changed, int rows) const {
    constexpr int distance = 16;
    const auto around = [&](const QRect& part) { return part.adjusted(-distance, -rows, distance, rows); };
    std::vector<QRect> parts;
    const auto add = [&](QRect part) {
        for (auto near = parts.begin(); near != parts.end();) {
            if (!around(*near).intersects(part)) {
                ++near;
                continue;
            }
            part |= *near;
            parts.erase(near);
            near = parts.begin();  // it may have reached others now
        }
        parts.push_back(part);
    };
    for (int y = changed.top(); y <= changed.bottom(); ++y) {
        const QRgb *const before = lineBefore(y), *const after = lineAfter(y);
        for (int x = changed.left(), last = -1, first = -1; x <= changed.right() + 1; ++x) {
            const bool isEnd = x > changed.right();
            if (first >= 0 && (isEnd || x - last > distance))
                add(QRect(QPoint(std::exchange(first, -1), y), QPoint(last, y)));
            if (isEnd || before[x] == after[x]) continue;
            if (first < 0) first = x;
            last = x;
        }
    }
    constexpr int smallestLetter = 6;
    std::erase_if(parts, [](const QRect& part) { return std::max(part.width(), part.height()) < smallestLetter; });
    return parts;
}

int PicturePair::edgesIn(const QImage& image, const QRect& area) {
    int edges = 0;
    for (int y = area.top(); y <= area.bottom(); ++y) {
        const QRgb* const pixels = line(image, y);
        for (int x = area.left(); x < area.right(); ++x) edges += isEdge(pixels, x);
    }
    return edges;
}

int PicturePair::edgesKept(const QRect& area) const {
    const auto hashOf = [&](const QRgb* pixels) {
        return qHashBits(pixels + area.left(), sizeof(QRgb) * area.width());
    };
    std::unordered_set<std::size_t> linesAfter;
    for (int y = area.top(); y <= area.bottom(); ++y) linesAfter.insert(hashOf(lineAfter(y)));
    int kept = 0;
    for (int y = area.top(); y <= area.bottom(); ++y) {
        const QRgb *const before = lineBefore(y), *const after = lineAfter(y);
        const bool isThere = linesAfter.contains(hashOf(before));
        for (int x = area.left(); x < area.right(); ++x) kept += isEdge(before, x) && (isThere || isEdge(after, x));
    }
    return kept;
}

/// Thin lines that only got another colour, from the first to the last with the same ends. Such are above and below a
/// field that the cursor enters or leaves.
std::vector<QRect> PicturePair::recolouredLines(const QRect& changed) const {
    constexpr int shortest = 24, thickest = 4;  // longer than any in a letter
    const auto isThin = [&](int x, int y) {
        return std::ranges::all_of(std::initializer_list{y - thickest, y + thickest}, [&](int other) {
            const bool isInside = other >= 0 && other < before_.height();
            return !isInside || lineBefore(other)[x] == lineAfter(other)[x];
        });
    };
    std::map<std::pair<int, int>, QRect> lines;
    for (int y = changed.top(); y <= changed.bottom(); ++y) {
        const QRgb *const before = lineBefore(y), *const after = lineAfter(y);
        for (int x = changed.left(), start = x; x <= changed.right(); start = x) {
            while (x <= changed.right() && before[x] == before[start] && after[x] == after[start]) ++x;
            if (x - start < shortest || before[start] == after[start] || !isThin(x - 1, y)) continue;
            lines[{start, x}] |= QRect(start, y, x - start, 1);
        }
    }
    std::vector<QRect> areas;
    for (const auto& [ends, area] : lines) areas.push_back(area);
    return areas;
}

/// What was there before and has changed, or has got something new right before it. A caret may stand right behind the
/// frame of its window.
QRect PicturePair::touchedArea(const QRect& changed) const {
    const std::vector<QRect> frames = recolouredLines(changed);
    QRect touched;
    for (int y = changed.top(); y <= changed.bottom(); ++y) {
        const QRgb *const before = lineBefore(y), *const after = lineAfter(y);
        for (int x = std::max(changed.left() - 2, 1); x < std::min(changed.right() + 2, before_.width() - 2); ++x) {
            const bool isTouched = !std::equal(before + x - 1, before + x + 2, after + x - 1) && isEdge(before, x);
            if (!isTouched || touched.contains(x, y)) continue;
            if (std::ranges::none_of(frames, [&](const QRect& lines) { return isSideOf(lines, x, y); })) {
                touched |= QRect(x, y, 1, 1);
            }
        }
    }
    return touched;
}

bool PicturePair::isAllKept(const QRect& changed) const {
    return touchedArea(changed).width() <= caretWidth || isOnlyRecoloured(changed);
}

/// Whether each grey has become one other, and all can still be told apart.
bool PicturePair::isRecoloured(const QRect& area) const {
    struct Range {
        int darkest = 255, brightest = 0;
    };
    std::array<Range, 256> results, origins;
    const auto add = [](int grey, Range& range) {
        range = {std::min(range.darkest, grey), std::max(range.brightest, grey)};
        return range.brightest - range.darkest <= visibleStep;
    };
    for (int y = area.top(); y <= area.bottom(); ++y) {
        for (int x = area.left(); x <= area.right(); ++x) {
            const int before = qGray(lineBefore(y)[x]), after = qGray(lineAfter(y)[x]);
            if (!add(after, results[before]) || !add(before, origins[after])) return false;
        }
    }
    return true;
}

bool PicturePair::isOnlyRecoloured(const QRect& changed) const {
    QRect part;  // rows without a gap
    for (int y = changed.top(); y <= changed.bottom() + 1; ++y) {
        const QRect row = y > changed.bottom() ? QRect() : changedArea(y, y);
        part |= row;
        if (!row.isEmpty()) continue;
        if (part.width() > caretWidth && !isRecoloured(part)) return false;
        part = {};
    }
    return true;
}
