#include "Bundle/Build/BundlePrivacyFilter.h"
#include "Core/Json/JsonRecord.h"
#include "Support/Printing.h"

#include <QCoreApplication>

#include <gmock/gmock.h>

using namespace BundlePrivacyFilter;
using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

JSONValue::Object object(const QByteArray& json) { return fromJson<JSONValue::Object>(json); }

SessionEvent event(const QString& type, const QByteArray& payload = "{}", const std::optional<QString>& context = {}) {
    return {.type = type, .contextRef = context, .payload = object(payload)};
}

VantleBundleBuildRequest recording(const std::vector<SessionEvent>& events) {
    VantleBundleBuildRequest request{.events = events};
    request.session.startedAt = std::chrono::system_clock::now();
    request.contexts = {{.id = u"other"_s, .bundleIdentifier = u"org.gnome.TextEditor"_s},
                        {.id = u"own"_s, .bundleIdentifier = u"APP.Brivanta.Mac.Helper"_s},
                        {.id = u"unnamed"_s, .bundleIdentifier = u""_s}};
    return request;
}

std::vector<QString> keptTypes(const VantleBundleBuildRequest& request) {
    std::vector<QString> types;
    for (const SessionEvent& event : privacyFilteredRequest(request).events) types.push_back(event.type);
    return types;
}

}  // namespace

TEST(BundlePrivacyFilter, RemovesFieldsForTypedTextAtAnyDepth) {
    const JSONValue::Object payload = object(R"({
        "kind": "copy", "keyboard": "us", "textItems": [{"Text": "secret", "confidence": 1}, [{"key-code": 4}], "text"],
        "KEY_CODE": 4, "Typed Text": "secret", "query": "secret", "trigger": "command-c",
        "nested": {"deep": {"virtual.key": 1, "Trigger": {"x": 1}}}})");

    EXPECT_EQ(privacyFilteredPayload(payload, false), object(R"({
        "kind": "copy", "keyboard": "us", "textItems": [{"confidence": 1}, [{}], "text"],
        "trigger": "command-c", "nested": {"deep": {"Trigger": {"x": 1}}}})"));
    EXPECT_EQ(privacyFilteredPayload(payload, true), object(R"({
        "kind": "copy", "keyboard": "us", "textItems": [{"confidence": 1}, [{}], "text"], "nested": {"deep": {}}})"));
}

TEST(BundlePrivacyFilter, RemovesTheTriggerOfKeyPressesOnly) {
    const auto filtered = privacyFilteredRequest(
        recording({event(u"input.key"_s, R"({"trigger": "a"})"), event(u"pointer.click"_s, R"({"trigger": "a"})")}));
    EXPECT_THAT(filtered.events.at(0).payload, IsEmpty());
    EXPECT_EQ(filtered.events.at(1).payload, object(R"({"trigger": "a"})"));
}

TEST(BundlePrivacyFilter, LeavesOutKeyPressesAndThisApplication) {
    const QByteArray ownProcess = QByteArray::number(QCoreApplication::applicationPid());
    const auto withProcess = [&](const char* payload) { return QByteArray(payload).replace("OWN", ownProcess); };

    VantleBundleBuildRequest request = recording({
        event(u"keyboard.down"_s),
        event(u"kept.1"_s, "{}", u"other"_s),
        event(u"own.context"_s, "{}", u"own"_s),
        event(u"own.target"_s, R"({"targetBundleIdentifier": "app.brivanta.mac"})", u"other"_s),
        event(u"own.process"_s, withProcess(R"({"targetPid": OWN})")),
        event(u"own.process"_s, withProcess(R"({"processIdentifier": OWN.5})")),
        event(u"kept.2"_s, withProcess(R"({"processIdentifier": "OWN", "bundleIdentifier": 1, "targetPID": 1e300})")),
        event(u"kept.3"_s, "{}", u"unnamed"_s),
    });
    EXPECT_THAT(keptTypes(request), ElementsAre(u"kept.1"_s, u"kept.2"_s, u"kept.3"_s));

    std::vector<QString> contexts;
    for (const ContextSnapshot& context : privacyFilteredRequest(request).contexts) contexts.push_back(context.id);
    EXPECT_THAT(contexts, ElementsAre(u"other"_s, u"unnamed"_s));
}

TEST(BundlePrivacyFilter, KeepsOtherProgramsThatOnceHadThisProcessIdentifier) {
    const QByteArray ownProcess = QByteArray::number(QCoreApplication::applicationPid());
    VantleBundleBuildRequest request = recording({event(u"kept"_s, "{\"targetPid\": " + ownProcess + "}")});
    request.session.startedAt -= std::chrono::hours(24);
    EXPECT_THAT(keptTypes(request), ElementsAre(u"kept"_s));
}
