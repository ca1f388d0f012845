#pragma once

#include "Core/Text/AppPersona.h"

#include <QObject>
#include <QUuid>

#include <optional>

enum class OrvelCompanionPhase { needsSetup, ready, preparing, recording, organizing, completed, attention, failed };
template <>
struct RawValues<OrvelCompanionPhase> {
    static constexpr std::array texts{"needsSetup", "ready",     "preparing", "recording",
                                      "organizing", "completed", "attention", "failed"};
};

/// All that the character on the desktop shows and says at one moment.
struct OrvelCompanionContent {
    Q_GADGET
    Q_PROPERTY(QString phase READ phaseName)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(bool hasProgress READ hasProgress)
    Q_PROPERTY(double progress READ shownProgress)
    Q_PROPERTY(QString badgeText READ badgeLabel)
    Q_PROPERTY(QString arrangeWorkTitle MEMBER arrangeWorkTitle)
    Q_PROPERTY(QString arrangeWorkSystemImage MEMBER arrangeWorkSystemImage)
    Q_PROPERTY(QString edgeStatusText READ edgeStatus)
    Q_PROPERTY(QString edgeActionTitle MEMBER edgeActionTitle)
    Q_PROPERTY(QString edgeActionSystemImage MEMBER edgeActionSystemImage)
    Q_PROPERTY(bool isArrangeWorkEnabled MEMBER isArrangeWorkEnabled)
    Q_PROPERTY(bool isFolderEnabled MEMBER isFolderEnabled)
    Q_PROPERTY(bool isBadgeEnabled MEMBER isBadgeEnabled)
    Q_PROPERTY(QUuid bubbleID MEMBER bubbleID)
    Q_PROPERTY(bool showsBubble READ showsBubble)
    Q_PROPERTY(bool isRecording READ isRecording)
    Q_PROPERTY(bool asksForName READ asksForName)
    Q_PROPERTY(bool canFinishRecording READ canFinishRecording)

  public:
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
    /// A recording can't go on without the user, who finds the question in the main window.
    bool asksForName() const { return phase == OrvelCompanionPhase::organizing && isEdgeActionEnabled; }
    bool canFinishRecording() const { return isRecording() && isEdgeActionEnabled; }

  private:
    bool hasProgress() const { return progress.has_value(); }
    double shownProgress() const { return progress.value_or(0); }
    QString badgeLabel() const { return badgeText.value_or(QString()); }
    QString phaseName() const { return rawValue(phase); }
    QString edgeStatus() const { return edgeStatusText.value_or(QStringLiteral("00:00")); }
};
