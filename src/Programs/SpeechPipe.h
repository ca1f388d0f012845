#pragma once

#include <bit>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <poll.h>
#include <string>
#include <thread>
#include <vector>

/// What the programs that recognise speech have in common: how they talk to the application, which is at the other end
/// of their standard input and output (Platform/Speech/SpeechProcess.h).
///
/// Everything is sent as a block of bytes after its length. A program sends an empty one when its model is loaded. Then
/// it gets a language and a sound, as often as the application likes, and answers with an error number and, if that is
/// 0, with phrases. Only the standard library is used here, because brivanta-whisper may run with another C library
/// than the application.
namespace SpeechPipe {

static_assert(std::endian::native == std::endian::little);

/// Times are milliseconds from the start of the sound.
struct Piece {
    std::int64_t startMs = 0;
    std::int64_t endMs = 0;
    double confidence = -1;  ///< from 0 to 1; negative when the program has none
    std::string text;        ///< with the blanks that belong to it; may be a part of a word or of a character
};
struct Phrase {
    std::int64_t startMs = 0;
    std::int64_t endMs = 0;
    bool isFinal = true;  ///< false while the program may still change it
    std::vector<Piece> pieces;
};

/// What `recognize` throws when it can't.
struct Failure {
    std::int32_t error = 0;
};

class Block {
  public:
    template <typename Number>
    void add(Number number) {
        bytes_.append(reinterpret_cast<const char*>(&number), sizeof number);
    }
    void add(const std::string& text) {
        add(static_cast<std::uint32_t>(text.size()));
        bytes_ += text;
    }
    void add(const Piece& piece) {
        add(piece.startMs);
        add(piece.endMs);
        add(piece.confidence);
        add(piece.text);
    }
    void add(const Phrase& phrase) {
        add(phrase.startMs);
        add(phrase.endMs);
        add(phrase.isFinal);
        add(phrase.pieces);
    }
    template <typename Item>
    void add(const std::vector<Item>& items) {
        add(static_cast<std::uint32_t>(items.size()));
        for (const Item& item : items) add(item);
    }

    void send() const {
        const auto length = static_cast<std::uint32_t>(bytes_.size());
        std::fwrite(&length, sizeof length, 1, stdout);
        std::fwrite(bytes_.data(), 1, length, stdout);
        std::fflush(stdout);
    }

  private:
    std::string bytes_;
};

/// False when the application wants nothing more. `Bytes` is a string or a vector.
template <typename Bytes>
bool receive(Bytes& bytes) {
    std::uint32_t length = 0;
    if (std::fread(&length, sizeof length, 1, stdin) != 1) return false;
    bytes.resize(length / sizeof(typename Bytes::value_type));
    return std::fread(bytes.data(), 1, length, stdin) == length;
}

/// Ends this program together with the application, also in the middle of a computation of several minutes.
inline void endWithApplication() {
    std::thread([] {
        pollfd application{.fd = 0, .events = POLLRDHUP, .revents = 0};
        while (poll(&application, 1, -1) < 0) {
        }
        std::_Exit(0);
    }).detach();
}

/// Serves the application from now on. `recognize` takes a language and samples, 16 kHz mono, and gives phrases.
template <typename Recognize>
[[noreturn]] void serve(Recognize recognize) {
    Block().send();
    std::string language;
    std::vector<float> samples;
    while (receive(language) && receive(samples)) {
        Block answer;
        try {
            const std::vector<Phrase> phrases = recognize(language, samples);
            answer.add(std::int32_t(0));
            answer.add(phrases);
        } catch (const Failure& failure) {
            answer.add(failure.error);
        }
        answer.send();
    }
    std::_Exit(0);
}

}  // namespace SpeechPipe
