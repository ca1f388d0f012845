#pragma once

#include "Core/Text/AppPersona.h"

#include <QUuid>

#include <functional>
#include <optional>

enum class OrvelCompanionPhase { needsSetup, ready, preparing, recording, organizing, completed, attention, failed };
template <>
struct RawValues<OrvelCompanionPhase> {
    static constexpr std::array texts{"needsSetup", "ready",     "preparing", "recording",
                                      "organizing", "completed", "attention", "failed"};
};

/// All that the character on the desktop shows and says at one moment.
struct OrvelCompanionContent {
    OrvelCompanionPhase phase = OrvelCompanionPhase::preparing;
    QString title;
    QString message;
    std::optional<double> progress;  ///< from 0 to 1
    std::optional<QString> badgeText;
    QString arrangeWorkTitle;
    QString arrangeWorkSystemImage;
    std::optional<QString> edgeStatusText;  ///< how long the recording has lasted
    QString edgeActionTitle;
    QString edgeActionSystemImage;
    bool isArrangeWorkEnabled = false;
    bool isEdgeActionEnabled = false;  ///< the recording can be finished
    bool isFolderEnabled = false;
    bool isBadgeEnabled = false;
    QUuid bubbleID;  ///< of what the bubble tells; null when it is nothing that can be dismissed
    bool isBubbleDismissed = false;
    bool allowsDesktopBubble = true;

    bool operator==(const OrvelCompanionContent&) const = default;

    /// In the words and with the name of this character.
    OrvelCompanionContent applying(AppPersona persona) const;

    /// Something has ended that the user should know of, and the bubble can tell.
    bool hasBubble() const;
    bool showsBubble() const { return hasBubble() && !isBubbleDismissed; }
    /// The badge at the screen's edge stands for a recording.
    bool isRecording() const;
    bool canFinishRecording() const { return isRecording() && isEdgeActionEnabled; }
};

enum class OrvelScreenEdge { left, right };
template <>
struct RawValues<OrvelScreenEdge> {
    static constexpr std::array texts{"left", "right"};
};

/// The edge where a small badge stands for the character; none while the character itself stands on the desktop.
using OrvelCompanionMode = std::optional<OrvelScreenEdge>;

/// What the user wants, for whoever owns the character.
struct OrvelCompanionActions {
    std::function<void()> onOpenFolder;
    std::function<void()> onOpenBadge;
    std::function<void()> onOpenStatus;
    std::function<void(const QUuid&)> onDismissBubble;
    std::function<void()> onFinishWork;
};
