#include "Support/TemporaryFolder.h"
#include "UI/Companion/MotionPlayback/ObjectOutline.h"
#include "UI/Companion/MotionPlayback/OrvelCharacterArtworkStore.h"
#include "UI/Companion/MotionPlayback/OrvelFrameTimeline.h"

namespace {

/// What is valid can be played without a look aside.
void play(const OrvelFrameSequence& sequence) {
    sequence.validate(true);
    const OrvelFrameTimeline timeline(sequence);
    const int count = static_cast<int>(sequence.frames.size());
    for (const double part : {0.0, 0.3, 0.999, 1.0, 1.5}) {
        for (const bool loops : {false, true}) {
            const int index = timeline.index(part * timeline.duration(), loops);
            if (index < 0 || index > count) std::abort();
        }
    }
    for (const auto& frame : sequence.frames) {
        if (!sequence.resources.contains(frame.resource)) std::abort();
        for (const auto* polygon : {&frame.geometry.badge, &frame.geometry.notebook}) {
            ObjectOutline::contains({100, 100}, *polygon, QRectF(0, 0, 336, 504));
        }
    }
}

/// The list of still pictures, when each of them is described by these words.
QByteArray index(QJsonObject asset) {
    QJsonArray assets;
    for (const QString& name : OrvelCharacterArtworkStore::requiredNames()) {
        asset[QStringLiteral("name")] = name;
        assets += asset;
    }
    return writeJson(QJsonObject{{QStringLiteral("schemaVersion"), 1},
                                 {QStringLiteral("visualReview"), QStringLiteral("accepted-production")},
                                 {QStringLiteral("assets"), assets}});
}

}  // namespace

/// Reads any text as a sequence, and as the description of a still picture.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    static const TemporaryFolder folder;
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    const QByteArray text(bytes, static_cast<qsizetype>(size));
    try {
        play(fromJson<OrvelFrameSequence>(text));
    } catch (const Error&) {  // NOLINT(bugprone-empty-catch): it may refuse
    }
    try {
        folder.write("static-artwork.json", index(parseJson(text).toObject()));
        OrvelCharacterArtworkStore store(folder.path());
        if (!store.image(QStringLiteral("OrvelCompanion")).isNull()) std::abort();  // there is no file
    } catch (const JsonError&) {                                                    // NOLINT(bugprone-empty-catch)
    }
    return 0;
}
