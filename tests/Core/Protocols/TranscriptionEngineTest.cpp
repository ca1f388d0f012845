#include "Core/Protocols/TranscriptionEngine.h"

#include <gtest/gtest.h>

namespace {

class ListeningEngine final : public TranscriptionEngine {
  public:
    QString engineIdentifier() const override { return QStringLiteral("listening"); }
    bool usesSealedAudioFile() const override { return false; }
    QCoro::Task<> prepare(QString) override { co_return; }
    QCoro::Task<> start(QCoro::AsyncGenerator<PcmBuffer>) override { co_return; }
    QCoro::Task<> stop() override { co_return; }
    QCoro::Task<std::vector<TranscriptSegment>> segments() override { co_return std::vector<TranscriptSegment>(); }
};

}  // namespace

TEST(TranscriptionEngine, AnEngineThatOnlyListensRefusesFiles) {
    ListeningEngine engine;
    const auto transcribe = [&]() -> QCoro::Task<std::optional<FileTranscriptionError::Kind>> {
        try {
            co_await engine.transcribeFile({}, [](FileTranscriptionProgress) { ADD_FAILURE(); }, {});
        } catch (const FileTranscriptionError& error) {
            co_return error.kind();
        }
        co_return std::nullopt;
    };
    EXPECT_EQ(QCoro::waitFor(transcribe()), FileTranscriptionError::Kind::unsupportedEngine);
}
