#pragma once

#include "App/Activity.h"
#include "Capture/Transcription/SessionTranscription.h"

/// Turns sound that the user adds to a task into text, on this computer. Recordings go first: while one is made or
/// becomes a task, the note waits, and goes on afterwards if it had begun. For the interface thread.
class NoteTranscription {
  public:
    NoteTranscription(Activity& activity, SessionTranscription& transcription)
        : activity_(activity), transcription_(transcription) {}

    /// What was said; nothing when it can't be had in full. Throws what the speech engine throws, and a CancelledError
    /// when the application quits. The work done so far is kept beside the file.
    Async<std::optional<SpokenText>> transcribe(QString path);

  private:
    bool isItsTurn() const;

    Activity& activity_;
    SessionTranscription& transcription_;
};
