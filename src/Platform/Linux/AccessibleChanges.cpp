#include "Platform/AccessibleChanges.h"

#include "Core/Async/Background.h"
#include "Platform/Linux/AccessibilityBus.h"

#include <map>

using namespace Qt::StringLiterals;

namespace {

using State = AccessibleChange::State;

const std::map<QString, State>& stateNames() {
    static const std::map<QString, State> names{
        {u"focused"_s, State::hasKeyboard}, {u"checked"_s, State::isChecked}, {u"selected"_s, State::isSelected}};
    return names;
}

QDBusMessage toRegistry(const QString& request, const QVariantList& arguments) {
    QDBusMessage message = QDBusMessage::createMethodCall(u"org.a11y.atspi.Registry"_s, u"/org/a11y/atspi/registry"_s,
                                                          u"org.a11y.atspi.Registry"_s, request);
    message.setArguments(arguments);
    return message;
}

}  // namespace

AccessibleChanges::AccessibleChanges(Listener listener) : listener_(std::move(listener)) { work_.start(listen()); }

AccessibleChanges::~AccessibleChanges() {
    QDBusConnection bus(AccessibilityBus::connectionName());
    for (const auto& [state, meaning] : stateNames()) {
        if (bus.isConnected()) bus.send(toRegistry(u"DeregisterEvent"_s, {u"object:state-changed:"_s + state}));
    }
}

Async<> AccessibleChanges::listen() {
    const auto connect = [](const std::stop_token&) {
        constexpr std::chrono::seconds patience(5);  // the service may have to start first
        const AccessibilityBus bus(patience, QDeadlineTimer(patience));
    };
    if ((co_await inBackground(connect).result()).error()) co_return;
    QDBusConnection bus(AccessibilityBus::connectionName());
    for (const auto& [state, meaning] : stateNames()) {
        bus.connect({}, {}, u"org.a11y.atspi.Event.Object"_s, u"StateChanged"_s, {state}, {}, this,
                    SLOT(hear(QDBusMessage)));
        bus.send(toRegistry(u"RegisterEvent"_s, {u"object:state-changed:"_s + state, QStringList(), QString()}));
    }
}

void AccessibleChanges::hear(const QDBusMessage& event) {
    const auto state = stateNames().find(event.arguments().value(0).toString());
    if (state == stateNames().end()) return;
    listener_({{event.service(), event.path()}, state->second, event.arguments().value(1).toInt() != 0});
}
