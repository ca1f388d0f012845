#include "UI/Companion/DesktopMotion/OrvelDesktopMotionWindowController.h"

#include "Core/Async/NextSignal.h"
#include "UI/Companion/IdleActions.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"

#include <QQuickWindow>

#include <algorithm>
#include <cmath>

namespace {

QString actionOf(const OrvelFrameSequence& clip) { return clip.id.section(u'-', -1); }

}  // namespace

OrvelDesktopMotionWindowController::Artwork OrvelDesktopMotionWindowController::Artwork::read(const QString& root) {
    const auto pack = OrvelCharacterFramePack::read(root);
    Artwork artwork{root, pack.loadSequences(root), QImage(OrvelCharacterFramePack::containedURL(pack.badge, root))};
    if (artwork.badge.isNull()) {
        throw OrvelCharacterFramePack::PackError(OrvelCharacterFramePack::Fault::invalidManifest);
    }
    return artwork;
}

OrvelDesktopMotionWindowController::OrvelDesktopMotionWindowController(Clock& clock, OrvelFrameCanvasView& canvas,
                                                                       Artwork artwork)
    : clock_(clock), artwork_(std::move(artwork)), canvas_(canvas) {
    connect(&canvas, &OrvelFrameCanvasView::resourceFailed, this, [this](const QString& reason) {
        acting_.endAll();
        Q_EMIT resourceFailed(reason);
    });
}

void OrvelDesktopMotionWindowController::start() {
    if (canvas_.player().sequence()) return;
    rest();
    act();
}

void OrvelDesktopMotionWindowController::stop() {
    acting_.endAll();
    if (canvas_.player().sequence()) canvas_.stop();
}

void OrvelDesktopMotionWindowController::setReducesMotion(bool reducesMotion) {
    if (canvas_.reducesMotion() == reducesMotion) return;
    canvas_.setReducesMotion(reducesMotion);
    acting_.endAll();
    if (!canvas_.player().sequence()) return;
    rest();
    act();
}

void OrvelDesktopMotionWindowController::act() {
    if (canvas_.reducesMotion()) return;
    QStringList actions;
    for (const auto& clip : artwork_.sequences.clips) actions += actionOf(clip);
    acting_.start(performIdleActions(
        clock_, actions, [this] { return canvas_.isInteracting(); },
        [this](const QString& action) { return perform(action); }));
}

void OrvelDesktopMotionWindowController::rest() { play(artwork_.sequences.neutral, true); }

void OrvelDesktopMotionWindowController::play(const OrvelFrameSequence& sequence, bool loops) {
    const double scale = canvas_.window() ? canvas_.window()->effectiveDevicePixelRatio() : 1;
    canvas_.setLoops(loops);
    canvas_.load(sequence, artwork_.root, static_cast<int>(std::ceil(canvas_.height() * scale)));
    canvas_.togglePlayback();
}

Async<> OrvelDesktopMotionWindowController::perform(QString action) {
    const auto& clips = artwork_.sequences.clips;
    const auto clip = std::ranges::find(clips, action, actionOf);
    if (clip == clips.end()) {
        rest();
    } else {
        play(*clip, false);
        co_await nextSignal(canvas_, &OrvelFrameCanvasView::completed);
    }
}
