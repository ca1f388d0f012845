#include "Core/Protocols/TranscriptionEngine.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

namespace {

class ListeningEngine final : public TranscriptionEngine {
  public:
    QString engineIdentifier() const override { return QStringLiteral("listening"); }
    bool usesSealedAudioFile() const override { return false; }
    Async<> prepare(QString) override { co_return; }
    Async<> start(std::shared_ptr<PcmStream>) override { co_return; }
    Async<> stop() override { co_return; }
    Async<std::vector<TranscriptSegment>> segments() override { co_return std::vector<TranscriptSegment>(); }
};

}  // namespace

TEST(TranscriptionEngine, AnEngineThatOnlyListensRefusesFiles) {
    ListeningEngine engine;
    const auto progress = [](FileTranscriptionProgress) { ADD_FAILURE(); };
    try {
        runAsync(engine.transcribeFile({}, progress));
        FAIL();
    } catch (const FileTranscriptionError& error) {
        EXPECT_EQ(error.kind(), FileTranscriptionError::Kind::unsupportedEngine);
    }
}
