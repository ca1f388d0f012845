#include "Platform/Linux/AccessibilityBus.h"

#include "Platform/Linux/BusAnswer.h"
#include "Platform/Linux/UnlistedMenus.h"

#include <QDBusObjectPath>
#include <QDBusVariant>

#include <mutex>

using namespace Qt::StringLiterals;

namespace {

const QString accessible = u"org.a11y.atspi.Accessible"_s;
const QString registry = u"org.a11y.atspi.Registry"_s;
/// The services of the desktop may have to start first; only the deadline limits them.
constexpr std::chrono::hours patience{1};
const QString properties = u"org.freedesktop.DBus.Properties"_s;

std::optional<AccessibleElement> readElement(const QDBusArgument& answer) {
    AccessibleElement element;
    QDBusObjectPath path;
    answer.beginStructure();
    answer >> element.program >> path;
    answer.endStructure();
    element.path = path.path();
    if (element.path.isEmpty() || element.path.endsWith(u"/null")) return std::nullopt;
    UnlistedMenus::noteNamed(element);
    return element;
}

std::vector<AccessibleElement> readElements(const QDBusArgument& answer) {
    std::vector<AccessibleElement> elements;
    answer.beginArray();
    while (!answer.atEnd()) {
        if (auto element = readElement(answer)) elements.push_back(std::move(*element));
    }
    answer.endArray();
    return elements;
}

}  // namespace

std::optional<QDBusArgument> argumentIn(const QVariant& answer, const QString& signature) {
    if (!answer.canConvert<QDBusArgument>()) return std::nullopt;
    const auto argument = answer.value<QDBusArgument>();
    return argument.currentSignature() == signature ? std::optional(argument) : std::nullopt;
}

std::optional<AccessibleElement> elementIn(const QVariant& answer) {
    const auto argument = argumentIn(answer, u"(so)"_s);
    return argument ? readElement(*argument) : std::nullopt;
}

std::vector<AccessibleElement> elementsIn(const QVariant& answer) {
    const auto list = argumentIn(answer, u"a(so)"_s);
    return list ? readElements(*list) : std::vector<AccessibleElement>();
}

AccessibilityBus::AccessibilityBus(std::chrono::milliseconds answerLimit, QDeadlineTimer deadline)
    : answerLimit_(answerLimit), deadline_(deadline), bus_(connect()) {}

QDBusConnection AccessibilityBus::connect() const {
    const auto askService = [this](const QString& interface, const QString& question, const QVariantList& arguments) {
        QDBusMessage message =
            QDBusMessage::createMethodCall(u"org.a11y.Bus"_s, u"/org/a11y/bus"_s, interface, question);
        message.setArguments(arguments);
        const QDBusMessage answer = call(QDBusConnection::sessionBus(), message, patience);
        if (answer.type() != QDBusMessage::ReplyMessage) throw AccessibilityError(AccessibilityError::Kind::disabled);
        return answer.arguments().value(0);
    };
    const QVariant isEnabled = askService(properties, u"Get"_s, {u"org.a11y.Status"_s, u"IsEnabled"_s});
    if (!isEnabled.value<QDBusVariant>().variant().toBool()) {
        throw AccessibilityError(AccessibilityError::Kind::disabled);
    }

    const QString name = connectionName();
    if (QDBusConnection bus(name); bus.isConnected()) return bus;
    const QString address = askService(u"org.a11y.Bus"_s, u"GetAddress"_s, {}).toString();
    // Others may be connecting as well, and would take away the connection that was just made.
    static std::mutex mutex;
    const std::scoped_lock lock(mutex);
    QDBusConnection bus(name);
    if (bus.isConnected()) return bus;
    QDBusConnection::disconnectFromBus(name);
    bus = QDBusConnection::connectToBus(address, name);
    if (!bus.isConnected()) throw AccessibilityError(AccessibilityError::Kind::disabled);
    return bus;
}

QDBusMessage AccessibilityBus::call(const QDBusConnection& bus, const QDBusMessage& question,
                                    std::chrono::milliseconds limit) const {
    return callAll(bus, {question}, limit).front();
}

std::vector<QDBusMessage> AccessibilityBus::callAll(const QDBusConnection& bus,
                                                    const std::vector<QDBusMessage>& questions,
                                                    std::chrono::milliseconds limit) const {
    if (deadline_.hasExpired()) throw AccessibilityError(AccessibilityError::Kind::outOfTime);
    const auto timeoutMs = std::min<qint64>(limit.count(), std::max<qint64>(deadline_.remainingTime(), 1));
    std::vector<QDBusMessage> answers = awaitBusAnswers(bus, questions, static_cast<int>(timeoutMs));
    if (deadline_.hasExpired()) throw AccessibilityError(AccessibilityError::Kind::outOfTime);
    return answers;
}

QVariant AccessibilityBus::ask(const AccessibleElement& element, const QString& interface, const QString& question,
                               const QVariantList& arguments) const {
    QDBusMessage message = QDBusMessage::createMethodCall(element.program, element.path, interface, question);
    message.setArguments(arguments);
    const QDBusMessage answer = call(bus_, message, element.program == registry ? patience : answerLimit_);
    if (answer.type() == QDBusMessage::ReplyMessage) return answer.arguments().value(0);
    const bool isSilent = QDBusError(answer).type() == QDBusError::NoReply;
    throw AccessibilityError(isSilent ? AccessibilityError::Kind::silent : AccessibilityError::Kind::failed);
}

std::vector<QVariant> AccessibilityBus::askAll(const std::vector<Question>& questions) const {
    std::vector<QDBusMessage> messages;
    for (const auto& [element, interface, name, arguments] : questions) {
        messages.push_back(QDBusMessage::createMethodCall(element.program, element.path, interface, name));
        messages.back().setArguments(arguments);
    }
    std::vector<QVariant> answers;
    for (const QDBusMessage& answer : callAll(bus_, messages, answerLimit_)) {
        const bool isAnswered = answer.type() == QDBusMessage::ReplyMessage;
        answers.push_back(isAnswered ? answer.arguments().value(0) : QVariant());
    }
    return answers;
}

QVariant AccessibilityBus::property(const AccessibleElement& element, const QString& interface,
                                    const QString& name) const {
    return ask(element, properties, u"Get"_s, {interface, name}).value<QDBusVariant>().variant();
}

std::vector<AccessibleElement> AccessibilityBus::programs() const {
    return children({registry, u"/org/a11y/atspi/accessible/root"_s});
}

std::vector<AccessibleElement> AccessibilityBus::children(const AccessibleElement& element) const {
    // Some office programs list all cells of a spreadsheet, even those that were never used, until they crash.
    constexpr int most = 10'000;
    const int count = property(element, accessible, u"ChildCount"_s).toInt();
    if (count > most) return {};
    std::vector<AccessibleElement> children = elementsIn(ask(element, accessible, u"GetChildren"_s));
    // What another program shows inside a window, such as the pages of some browsers, is missing from the list.
    if (!children.empty() || count < 1) return children;
    if (auto child = elementIn(ask(element, accessible, u"GetChildAtIndex"_s, {0}))) children.push_back(*child);
    return children;
}

std::vector<AccessibleElement> AccessibilityBus::related(const AccessibleElement& element, Relation wanted) const {
    const auto relations = argumentIn(ask(element, accessible, u"GetRelationSet"_s), u"a(ua(so))"_s);
    if (!relations) return {};
    std::vector<AccessibleElement> related;
    relations->beginArray();
    while (!relations->atEnd()) {
        uint relation = 0;
        relations->beginStructure();
        *relations >> relation;
        const std::vector<AccessibleElement> elements = readElements(*relations);
        relations->endStructure();
        if (relation == static_cast<uint>(wanted)) related = elements;
    }
    relations->endArray();
    return related;
}

std::optional<QString> AccessibilityBus::toolkitOf(const QString& program) const {
    const AccessibleElement root{program, u"/org/a11y/atspi/accessible/root"_s};
    return ifAnswered([&] { return property(root, u"org.a11y.atspi.Application"_s, u"ToolkitName"_s).toString(); });
}

qint32 AccessibilityBus::processOf(const QString& program) const {
    const AccessibleElement bus{u"org.freedesktop.DBus"_s, u"/org/freedesktop/DBus"_s};
    return ask(bus, u"org.freedesktop.DBus"_s, u"GetConnectionUnixProcessID"_s, {program}).toInt();
}
