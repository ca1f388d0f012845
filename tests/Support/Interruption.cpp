#include "Support/Interruption.h"

#include "Core/Files/Copy.h"
#include "Core/Files/Posix.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>
#include <QRegularExpression>
#include <QThread>

#include <algorithm>
#include <csignal>
#include <gmock/gmock.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

/// A process ends between two of these: they are all that changes what lies under a name. Everything else happens to
/// files that have no name of their own yet.
const QStringList namingCalls{u"fchmod"_s,    u"link"_s,  u"mkdir"_s,  u"rename"_s,
                              u"renameat2"_s, u"rmdir"_s, u"unlink"_s, u"unlinkat"_s};
/// These report a full disk.
const QStringList fillingCalls{u"copy_file_range"_s, u"fsync"_s, u"mkdir"_s, u"syncfs"_s};

/// A copy of this process that does one thing.
class Child {
  public:
    explicit Child(const std::function<void()>& work, bool waitsForTracer = false) : pid_(::fork()) {
        if (pid_ != 0) return;
        ::prctl(PR_SET_PTRACER, PR_SET_PTRACER_ANY);
        if (waitsForTracer) std::raise(SIGSTOP);
        try {
            work();
        } catch (...) {
            ::_exit(1);
        }
        ::_exit(0);
    }

    pid_t pid() const { return pid_; }
    void waitUntilStopped() const { waitFor(WUNTRACED); }
    void waitUntilEnded() const { waitFor(0); }

  private:
    void waitFor(int options) const {
        Posix::uninterrupted([&] { return ::waitpid(pid_, nullptr, options); });
    }

    pid_t pid_;
};

/// A folder of its own in which the work is done once. Several can be under way at the same time.
class Trial {
  public:
    explicit Trial(const InterruptedWork& work) : work_(work) { folder_.makeFolder("work"); }
    Trial(const InterruptedWork& work, const Trial& before) : work_(work) {
        Files::copyFolder(before.path(), path(), {}, Storage::temporary);
    }

    QString path() const { return folder_.path("work"); }

    void prepareWork(const QStringList& traceOptions) {
        child_.emplace([this] { work_.run(path()); }, true);
        child_->waitUntilStopped();
        const QString pid = QString::number(child_->pid());
        tracer_.setReadChannel(QProcess::StandardError);
        tracer_.setProgram(u"strace"_s);
        tracer_.setArguments(traceOptions + QStringList{u"-o"_s, folder_.path("report"), u"-p"_s, pid});
        tracer_.start();
    }
    void startWork() {
        // On a busy machine strace is sometimes not let in at once. The process waits for it.
        QByteArray messages;
        for (int attempt = 0; attempt < 10 && !messages.contains("attached"); ++attempt) {
            if (tracer_.state() == QProcess::NotRunning) tracer_.start();
            while (!messages.contains("attached") && tracer_.waitForReadyRead(-1)) messages += tracer_.readAll();
        }
        EXPECT_TRUE(messages.contains("attached")) << messages.toStdString();
        ::kill(child_->pid(), SIGCONT);
    }
    /// What strace saw.
    QString finishWork() {
        tracer_.waitForFinished(-1);
        child_->waitUntilEnded();
        return QString::fromUtf8(folder_.read("report"));
    }

    void startLooking() {
        child_.emplace([this] { folder_.write("state", work_.state(path()).toUtf8()); });
    }
    QByteArray finishLooking() {
        child_->waitUntilEnded();
        return folder_.read("state");
    }

  private:
    const InterruptedWork& work_;
    TemporaryFolder folder_;
    std::optional<Child> child_;
    QProcess tracer_;
};

/// What strace is told for each single harm, after one run in peace.
std::vector<QStringList> harms(const QString& report, const InterruptedWork& work) {
    // strace counts the calls of each thread by itself. Without -f it sees the first thread alone.
    static const QRegularExpression line(u"^(\\d+) +(\\w+)\\((.*)$"_s, QRegularExpression::MultilineOption);
    QString firstThread;
    std::map<std::pair<QString, QString>, int> counts;
    std::vector<QStringList> harms;
    for (const auto& match : line.globalMatch(report)) {
        const QString thread = match.captured(1);
        const QString call = match.captured(2);
        if (firstThread.isEmpty()) firstThread = thread;
        const int number = ++counts[{thread, call}];
        const QStringView rest = match.capturedView(3);
        if (rest.contains(u"= -1 ")) continue;  // It changed nothing anyway.
        const bool isSeenByOthers = work.temporary.isEmpty() || !rest.contains(work.temporary);
        const auto add = [&](const QString& harm) {
            QStringList options{u"-e"_s, u"trace="_s + call, u"-e"_s, u"inject=%1:%2"_s.arg(call, harm.arg(number))};
            if (thread != firstThread) options.prepend(u"-f"_s);
            harms.push_back(options);
        };
        if (namingCalls.contains(call) && isSeenByOthers) add(u"signal=KILL:when=%1"_s);
        if (fillingCalls.contains(call)) add(u"error=ENOSPC:when=%1+"_s);
    }
    return harms;
}

/// The work done once without harm.
struct Peace {
    Peace(const InterruptedWork& work, const Trial& before) {
        Trial trial(work, before);
        trial.prepareWork({u"-f"_s, u"-y"_s, u"-e"_s, u"trace="_s + (namingCalls + fillingCalls).join(u',')});
        trial.startWork();
        harms = ::harms(trial.finishWork(), work);
        EXPECT_FALSE(harms.empty()) << "strace saw nothing.";
        trial.startLooking();
        state = trial.finishLooking();
    }

    std::vector<QStringList> harms;
    QByteArray state;
};

void interrupt(const InterruptedWork& work, const Trial& before, const std::vector<QStringList>& harms,
               const testing::Matcher<QByteArray>& allowed) {
    const auto together = static_cast<std::size_t>(QThread::idealThreadCount());
    for (std::size_t done = 0; done < harms.size(); done += together) {
        std::vector<std::unique_ptr<Trial>> trials;
        for (std::size_t i = done; i < std::min(harms.size(), done + together); ++i) {
            trials.push_back(std::make_unique<Trial>(work, before));
            trials.back()->prepareWork(harms[i]);
        }
        for (const auto& trial : trials) trial->startWork();
        for (const auto& trial : trials) trial->finishWork();
        for (const auto& trial : trials) trial->startLooking();
        for (std::size_t i = 0; i < trials.size(); ++i) {
            EXPECT_THAT(trials[i]->finishLooking(), allowed) << harms[done + i].join(u' ').toStdString();
        }
    }
}

}  // namespace

void expectWholeOrNothing(const InterruptedWork& work) {
    const Trial before(work);
    Child([&] { work.prepare(before.path()); }).waitUntilEnded();
    const Peace peace(work, before);
    Trial untouched(work, before);
    untouched.startLooking();
    const QByteArray stateBefore = untouched.finishLooking();
    ASSERT_NE(stateBefore, peace.state) << "The work did nothing.";
    interrupt(work, before, peace.harms, testing::AnyOf(stateBefore, peace.state));
}

void expectAlwaysFinished(const InterruptedWork& work) {
    const Trial before(work);
    Child([&] { work.prepare(before.path()); }).waitUntilEnded();
    const Peace peace(work, before);
    interrupt(work, before, peace.harms, testing::Eq(peace.state));
}
