#pragma once

#include "UI/Companion/DesktopMotion/OrvelDesktopMotionWindowController.h"
#include "UI/Companion/OrvelArtworkMotion.h"
#include "UI/Companion/OrvelCompanionContent.h"
#include "UI/Companion/OrvelCompanionPanel.h"
#include "UI/Companion/OrvelRecordingStopPanel.h"

/// What the character on the desktop shows and does: it stands there and waits, has something to tell in a bubble over
/// its head, or is a small badge at a screen's edge, from which a recording can be finished. Where that is, the panel
/// knows.
///
/// While the user holds it, it stays what it is; what was asked for meanwhile is shown when it is let go. One for each
/// character. The views in this folder draw what it says and call it back. For the interface thread.
class OrvelCompanionWindowController final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one for each character.")
    Q_PROPERTY(OrvelCompanionContent content READ content NOTIFY changed)
    /// There is nothing to tell, and clips show how it waits. Without them, still pictures do.
    Q_PROPERTY(bool isPlayed READ isPlayed NOTIFY changed)
    Q_PROPERTY(bool showsEdgeControls READ showsEdgeControls NOTIFY changed)
    Q_PROPERTY(OrvelArtworkMotion* motion READ motion CONSTANT)
    Q_PROPERTY(QString badgePicture READ badgePicture CONSTANT)
    /// What a screen reader says for the badge.
    Q_PROPERTY(QString badgeText READ badgeText NOTIFY changed)

  public:
    using Clips = OrvelDesktopMotionWindowController::Artwork;

    /// The placement lives longer.
    OrvelCompanionWindowController(QQmlEngine& engine, Clock& clock, FigurePlacement& placement, AppPersona persona,
                                   std::optional<Clips> clips);
    ~OrvelCompanionWindowController() override;

    void present(const OrvelCompanionContent& content, bool shouldUseEdgePeek);
    void hide();

    const OrvelCompanionContent& content() const { return content_; }
    bool isPlayed() const { return isPlayed_; }
    bool showsEdgeControls() const { return stopCard_.isShown(); }
    OrvelArtworkMotion* motion() { return &motion_; }
    QString badgePicture() const { return manifest_.recordingBadgeBaseAssetName(); }
    QString badgeText() const;

    /// Does what the bubble offers.
    Q_INVOKABLE void openBubble();
    Q_INVOKABLE void dismissBubble();
    /// Shows the card that finishes the recording, or takes it away.
    Q_INVOKABLE void tapEdge();
    /// Something else will be drawn. The outline follows with the next picture.
    Q_INVOKABLE void noteDrawing();

  Q_SIGNALS:
    /// What the character holds was clicked.
    void badgePressed();
    void notebookPressed();
    /// The user wants to know more about a failure, or is awaited in the main window.
    void statusPressed();
    void bubbleDismissed(const QUuid& id);
    void finishPressed();

    void changed();

  private:
    struct Wish {
        OrvelCompanionContent content;
        bool isAtEdge = false;
    };

    template <typename Item>
    Item& item(const char* name) const;
    void createPanel(QQmlEngine& engine, FigurePlacement& placement);
    void follow();
    void show(const OrvelCompanionContent& content, bool isAtEdge);
    void followConditions();
    void updateOutline();
    void look();

    const OrvelMotionManifest manifest_;
    std::optional<Wish> wish_;  ///< none: to be away
    OrvelCompanionContent content_;
    bool isPlayed_ = false;
    bool isOutlineDue_ = false;
    OrvelArtworkMotion motion_;
    std::unique_ptr<OrvelCompanionPanel> panel_;
    std::unique_ptr<OrvelDesktopMotionWindowController> clips_;
    OrvelRecordingStopPanel stopCard_;
    QTimer looks_;
};
