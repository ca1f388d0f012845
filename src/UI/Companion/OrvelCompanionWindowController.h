#pragma once

#include "Platform/DesktopAppearance.h"
#include "Platform/Settings.h"
#include "UI/Companion/CompanionPlacement.h"
#include "UI/Companion/OrvelArtworkMotion.h"
#include "UI/Companion/OrvelCompanionContent.h"
#include "UI/Companion/OrvelRecordingStopPanel.h"
#include "UI/Panel.h"

#include <QTimer>
#include <QVariantAnimation>

/// The character on the desktop while it has something to tell: it stands there with a bubble over its head, or is a
/// small badge at a screen's edge, from which a recording can be finished. It can be dragged about.
///
/// One for each character. The views in this folder draw what it says and call it back. For the interface thread.
class OrvelCompanionWindowController final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("There is one for each character.")
    Q_PROPERTY(OrvelCompanionContent content READ content NOTIFY changed)
    /// "left" or "right" while it is the badge, else empty.
    Q_PROPERTY(QString edge READ edge NOTIFY changed)
    Q_PROPERTY(bool showsEdgeControls READ showsEdgeControls NOTIFY changed)
    Q_PROPERTY(OrvelArtworkMotion* motion READ motion CONSTANT)
    Q_PROPERTY(QString badgePicture READ badgePicture CONSTANT)
    /// What a screen reader says for the badge.
    Q_PROPERTY(QString badgeText READ badgeText NOTIFY changed)
    Q_PROPERTY(QRect room READ room NOTIFY frameChanged)

  public:
    OrvelCompanionWindowController(QQmlEngine& engine, Clock& clock, Settings& settings, AppPersona persona);
    ~OrvelCompanionWindowController() override;

    void present(const OrvelCompanionContent& content, bool shouldUseEdgePeek);
    void hide();

    const OrvelCompanionContent& content() const { return content_; }
    QString edge() const { return mode_ ? rawValue(*mode_) : QString(); }
    bool showsEdgeControls() const { return stopCard_.isShown(); }
    OrvelArtworkMotion* motion() { return &motion_; }
    QString badgePicture() const { return manifest_.recordingBadgeBaseAssetName(); }
    QString badgeText() const;
    /// Around the character or the badge, for what belongs to it: the part of the screen that can be used, in the
    /// panel's coordinates.
    QRect room() const;

    Q_INVOKABLE void openBubble();
    Q_INVOKABLE void dismissBubble();
    /// Shows the card that finishes the recording, or takes it away.
    Q_INVOKABLE void tapEdge();

    Q_INVOKABLE void beginDrag();
    Q_INVOKABLE void drag();
    /// False when the pointer has hardly moved: it was a click.
    Q_INVOKABLE bool endDrag();

    /// Something else is drawn.
    Q_INVOKABLE void updateOutline();

  Q_SIGNALS:
    /// What the character holds was clicked.
    void badgePressed();
    void notebookPressed();
    /// The user wants to know more about a failure.
    void statusPressed();
    void bubbleDismissed(const QUuid& id);
    void finishPressed();

    void changed();
    void frameChanged();

  private:
    struct Drag {
        QPoint pointer;
        QPoint origin;
        bool hasMoved = false;
    };

    void setMode(OrvelCompanionMode mode, bool isAnimated);
    void showContent(const OrvelCompanionContent& content);
    void followConditions();
    void followScreens();
    void look();

    QRect area() const { return CompanionPlacement::bestArea(areas_, frame_).value_or(QRect()); }
    OrvelScreenEdge nearerEdge() const;
    QRect placed() const;
    QRect atEdge(OrvelScreenEdge edge, const QRect& area, int top) const;
    /// Of the character or the badge in the panel.
    int top() const;
    void moveTo(const QRect& frame, bool isAnimated);
    void setFrame(const QRect& frame);

    Settings& settings_;
    const OrvelMotionManifest manifest_;
    OrvelCompanionContent content_;
    OrvelCompanionMode mode_;
    OrvelArtworkMotion motion_;
    DesktopAppearance appearance_;
    std::unique_ptr<Panel> panel_;
    OrvelRecordingStopPanel stopCard_;

    CompanionPlacement::Areas areas_;  ///< when last looked at
    QRect frame_;                      ///< of the character or the badge, without the room around it
    std::optional<Drag> drag_;
    QVariantAnimation slide_;
    QTimer looks_;
};
