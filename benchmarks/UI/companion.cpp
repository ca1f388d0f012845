// companion PACK ACTION SECONDS: shows the character of a frame pack on this desktop, playing one action again and
// again; "neutral" is what it does between the actions. Prints the microseconds of processor time that the program has
// taken.
#include "Core/Async/Background.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"
#include "UI/Companion/MotionPlayback/OrvelFrameCanvasView.h"
#include "UI/Panel.h"

#include <QGuiApplication>
#include <QTimer>

#include <cstdio>
#include <ctime>

namespace {

OrvelFrameSequence sequence(const QString& root, const QString& action) {
    auto sequences = OrvelCharacterFramePack::read(root).loadSequences(root);
    for (auto& clip : sequences.clips) {
        if (clip.id.endsWith(u'-' + action)) return std::move(clip);
    }
    return std::move(sequences.neutral);
}

}  // namespace

int main(int argc, char** argv) {
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    const QGuiApplication application(argc, argv);
    const QString root = QString::fromLocal8Bit(argv[1]);
    const QString action = QString::fromLocal8Bit(argv[2]);
    Panel panel;
    panel.setGeometry(800, 300, 336, 504);
    OrvelFrameCanvasView canvas(panel.contentItem());
    canvas.setSize(panel.size());
    canvas.setBlends(panel.blends());
    canvas.setSmooth(false);  // as long as nobody carries it
    canvas.setPlaysForever(true);
    const auto outline = [&] { panel.setOutline(canvas.outline()); };
    QObject::connect(&canvas, &OrvelFrameCanvasView::frameCommitted, &panel, outline);
    outline();
    canvas.load(sequence(root, action), root, panel.height());
    panel.show();
    canvas.togglePlayback();
    const int seconds = std::atoi(argv[3]);
    constexpr int start = 2;
    std::clock_t atStart = 0;
    QTimer::singleShot(std::chrono::seconds(start), &application, [&] { atStart = std::clock(); });
    QTimer::singleShot(std::chrono::seconds(seconds), &application, &QCoreApplication::quit);
    QGuiApplication::exec();

    const auto& metrics = canvas.player().metrics();
    std::fprintf(stderr, "%s: %.2f %% of one core once it runs, %d pictures shown, %d skipped\n", argv[2],
                 100.0 * static_cast<double>(std::clock() - atStart) / CLOCKS_PER_SEC / (seconds - start),
                 metrics.submissions, metrics.skippedSourceFrames);
    std::printf("%lld\n", static_cast<long long>(std::clock()) * 1'000'000 / CLOCKS_PER_SEC);
    return endBackgroundWork(0);
}
