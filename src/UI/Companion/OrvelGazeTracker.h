#pragma once

#include <QPointF>

/// Where the character looks: one of five columns and five rows, from the top left corner; the middle is straight
/// ahead.
struct OrvelGazeCell {
    int column = 2;
    int row = 2;

    bool operator==(const OrvelGazeCell&) const = default;
};

/// Follows the pointer with the character's eyes, a little late and without trembling between two cells.
class OrvelGazeTracker {
  public:
    /// Both points are in coordinates that grow downwards, the time is in seconds since the last call.
    OrvelGazeCell update(QPointF pointer, QPointF headAnchor, double deltaTime, bool reduceMotion);
    OrvelGazeCell cell() const { return cell_; }

  private:
    QPointF position_;  ///< from -1 to 1, y upwards
    QPointF velocity_;
    OrvelGazeCell cell_;
};
