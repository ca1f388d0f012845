#include "UI/Detail/NoteTexts.h"

#include "Core/Async/AsyncDeadline.h"
#include "Core/Files/FileError.h"
#include "Platform/Media/AudioDuration.h"
#include "Platform/Media/SealAudioFile.h"

#include <algorithm>

NoteTexts::NoteTexts(Clock& clock, Transcribe transcribe, Arrival arrival)
    : clock_(clock), transcribe_(std::move(transcribe)), arrival_(std::move(arrival)) {}

void NoteTexts::follow(const std::vector<VantleBundleSupplement>& files) {
    if (!inHand_.isEmpty() && !std::ranges::count(files, inHand_, &VantleBundleSupplement::id)) endWork();
    waiting_ = files;
    std::erase_if(waiting_, [this](const VantleBundleSupplement& file) {
        return file.kind != VantleBundleSupplementKind::audio || file.transcript || tried_.contains(file.id);
    });
    if (!waiting_.empty() && !work_.isBusy()) work_.start(work());
}

Async<> NoteTexts::work() {
    while (!waiting_.empty()) {
        const QString id = waiting_.front().id;
        inHand_ = id;
        const QString path = waiting_.front().sourcePath;
        bool hasRoom = true;
        if (waiting_.front().isUnfinished) {
            const auto seal = [path](const std::stop_token& stop) { return sealAudioFileIfPossible(path, stop); };
            auto sealed = co_await inBackground(seal).result();
            hasRoom = sealed.error() || sealed.take();
        }
        std::optional<SpokenText> text;
        if (hasRoom) {
            auto heard = co_await transcribe_(path).result();
            hasRoom = !heard.error() || !lacksRoom(heard.error());
            if (!heard.error()) text = heard.take();
        }
        inHand_.clear();
        if (hasRoom) tried_.insert(id);
        std::erase_if(waiting_, [&](const VantleBundleSupplement& file) { return file.id == id; });
        if (text) arrival_(id, *text);
    }
}

Async<> NoteTexts::soon() {
    if (!work_.isBusy()) co_return;
    const auto isShort = [files = waiting_](const std::stop_token&) {
        std::chrono::microseconds length{};
        for (const VantleBundleSupplement& file : files) {
            ignoringErrors([&] { length += audioDuration(file.sourcePath).value_or(longestAwaited); });
        }
        return length <= longestAwaited;
    };
    if (!co_await inBackground(isShort)) co_return;
    co_await AsyncDeadline::run(clock_, std::chrono::milliseconds(patience).count(), work_.finished());
}

void NoteTexts::endWork() {
    work_.endAll();
    inHand_.clear();
}
