#pragma once

#include <QRectF>

#include <algorithm>
#include <array>
#include <cmath>

/// Brings a rectangle to another place and size, quickly first, and without swinging past it.
class FrameSpring {
  public:
    QRectF target;

    void rest() { velocity_ = {}; }

    /// The rectangle after so many seconds; the target itself once it is as good as there.
    QRectF advanced(const QRectF& from, double seconds) {
        constexpr double frequency = 24, nearly = 0.2, slow = 1;
        const double decay = std::exp(-frequency * seconds);
        std::array<double, 4> value{from.x(), from.y(), from.width(), from.height()};
        const std::array<double, 4> end{target.x(), target.y(), target.width(), target.height()};
        bool isThere = true;
        for (std::size_t i = 0; i < value.size(); ++i) {
            const double away = value[i] - end[i];
            const double pull = velocity_[i] + frequency * away;
            value[i] = end[i] + (away + pull * seconds) * decay;
            velocity_[i] = (velocity_[i] - frequency * pull * seconds) * decay;
            isThere = isThere && std::abs(value[i] - end[i]) < nearly && std::abs(velocity_[i]) < slow;
        }
        return isThere ? target : QRectF(value[0], value[1], value[2], value[3]);
    }

  private:
    std::array<double, 4> velocity_{};
};
