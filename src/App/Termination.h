#pragma once

#include "App/EditsFirst.h"
#include "App/Packaging/CaptureProcessing.h"
#include "App/Recording/NamingFlow.h"
#include "App/Recording/RecordingFlow.h"
#include "Update/UpdateService.h"

/// Quits the application, also to begin anew with another version. Before that it brings all work to rest, so that no
/// recording, bundle or task is lost. For the interface thread.
class Termination : public QObject {
    Q_OBJECT

  public:
    Termination(Activity& activity, Notices& notices, EditsFirst& edits, UpdateService& updateService,
                RecordingFlow& recording, NamingFlow& naming, CaptureProcessing& processing,
                SemanticOrganizer& organizer);

    /// Quits once nothing can be lost any more, or tells the user why not.
    void quit();
    /// The same when the desktop ends: nobody is asked about changes on a page, which are on the disk.
    void quitWithDesktop();

    /// Ends a recording and stores it with the name so far, for the case that the desktop ends the process next. If it
    /// does not, the application goes on.
    Async<> keepRecording();

  Q_SIGNALS:
    void readyToQuit();
    /// Instead of that, when another version is to begin at once.
    void readyToRestart();
    /// The application must go on. The user knows why, and may decide to quit all the same.
    void cancelled();

  private:
    Async<> prepareToQuit();
    /// Stops what can be stopped and waits for the rest, as long as it takes. False when the application must go on.
    Async<bool> prepareForTermination();
    /// With the version that was installed, unless the user has something under way.
    void restart();

    Activity& activity_;
    Notices& notices_;
    EditsFirst& edits_;
    UpdateService& updateService_;
    RecordingFlow& recording_;
    NamingFlow& naming_;
    CaptureProcessing& processing_;
    SemanticOrganizer& organizer_;
    bool isLossAccepted_ = false;
    bool restartsAfterQuitting_ = false;
    bool quitsAfterUpdate_ = false;  ///< the user wanted to quit while one was being installed
    AsyncScope work_;
};
