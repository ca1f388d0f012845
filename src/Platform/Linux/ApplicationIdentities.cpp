#include "Platform/Linux/ApplicationIdentities.h"

#include "Core/Files/Paths.h"
#include "Platform/ApplicationAliases.h"
#include "Platform/Linux/GLib.h"
#include "Platform/Linux/ProcessStatus.h"
#include "Platform/SelfCaptureExclusion.h"

#include <QFile>
#include <QFileInfo>
#include <QSet>

#include <algorithm>
#include <chrono>
#include <memory>
#include <unistd.h>

namespace {

QString processFile(qint32 process, const char* name) {
    return QStringLiteral("/proc/%1/%2").arg(process).arg(QString::fromLatin1(name));
}

QByteArray contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool isInterpreter(const QString& executable) {
    static const QSet<QString> interpreters{
        QStringLiteral("bash"),      QStringLiteral("dash"),  QStringLiteral("gjs-console"), QStringLiteral("java"),
        QStringLiteral("mono-sgen"), QStringLiteral("node"),  QStringLiteral("perl"),        QStringLiteral("python"),
        QStringLiteral("ruby"),      QStringLiteral("tclsh"), QStringLiteral("wish")};
    QString name = Paths::fileName(executable);
    while (!name.isEmpty() && (name.back().isDigit() || name.back() == u'.')) name.chop(1);  // "python3.11"
    return interpreters.contains(name);
}

/// The first of the arguments that is no option; empty when there is none.
QString scriptIn(const QList<QByteArray>& command) {
    for (const QByteArray& argument : command.sliced(1)) {
        if (argument.startsWith('-')) continue;
        const QString script = QString::fromLocal8Bit(argument);
        const QString path = script.startsWith(u'/') ? QFileInfo(script).canonicalFilePath() : QString();
        return path.isEmpty() ? Paths::fileName(script) : path;
    }
    return {};
}

QString flatpakIDOf(qint32 process) {
    const QByteArray path = processFile(process, "root/.flatpak-info").toLocal8Bit();
    const std::unique_ptr<GKeyFile, decltype(&g_key_file_unref)> info(g_key_file_new(), g_key_file_unref);
    if (!g_key_file_load_from_file(info.get(), path.constData(), G_KEY_FILE_NONE, nullptr)) return {};
    return QString::fromUtf8(GLibString(g_key_file_get_string(info.get(), "Application", "name", nullptr)).get());
}

bool sameText(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

bool hasClass(const InstalledApplication& application, const QString& windowClass) {
    return !windowClass.isEmpty() &&
           (sameText(application.windowClass, windowClass) || sameText(application.identifier, windowClass) ||
            ApplicationAliases::windowClassesOf(application.identifier).contains(windowClass, Qt::CaseInsensitive));
}

/// All but this one: who that is, no name of a window would prove. Many windows are often met at once, and by several
/// who ask, as when a recording starts.
std::shared_ptr<const std::vector<InstalledApplication>> otherApplications() {
    using namespace std::chrono;
    static std::mutex lock;
    static std::shared_ptr<const std::vector<InstalledApplication>> others;
    static steady_clock::time_point readAt;
    const std::scoped_lock reading(lock);
    if (!others || steady_clock::now() - readAt > 1s) {
        std::vector<InstalledApplication> installed = InstalledApplications::all();
        std::erase_if(installed, [](const InstalledApplication& application) {
            return SelfCaptureExclusion::isOrvelBundleIdentifier(application.identifier);
        });
        others = std::make_shared<const std::vector<InstalledApplication>>(std::move(installed));
        readAt = steady_clock::now();
    }
    return others;
}

/// Of a program without an entry. Tk names the first window after the program, and all others "Toplevel"; in Python it
/// calls the first one "Tk".
QString nameBy(const QString& windowClass, const QString& executable) {
    if (!windowClass.isEmpty() && windowClass != u"Toplevel" && windowClass != u"Tk")
        return ForeignText(windowClass).forRecording();
    QString name = Paths::fileName(executable);
    if (!windowClass.isEmpty() && !name.isEmpty()) name.front() = name.front().toUpper();
    return name;
}

/// This application and its helper programs, which are named after it.
bool isOwn(qint32 process, const QString& executable) {
    static const QString own = ProcessFacts::of(getpid()).executable;
    return process == getpid() || executable == own || executable.startsWith(own + u'-');
}

}  // namespace

ProcessFacts ProcessFacts::of(qint32 process) {
    ProcessFacts facts;
    facts.executable = QFile::symLinkTarget(processFile(process, "exe"));
    // An update has replaced the file of the running program.
    if (const auto deleted = QStringLiteral(" (deleted)"); facts.executable.endsWith(deleted)) {
        facts.executable.chop(deleted.size());
    }
    const QList<QByteArray> command = contents(processFile(process, "cmdline")).split('\0');
    // Programs that guard secrets often hide their path from others.
    if (facts.executable.isEmpty()) facts.executable = Paths::fileName(QString::fromLocal8Bit(command.front()));
    if (isInterpreter(facts.executable)) {
        if (const QString script = scriptIn(command); !script.isEmpty()) facts.executable = script;
    }
    facts.flatpakID = flatpakIDOf(process);
    return facts;
}

const InstalledApplication* matchApplication(const std::vector<InstalledApplication>& installed,
                                             const ProcessFacts& process, const QStringList& windowClasses) {
    std::vector<const InstalledApplication*> fitting;
    const auto tryAll = [&](auto fits) {
        if (!fitting.empty()) return;
        for (const auto& application : installed) {
            // What runs in a terminal has no window of its own, but may share its interpreter with others that do.
            if (!application.runsInTerminal && fits(application)) fitting.push_back(&application);
        }
    };

    if (!process.flatpakID.isEmpty()) {
        tryAll([&](const auto& application) { return application.identifier == process.flatpakID; });
    } else if (process.executable.startsWith(QStringLiteral("/snap/"))) {
        const QString prefix = process.executable.section(u'/', 2, 2) + u'_';
        tryAll([&](const auto& application) { return application.identifier.startsWith(prefix); });
    } else {
        if (!process.executable.isEmpty()) {
            tryAll([&](const auto& application) { return application.program == process.executable; });
            tryAll([&](const auto& application) {
                return Paths::fileName(application.program) == Paths::fileName(process.executable);
            });
        }
        for (const QString& windowClass : windowClasses) {
            tryAll([&](const auto& application) { return hasClass(application, windowClass); });
        }
    }
    if (fitting.empty()) return nullptr;
    // Panels and browsers have hidden entries for parts of themselves.
    std::ranges::stable_partition(fitting, &InstalledApplication::isListed);
    for (const QString& windowClass : windowClasses) {
        for (const auto* application : fitting) {
            if (hasClass(*application, windowClass)) return application;
        }
    }
    return fitting.front();
}

bool InstalledApplications::isRunningAs(const InstalledApplication& application, const RunningApplication& program) {
    if (program.bundleIdentifier && sameText(application.identifier, *program.bundleIdentifier)) return true;
    if (hasClass(application, program.windowClass)) return true;
    // Where the program has another entry, this one may be for a part of it, such as one page of a browser.
    return !program.bundleIdentifier && !application.program.isEmpty() && application.program == program.executable;
}

RunningApplication ApplicationIdentities::identify(const DesktopWindow& window) {
    const qint64 startTime = ProcessStatus::startTimeOf(window.processIdentifier);
    const std::scoped_lock lock(lock_);
    constexpr std::size_t enough = 1000;
    if (known_.size() > enough) known_.clear();
    Known& known = known_[{window.processIdentifier, window.className, window.instanceName}];
    if (known.startTime != startTime) known = {startTime, findOut(window)};
    if (byWindow_.size() > enough) byWindow_.clear();
    return byWindow_[window.id] =
               known.application.bundleIdentifier ? known.application : asOtherWindows(known, window.dialogOf);
}

/// Dialogs often have another class than the window that tells the application. A suite may have windows of several;
/// there the window counts for which the dialog has opened.
RunningApplication ApplicationIdentities::asOtherWindows(const Known& unknown, quint32 owner) const {
    const qint32 process = unknown.application.processIdentifier;
    RunningApplication application = unknown.application;
    const auto opener = owner ? byWindow_.find(owner) : byWindow_.end();
    if (opener != byWindow_.end() && opener->second.processIdentifier == process && opener->second.bundleIdentifier) {
        application.bundleIdentifier = opener->second.bundleIdentifier;
        application.localizedName = opener->second.localizedName;
        return application;
    }
    for (auto other = known_.lower_bound({process, {}, {}}); other != known_.end(); ++other) {
        const auto& [startTime, candidate] = other->second;
        if (candidate.processIdentifier != process) break;
        if (startTime != unknown.startTime || !candidate.bundleIdentifier) continue;
        if (application.bundleIdentifier.value_or(*candidate.bundleIdentifier) != candidate.bundleIdentifier) {
            return unknown.application;
        }
        application.bundleIdentifier = candidate.bundleIdentifier;
        application.localizedName = candidate.localizedName;
        application.isGuess = true;
    }
    return application;
}

RunningApplication ApplicationIdentities::findOut(const DesktopWindow& window) {
    const qint32 process = window.processIdentifier;
    const ProcessFacts facts = ProcessFacts::of(process);
    RunningApplication application;
    application.processIdentifier = process;
    application.localizedName = nameBy(window.className, facts.executable);
    application.executable = facts.executable;
    application.windowClass = window.className;
    if (isOwn(process, facts.executable)) {
        application.bundleIdentifier = SelfCaptureExclusion::ownBundleIdentifier();
        return application;
    }
    const auto others = otherApplications();
    application.isFileManager = std::ranges::any_of(*others, [&](const InstalledApplication& installed) {
        return installed.program == facts.executable && installed.isFileManager();
    });
    if (const auto* installed = matchApplication(*others, facts, {window.instanceName, window.className})) {
        application.bundleIdentifier = installed->identifier;
        application.localizedName = installed->name;
    } else if (!facts.flatpakID.isEmpty()) {
        application.bundleIdentifier = facts.flatpakID;
    }
    return application;
}
