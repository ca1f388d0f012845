#include "Platform/Speech/SpeechProcess.h"

#include "Core/Files/Posix.h"
#include "Core/Text/AppText.h"

#include <QDataStream>

#include <csignal>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

// Not in the namespace below, where the reading of lists would not find them.
static QDataStream& operator>>(QDataStream& stream, RecognizedPiece& piece) {
    return stream >> piece.startMs >> piece.endMs >> piece.confidence >> piece.utf8;
}
static QDataStream& operator>>(QDataStream& stream, RecognizedPhrase& phrase) {
    return stream >> phrase.startMs >> phrase.endMs >> phrase.isFinal >> phrase.pieces;
}

namespace {

constexpr int shellStatusOfSignals = 128;

bool isOfSignal(int code) { return code > shellStatusOfSignals; }

QString textOf(SpeechProcessError::Kind kind, int code) {
    if (kind == SpeechProcessError::Kind::timedOut) {
        return AppText::bilingual(u"语音识别用时过长。", u"Speech recognition took too long.");
    }
    if (isOfSignal(code)) {
        return AppText::bilingual(u"语音识别意外中断。", u"Speech recognition ended unexpectedly.");
    }
    return AppText::bilingual(u"语音识别没有成功，原始录音已保留。",
                              u"Speech recognition did not work; the original recording is retained.");
}

/// The threads of a recogniser wait for each other all the time. Unless they sleep meanwhile, they take each other's
/// processors as soon as the computer has anything else to do, and work of a second takes a minute.
std::vector<char*> environment() {
    static std::array sleepWhileWaiting = std::to_array("OMP_WAIT_POLICY=passive");
    std::vector<char*> variables{sleepWhileWaiting.data()};
    for (char** variable = environ; *variable; ++variable) variables.push_back(*variable);
    variables.push_back(nullptr);
    return variables;
}

/// Moves bytes over a socket until a deadline.
class Transfer {
  public:
    Transfer(int socket, SpeechProcess::Deadline deadline) : socket_(socket), deadline_(deadline) {}

    /// False when the other end is gone.
    bool send(std::span<const char> bytes) {
        while (!bytes.empty()) {
            const auto count = ::send(socket_, bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
            if (count < 0 && !canGoOn(POLLOUT)) return false;
            if (count > 0) bytes = bytes.subspan(static_cast<std::size_t>(count));
        }
        return true;
    }
    bool receive(std::span<char> bytes) {
        while (!bytes.empty()) {
            const auto count = ::recv(socket_, bytes.data(), bytes.size(), MSG_DONTWAIT);
            if (count == 0 || (count < 0 && !canGoOn(POLLIN))) return false;
            if (count > 0) bytes = bytes.subspan(static_cast<std::size_t>(count));
        }
        return true;
    }

  private:
    /// After a failed call: waits when that was the only reason.
    bool canGoOn(short event) {
        if (errno == EINTR) return true;
        if (errno != EAGAIN) return false;
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline_ - std::chrono::steady_clock::now());
        if (left.count() <= 0) throw SpeechProcessError(SpeechProcessError::Kind::timedOut);
        pollfd socket{.fd = socket_, .events = event, .revents = 0};
        ::poll(&socket, 1, static_cast<int>(std::min<qint64>(left.count(), 3'600'000)));
        return true;
    }

    int socket_;
    SpeechProcess::Deadline deadline_;
};

/// The number as it is sent.
std::span<char> bytesOf(quint32& number) { return {reinterpret_cast<char*>(&number), sizeof number}; }

}  // namespace

SpeechProcessError::SpeechProcessError(Kind kind, int code) : Error(textOf(kind, code)), kind_(kind), code_(code) {}

bool SpeechProcessError::wasKilled() const { return isOfSignal(code_); }

SpeechProcess::Child::Child(const QString& program, const QStringList& arguments, FileDescriptor socket) {
    posix_spawn_file_actions_t actions;
    ::posix_spawn_file_actions_init(&actions);
    ::posix_spawn_file_actions_adddup2(&actions, socket.number(), STDIN_FILENO);
    ::posix_spawn_file_actions_adddup2(&actions, socket.number(), STDOUT_FILENO);
    std::vector<QByteArray> texts{program.toUtf8()};
    for (const QString& argument : arguments) texts.push_back(argument.toUtf8());
    std::vector<char*> command;
    for (QByteArray& text : texts) command.push_back(text.data());
    command.push_back(nullptr);
    const int error = ::posix_spawn(&id_, command.front(), &actions, nullptr, command.data(), environment().data());
    ::posix_spawn_file_actions_destroy(&actions);
    if (error != 0) throw SpeechProcessError(SpeechProcessError::Kind::failed, error);
}

SpeechProcess::Child::~Child() {
    if (id_ == 0) return;
    ::kill(id_, SIGKILL);
    status();
}

int SpeechProcess::Child::status() {
    int status = 0;
    Posix::uninterrupted([&status, id = std::exchange(id_, 0)] { return ::waitpid(id, &status, 0); });
    return WIFSIGNALED(status) ? shellStatusOfSignals + WTERMSIG(status) : WEXITSTATUS(status);
}

SpeechProcess::Deadline SpeechProcess::deadlineIn(std::chrono::nanoseconds timeLimit) {
    constexpr std::chrono::nanoseconds longest = std::chrono::years(100);  // leaves room in the sum
    return std::chrono::steady_clock::now() + std::min(timeLimit, longest);
}

SpeechProcess::SpeechProcess(const QString& program, const QStringList& arguments, Deadline deadline,
                             const std::stop_token& stop) {
    std::array<int, 2> ends{-1, -1};
    if (::socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends.data()) != 0) {
        throw SpeechProcessError(SpeechProcessError::Kind::failed, errno);
    }
    socket_ = FileDescriptor(ends[0]);
    child_ = std::make_unique<Child>(program, arguments, FileDescriptor(ends[1]));
    converse({}, deadline, stop);
}

QList<RecognizedPhrase> SpeechProcess::recognize(std::span<const float> samples, const QByteArray& language,
                                                 Deadline deadline, const std::stop_token& stop) {
    const QByteArrayView sound(reinterpret_cast<const char*>(samples.data()),
                               static_cast<qsizetype>(samples.size_bytes()));
    const QByteArray answer = converse({language, sound}, deadline, stop);
    QDataStream stream(answer);
    stream.setByteOrder(QDataStream::LittleEndian);
    qint32 error = 0;
    QList<RecognizedPhrase> phrases;
    stream >> error;
    if (error != 0) throw SpeechProcessError(SpeechProcessError::Kind::failed, error);
    stream >> phrases;
    if (stream.status() != QDataStream::Ok) throw SpeechProcessError(SpeechProcessError::Kind::failed);
    return phrases;
}

QByteArray SpeechProcess::converse(std::initializer_list<QByteArrayView> questions, Deadline deadline,
                                   const std::stop_token& stop) {
    // It wakes the transfer below. The process then ends with this object.
    const std::stop_callback hangUp(stop, [this] { ::shutdown(socket_.number(), SHUT_RDWR); });
    Transfer transfer(socket_.number(), deadline);
    QByteArray answer;
    const auto talk = [&] {
        quint32 length = 0;
        for (const QByteArrayView question : questions) {
            length = static_cast<quint32>(question.size());
            if (!transfer.send(bytesOf(length)) || !transfer.send(question)) return false;
        }
        if (!transfer.receive(bytesOf(length))) return false;
        answer.resize(length);
        return transfer.receive(answer);
    };
    const bool isAnswered = talk();
    if (stop.stop_requested()) throw CancelledError();
    if (!isAnswered) throw SpeechProcessError(SpeechProcessError::Kind::failed, child_->status());
    return answer;
}
