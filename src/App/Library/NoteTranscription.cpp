#include "App/Library/NoteTranscription.h"

#include "App/Setup/PreferredSpeechLocale.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Async/NextSignal.h"
#include "Core/ErrorReport.h"

Async<std::optional<SpokenText>> NoteTranscription::transcribe(QString path) {
    while (true) {
        while (!isItsTurn() && !activity_.isTerminating()) co_await nextSignal(activity_, &Activity::changed);
        if (activity_.isTerminating()) throw CancelledError();

        AsyncScope work;
        const QObject listener;
        QObject::connect(&activity_, &Activity::changed, &listener, [&] {
            if (!isItsTurn()) work.endAll();
        });
        auto heard = co_await work.run(transcription_.transcribeNote(path, preferredSpeechLocale())).result();
        const bool isInterrupted = heard.error() && isCancellation(heard.error()) && !isItsTurn();
        if (!isInterrupted) co_return heard.take();
    }
}

bool NoteTranscription::isItsTurn() const {
    return activity_.state().recording == RecordingPhase::idle && !activity_.isPackaging() &&
           !activity_.isTerminating();
}
