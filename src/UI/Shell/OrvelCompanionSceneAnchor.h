#pragma once

#include "UI/Companion/OrvelCompanionPresentation.h"

#include <QObject>
#include <QUuid>

#include <set>

class AppModel;
class Windows;

/// Decides which windows open by themselves: it shows them, or takes them away, when something happens in the
/// application that the user should see. The character on the desktop is one of them, and gave it the name. For the
/// interface thread.
///
/// No window reacts while the state changes: a change only asks for a pass. That runs when everything that belongs to
/// the change is done, compares the state with that of the last pass, and reacts in the order of `react`.
///
/// One more reaction is a member of State, its value in `read` and its line in `react`. A flow that is new to this
/// class also needs its signal in the constructor.
class OrvelCompanionSceneAnchor final : public QObject {
    Q_OBJECT

  public:
    OrvelCompanionSceneAnchor(AppModel& model, Windows& windows);

    /// For changes that no flow tells: a window was closed, for example.
    void askForPass();

  private:
    struct State {
        bool hasOpenWindow = false;  ///< of those that the user opens and closes
        bool isPreparing = false;
        bool isCountingDown = false;
        bool isRecording = false;
        bool isAwaitingTaskName = false;
        QUuid notice;
        bool isFirstMeeting = false;
        bool isSetupRequired = false;      ///< the user wants to record, and something is missing
        bool isAskingAboutUpdate = false;  ///< which might come before the recording
        bool isAskingToShare = false;      ///< whether recorded texts may be sent to a language model
    };

    State read() const;
    void react(const State& last, const State& now);
    void showCharacter();
    OrvelCompanionPresentation presentation() const;
    void pass();

    AppModel& model_;
    Windows& windows_;
    State state_;
    bool isPassAwaited_ = false;
    QUuid completion_;  ///< the task that was made while the user was elsewhere
    std::set<QUuid> dismissedDesktopBubbleIDs_;
};
