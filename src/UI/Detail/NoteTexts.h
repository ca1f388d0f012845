#pragma once

#include "Bundle/Editing/VantleBundleSupplement.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Time/Clock.h"

#include <set>

/// Has the sound files that the user adds to a task turned into text, one after the other. Each is tried once, but on
/// a full disk again with the next change of the task. For the interface thread.
class NoteTexts {
  public:
    /// Gives nothing, or throws, when the sound has to do without a text.
    using Transcribe = std::function<Async<std::optional<SpokenText>>(QString path)>;
    using Arrival = std::function<void(const QString& supplementID, const SpokenText& text)>;

    NoteTexts(Clock& clock, Transcribe transcribe, Arrival arrival);

    /// These are the added files now. Work for one that was taken out ends.
    void follow(const std::vector<VantleBundleSupplement>& files);
    /// Waits for what is on its way, but not for the text of long sound, and never for long.
    Async<> soon();
    /// None arrives any more, until `follow` is called again. Whoever waits goes on.
    void endWork();
    bool isBusy() const { return work_.isBusy(); }

    static constexpr std::chrono::minutes longestAwaited{3};
    static constexpr std::chrono::seconds patience{45};

  private:
    Async<> work();

    Clock& clock_;
    const Transcribe transcribe_;
    const Arrival arrival_;
    std::vector<VantleBundleSupplement> waiting_;  ///< with the one in hand
    QString inHand_;
    std::set<QString> tried_;
    AsyncScope work_;
};
