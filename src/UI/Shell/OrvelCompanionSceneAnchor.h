#pragma once

#include <QObject>
#include <QUuid>

class AppModel;
class Windows;

/// Shows the windows, or takes them away, when something happens in the application that the user should see. For the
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

  private:
    struct State {
        bool isRecording = false;
        bool isAwaitingTaskName = false;
        QUuid notice;
        bool isFirstMeeting = false;
        bool isSetupRequired = false;  ///< the user wants to record, and something is missing
        bool isAskingToShare = false;  ///< whether recorded texts may be sent to a language model
    };

    State read() const;
    void react(const State& last, const State& now);
    void askForPass();
    void pass();

    AppModel& model_;
    Windows& windows_;
    State state_;
    bool isPassAwaited_ = false;
};
