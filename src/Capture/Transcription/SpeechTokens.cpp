#include "Capture/Transcription/SpeechTokens.h"

#include "Core/Text/Utf8.h"
#include "Core/Text/WhiteSpace.h"

#include <QStringDecoder>

#include <algorithm>

namespace {

/// True for the beginning of a text whose last character lacks bytes.
bool isUnfinished(const QByteArray& utf8) {
    QStringDecoder decoder(QStringDecoder::Utf8);  // keeps an unfinished character for the bytes to come
    [[maybe_unused]] const QString text = decoder(utf8);
    return !decoder.hasError() && !Text::fromUtf8(utf8);
}

/// The tokens of one phrase.
class Joiner {
  public:
    Joiner(const RecognizedPhrase& phrase, qint64 index, qint64 lengthMs)
        : startMs_(std::max<qint64>(phrase.startMs, 0)),
          endMs_(std::max(phrase.endMs, startMs_)),
          index_(index),
          lengthMs_(lengthMs) {}

    void add(const RecognizedPiece& piece) {
        if (token_.utf8.isEmpty()) {
            token_.startMs = std::min(piece.startMs < 0 ? startMs_ : piece.startMs, lengthMs_);
            token_.segmentIndex = index_;
            if (piece.confidence >= 0) token_.confidence = piece.confidence;
        }
        token_.endMs = std::min(piece.endMs < 0 ? endMs_ : std::max(piece.endMs, token_.startMs), lengthMs_);
        token_.utf8 += piece.utf8;
        if (!isUnfinished(token_.utf8)) finishToken();
    }

    std::vector<FileTranscriptionToken> finish() {
        finishToken();
        return std::move(tokens_);
    }

  private:
    void finishToken() {
        FileTranscriptionToken token = std::exchange(token_, {});
        if (token.utf8.isEmpty()) return;
        if (!Text::fromUtf8(token.utf8)) token.utf8 = Text::fromRepairedUtf8(token.utf8).toUtf8();
        tokens_.push_back(std::move(token));
    }

    qint64 startMs_;
    qint64 endMs_;
    qint64 index_;
    qint64 lengthMs_;
    FileTranscriptionToken token_;
    std::vector<FileTranscriptionToken> tokens_;
};

}  // namespace

std::vector<FileTranscriptionToken> SpeechTokens::of(const QList<RecognizedPhrase>& phrases, std::size_t sampleCount) {
    const qint64 lengthMs = static_cast<qint64>(sampleCount) / 16;
    std::vector<FileTranscriptionToken> tokens;
    for (qsizetype index = 0; index < phrases.size(); ++index) {
        const RecognizedPhrase& phrase = phrases[index];
        if (text(phrase).isEmpty()) continue;
        Joiner joiner(phrase, index, lengthMs);
        for (const RecognizedPiece& piece : phrase.pieces) joiner.add(piece);
        std::ranges::move(joiner.finish(), std::back_inserter(tokens));
    }
    return tokens;
}

QString SpeechTokens::text(const RecognizedPhrase& phrase) {
    QByteArray utf8;
    for (const RecognizedPiece& piece : phrase.pieces) utf8 += piece.utf8;
    return Text::trimmed(Text::fromRepairedUtf8(utf8));
}
