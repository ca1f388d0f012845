#pragma once

#include <QObject>

/// Where the character can be. It is only ever in one of these places.
enum class OrvelPresenceSurface {
    welcomeTour,
    desktopCompanion,
    recordingPreparation,  ///< nowhere: the desktop is being looked at
    edgeRecordingBadge,    ///< on the desktop, at its edge
    workbenchSidebar,
    introduction,
};

/// Decides which place has the character now. Each surface says what it does and asks here whether the character is
/// its own. There is one for the whole application, on the interface thread.
class OrvelPresenceCoordinator final : public QObject {
    Q_OBJECT

  public:
    /// What speaks for the one or the other place.
    struct State {
        bool isRecording = false;
        bool isWelcomeTourRequested = false;
        bool isPreparing = false;
        bool isPackaging = false;  ///< in the foreground
        bool isAwaitingTaskName = false;
        bool isWorkbenchPresented = false;
        bool isIntroductionPresented = false;
    };

    OrvelPresenceSurface surface() const { return surface_; }

    void update(const State& state);

  Q_SIGNALS:
    void surfaceChanged();

  private:
    static OrvelPresenceSurface chosenSurface(const State& state);

    OrvelPresenceSurface surface_ = OrvelPresenceSurface::desktopCompanion;
};
