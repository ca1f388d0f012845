#include "Platform/AccessibleChanges.h"

#include "Core/Async/Background.h"
#include "Core/Time/Clock.h"
#include "Platform/AccessibilityAccess.h"
#include "Platform/Linux/Accessibility/KnownPrograms.h"

#include <QTimer>

#include <map>

using namespace Qt::StringLiterals;

namespace {

using State = AccessibleChange::State;

const QString registry = u"org.a11y.atspi.Registry"_s;
const QString objectEvents = u"org.a11y.atspi.Event.Object"_s;

const std::map<QString, State>& stateNames() {
    static const std::map<QString, State> names{{u"focused"_s, State::hasKeyboard},
                                                {u"checked"_s, State::isChecked},
                                                {u"selected"_s, State::isSelected},
                                                {u"expanded"_s, State::isOpened},
                                                {u"showing"_s, State::isShown}};
    return names;
}

/// Told by a table when the user goes to another cell.
const QString cellChange = u"ActiveDescendantChanged"_s;

/// Told of a part of a page that has come, by what it has come into.
const QString partChange = u"ChildrenChanged"_s;

/// Says to one program what the registry would say to all.
void tell(const QDBusConnection& bus, const QString& program, bool isHeard, bool tellsOfParts) {
    QStringList events{u"Object:"_s + cellChange};
    if (tellsOfParts) events.push_back(u"object:children-changed"_s);
    for (const auto& [state, meaning] : stateNames()) {
        if (tellsOfParts || (meaning != State::isShown && meaning != State::isOpened))
            events.push_back(u"object:state-changed:"_s + state);
    }
    for (const QString& event : events) {
        QDBusMessage message =
            QDBusMessage::createTargetedSignal(program, u"/org/a11y/atspi/registry"_s, registry,
                                               isHeard ? u"EventListenerRegistered"_s : u"EventListenerDeregistered"_s);
        message << bus.baseService() << event;
        if (isHeard) message << QStringList();
        bus.send(message);
    }
}

/// As soon as somebody listens to programs made with Qt, they send each key on a detour by way of the bus, on which
/// some office programs carry out every shortcut twice. LibreOffice may end by describing a drawing that is gone.
bool bearsListeners(const AccessibilityBus& bus, const AccessibleElement& program, const QString& toolkit) {
    return !toolkit.isEmpty() && toolkit != u"Qt" && !KnownPrograms::isOffice(program, bus);
}

bool tellsOfParts(const QString& toolkit) { return toolkit == u"Chromium"; }

}  // namespace

AccessibleChanges::AccessibleChanges(Listener listener) : listener_(std::move(listener)) {
    ++count_;
    work_.start([this]() -> Async<> { co_await listen(); });
}

AccessibleChanges::~AccessibleChanges() {
    if (--count_ > 0) return;
    const QDBusConnection bus(AccessibilityBus::connectionName());
    for (const QString& program : programs_) tell(bus, program, false, true);
    // Those made with GTK, Chromium and LibreOffice describe all that comes and goes as long as anybody who has asked
    // them stays on the bus. The last questions are answered by then; later ones connect anew.
    constexpr std::chrono::seconds lastAnswers(5);
    QTimer::singleShot(lastAnswers, [] {
        if (count_ == 0) QDBusConnection::disconnectFromBus(AccessibilityBus::connectionName());
    });
}

Async<bool> AccessibleChanges::listen() {
    const auto find = [](const std::stop_token&) {
        constexpr std::chrono::seconds patience(5);  // the service may have to start first
        return AccessibilityBus(patience, QDeadlineTimer(patience)).programs();
    };
    auto running = co_await inBackground(find).result();
    if (running.error()) co_return false;
    QDBusConnection bus(AccessibilityBus::connectionName());
    bus.connect(registry, {}, objectEvents, u"ChildrenChanged"_s, {u"add"_s}, {}, this, SLOT(welcome(QDBusMessage)));
    for (const auto& [state, meaning] : stateNames()) {
        bus.connect({}, {}, objectEvents, u"StateChanged"_s, {state}, {}, this, SLOT(hear(QDBusMessage)));
    }
    bus.connect({}, {}, objectEvents, cellChange, this, SLOT(hear(QDBusMessage)));
    bus.connect({}, {}, objectEvents, partChange, {u"add"_s}, {}, this, SLOT(hear(QDBusMessage)));
    bus.connect({}, u"/org/freedesktop/DBus/Local"_s, u"org.freedesktop.DBus.Local"_s, u"Disconnected"_s, this,
                SLOT(noteEndOfBus()));
    for (const AccessibleElement& program : running.take()) work_.start(listenTo(program));
    co_return true;
}

void AccessibleChanges::noteEndOfBus() {
    programs_.clear();
    work_.start(listenAgain());
}

/// The service that has ended may answer for another moment, and the next one may not know yet that it was turned on.
Async<> AccessibleChanges::listenAgain() {
    SystemClock clock;
    constexpr int attempts = 20;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        co_await clock.sleep(std::chrono::milliseconds(500));
        if (co_await AccessibilityAccess::enable() && co_await listen()) co_return;
    }
}

Async<> AccessibleChanges::listenTo(AccessibleElement program) {
    const auto ask = [program](const std::stop_token&) {
        constexpr std::chrono::seconds patience(5);  // it may just be starting
        const AccessibilityBus bus(patience, QDeadlineTimer(patience));
        const QString toolkit = bus.toolkitOf(program);
        return bearsListeners(bus, program, toolkit) ? toolkit : QString();
    };
    auto told = co_await inBackground(ask).result();
    const QString toolkit = told.error() ? QString() : told.take();
    if (toolkit.isEmpty()) co_return;
    tell(QDBusConnection(AccessibilityBus::connectionName()), program.program, true, tellsOfParts(toolkit));
    programs_.push_back(program.program);
}

void AccessibleChanges::welcome(const QDBusMessage& event) {
    const auto program = elementIn(event.arguments().value(3).value<QDBusVariant>().variant());
    if (program) work_.start(listenTo(*program));
}

void AccessibleChanges::hear(const QDBusMessage& event) {
    if (event.member() == cellChange || event.member() == partChange) {
        const bool isCell = event.member() == cellChange;
        const auto part = elementIn(event.arguments().value(3).value<QDBusVariant>().variant());
        const State state = isCell ? State::hasKeyboard : State::isShown;
        if (part) listener_({.element = *part, .state = state, .isOn = true, .isInTable = isCell});
        return;
    }
    const auto state = stateNames().find(event.arguments().value(0).toString());
    if (state == stateNames().end()) return;
    const AccessibleChange change{.element = {event.service(), event.path()},
                                  .state = state->second,
                                  .isOn = event.arguments().value(1).toInt() != 0};
    if (change.state == State::hasKeyboard && change.isOn) KnownPrograms::noteKeyboardHolder(change.element);
    listener_(change);
}
