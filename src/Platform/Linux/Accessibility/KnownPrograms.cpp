#include "Platform/Linux/Accessibility/KnownPrograms.h"

#include "Platform/InstalledApplications.h"
#include "Platform/Linux/ApplicationIdentities.h"
#include "Platform/Linux/LibreOffice.h"
#include "Platform/Linux/ProcessStatus.h"
#include "Platform/ProgramKinds.h"

#include <map>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

/// Processes have the same number one after the other, but did not start at the same time.
using Process = std::pair<qint32, qint64>;

struct KnownWindow {
    Process process;
    ForeignText title;
    std::vector<AccessibleElement> elements;
};

struct Memory {
    std::mutex mutex;
    QString bus;              ///< its address
    qint64 serviceStart = 0;  ///< of the one that has taken another's place
    std::map<Process, KnownProgram> programs;
    /// From the accessibility bus when they were last looked for; until when that need not be repeated.
    std::map<Process, QDeadlineTimer> absent;
    std::map<std::pair<WindowMemory, quint32>, KnownWindow> windows;  ///< by their numbers on the desktop
    std::map<QString, AccessibleElement> keyboardHolders;             ///< by the names of their programs
    std::optional<AccessibleElement> offeredList;                     ///< the last one
};

Memory& memory() {
    static Memory known;
    return known;
}

Process processOf(qint32 number) { return {number, ProcessStatus::startTimeOf(number)}; }

std::optional<KnownProgram> knownProgram(qint32 process) {
    const Process key = processOf(process);
    const std::scoped_lock lock(memory().mutex);
    const auto known = memory().programs.find(key);
    return known == memory().programs.end() ? std::nullopt : std::optional(known->second);
}

/// What has ended is only removed when there is much of it.
template <typename Map, typename Value>
void remember(Map& map, const typename Map::key_type& key, Value value) {
    constexpr std::size_t enough = 1000;
    const std::scoped_lock lock(memory().mutex);
    if (map.size() > enough) map.clear();
    map.insert_or_assign(key, std::move(value));
}

bool wasAbsentJustNow(qint32 process) {
    const Process key = processOf(process);
    const std::scoped_lock lock(memory().mutex);
    const auto known = memory().absent.find(key);
    return known != memory().absent.end() && !known->second.hasExpired();
}

/// Those made with Qt call a new element like one that is gone.
bool mayMeanOther(const Process& process) {
    const auto program = memory().programs.find(process);
    if (program == memory().programs.end()) return true;
    const ProgramKind kind = program->second.kind;
    return kind == ProgramKind::qt || kind == ProgramKind::officeUnderKde;
}

ProgramKind kindOf(const QString& toolkit, bool isOffice, bool isFileManager, bool showsMails) {
    if (toolkit == u"Qt") return isOffice ? ProgramKind::officeUnderKde : ProgramKind::qt;
    if (toolkit == u"GTK") return ProgramKind::gtk4;  // GTK 3 writes itself small
    if (toolkit == u"Chromium") return ProgramKind::chromium;
    if (toolkit == u"Gecko") return ProgramKind::browser;
    if (isOffice) return ProgramKind::office;
    if (isFileManager) return ProgramKind::fileManager;
    return showsMails ? ProgramKind::mail : ProgramKind::plain;
}

/// A script may start it, so that only its window's class tells which application it is.
QStringList categoriesOf(const DesktopWindow& window) {
    const ProcessFacts process = ProcessFacts::of(window.processIdentifier);
    const QStringList categories = InstalledApplications::categoriesOfProgram(process.executable);
    if (!categories.isEmpty()) return categories;
    const auto installed = InstalledApplications::all();
    const InstalledApplication* const application =
        matchApplication(installed, process, {window.className, window.instanceName});
    return application ? application->categories : QStringList();
}

QString nameOf(const AccessibleElement& element, const AccessibilityBus& bus) {
    return bus.ask(AccessibilityBus::propertyOf(element, u"org.a11y.atspi.Accessible"_s, u"Name"_s)).toString();
}

KnownProgram findOut(const DesktopWindow& window, const AccessibilityBus& bus) {
    const qint32 process = window.processIdentifier;
    const std::vector<AccessibleElement> roots = bus.programsOf(process);
    KnownPrograms::notePresence(process, !roots.empty());
    if (roots.empty()) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
    const auto isQt = [&](const AccessibleElement& one) { return bus.toolkitOf(one) == u"Qt"; };
    const auto qt = roots.size() > 1 ? std::ranges::find_if(roots, isQt) : roots.end();
    const AccessibleElement& root = qt == roots.end() ? roots.front() : *qt;
    const auto other =
        qt == roots.end() ? qt : std::ranges::find_if(roots, [&](const auto& one) { return one != root; });
    const QStringList categories = categoriesOf(window);
    const bool isFileManager = categories.contains(u"FileManager");
    const bool showsMails = categories.contains(u"Email");
    return {.root = root,
            .kind = kindOf(bus.toolkitOf(root), KnownPrograms::isOffice(root, bus), isFileManager, showsMails),
            .isFileManager = isFileManager,
            .showsFiles = isFileManager || categories.contains(u"Compression"),
            .showsMails = showsMails,
            .foreignDialogs = other == roots.end() ? std::nullopt : std::optional(*other)};
}

bool isAmong(const AccessibleElement& dialogs, const DesktopWindow& window, const AccessibilityBus& bus) {
    const auto all = elementsIn(bus.ask({dialogs, u"org.a11y.atspi.Accessible"_s, u"GetChildren"_s}));
    return std::ranges::any_of(all, [&](const auto& one) { return nameOf(one, bus) == window.title.asWritten(); });
}

}  // namespace

void KnownPrograms::noteBus(const QString& address, qint32 service) {
    const qint64 start = ProcessStatus::startTimeOf(service);
    const std::scoped_lock lock(memory().mutex);
    const QString last = std::exchange(memory().bus, address);
    if (last.isEmpty() || last == address) return;
    memory().serviceStart = start;
    memory().programs.clear();
    memory().absent.clear();
    memory().windows.clear();
    memory().keyboardHolders.clear();
    memory().offeredList.reset();
}

KnownProgram KnownPrograms::find(const DesktopWindow& window, const AccessibilityBus& bus) {
    const qint32 process = window.processIdentifier;
    auto program = knownProgram(process);
    if (!program) {
        if (wasAbsentJustNow(process)) throw AccessibilityError(AccessibilityError::Kind::nothingThere);
        program = findOut(window, bus);
        remember(memory().programs, processOf(process), *program);
    }
    const auto& dialogs = program->foreignDialogs;
    return dialogs && window.isManaged && isAmong(*dialogs, window, bus) ? KnownProgram{.root = *dialogs} : *program;
}

bool KnownPrograms::isOffice(const AccessibleElement& program, const AccessibilityBus& bus) {
    return LibreOffice::isCalled(nameOf(program, bus));
}

void KnownPrograms::forget(qint32 process) {
    const Process key = processOf(process);
    const std::scoped_lock lock(memory().mutex);
    memory().programs.erase(key);
}

std::vector<AccessibleElement> KnownPrograms::recall(WindowMemory what, const DesktopWindow& window) {
    const Process process = processOf(window.processIdentifier);
    const std::scoped_lock lock(memory().mutex);
    const auto known = memory().windows.find({what, window.id});
    if (known == memory().windows.end() || known->second.process != process) return {};
    const bool isSame = known->second.title == window.title || !mayMeanOther(process);
    return isSame ? known->second.elements : std::vector<AccessibleElement>();
}

void KnownPrograms::note(WindowMemory what, const DesktopWindow& window, std::vector<AccessibleElement> elements) {
    remember(memory().windows, {what, window.id},
             KnownWindow{processOf(window.processIdentifier), window.title, std::move(elements)});
}

void KnownPrograms::noteKeyboardHolder(const AccessibleElement& element) {
    remember(memory().keyboardHolders, element.program, element);
}

std::optional<AccessibleElement> KnownPrograms::keyboardHolder(const QString& program) {
    const std::scoped_lock lock(memory().mutex);
    const auto known = memory().keyboardHolders.find(program);
    return known == memory().keyboardHolders.end() ? std::nullopt : std::optional(known->second);
}

void KnownPrograms::noteOfferedList(const AccessibleElement& list) {
    const std::scoped_lock lock(memory().mutex);
    memory().offeredList = list;
}

bool KnownPrograms::isOfferedList(const AccessibleElement& list) {
    const std::scoped_lock lock(memory().mutex);
    return memory().offeredList == list;
}

void KnownPrograms::notePresence(qint32 process, bool isPresent) {
    const Process key = processOf(process);
    const std::scoped_lock lock(memory().mutex);
    if (isPresent) {
        memory().absent.erase(key);
    } else {
        memory().absent.insert_or_assign(key, QDeadlineTimer(2000));
    }
}

bool ProgramKinds::bearsOneLookOnly(qint32 process) {
    const auto known = knownProgram(process);
    return known && known->kind == ProgramKind::officeUnderKde;
}

bool ProgramKinds::mustBeAskedForKeyboard(qint32 process) {
    const auto known = knownProgram(process);
    return !known || known->kind == ProgramKind::office || known->kind == ProgramKind::officeUnderKde;
}

bool ProgramKinds::tellsLateOfMenus(qint32 process) {
    const auto known = knownProgram(process);
    return known && known->kind == ProgramKind::chromium;
}

bool ProgramKinds::tellsNothing(qint32 process) {
    const Process key = processOf(process);
    const std::scoped_lock lock(memory().mutex);
    return memory().absent.contains(key);
}

bool ProgramKinds::hasLostService(qint32 process) {
    const qint64 start = ProcessStatus::startTimeOf(process);
    const std::scoped_lock lock(memory().mutex);
    return start < memory().serviceStart;
}
