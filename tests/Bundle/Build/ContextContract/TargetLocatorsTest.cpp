#include "Bundle/Build/ContextContract/TargetLocators.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const QString eventID = uuidText(id(1));

/// "id: kind value" of each.
std::vector<QString> locatorsOf(const QString& type, const QByteArray& payload) {
    std::vector<QString> failures;
    std::vector<QString> texts;
    for (const BundleTargetLocator& locator : TargetLocators::of(event(1, type, payload), failures)) {
        texts.push_back(u"%1: %2 %3"_s.arg(locator.id, locator.kind, locator.value));
    }
    EXPECT_THAT(failures, IsEmpty());
    return texts;
}

}  // namespace

TEST(TargetLocators, ComeFromListsAndFromWellKnownFields) {
    EXPECT_THAT(
        locatorsOf(u"file.opened"_s, R"({
                    "targetLocators": [{"id": "", "kind": "file-path", "value": "/a"}, "no object",
                                       {"locatorId": "x", "kind": "url", "value": "b:"}],
                    "targetLocator": {"kind": "k", "value": "v"},
                    "documentPath": "/a", "filePath": "/a", "workspacePath": "", "url": "c:", "conversationID": 7})"),
        ElementsAre(u": file-path /a"_s, u"x: url b:"_s, u"locator-%1-3: k v"_s.arg(eventID),
                    u"locator-%1-filePath: file.path /a"_s.arg(eventID), u"locator-%1-url: url c:"_s.arg(eventID)));
    EXPECT_THAT(locatorsOf(u"target.locator"_s, R"({"kind": "k", "value": "v"})"),
                ElementsAre(u"locator-%1-1: k v"_s.arg(eventID)));
    EXPECT_THAT(locatorsOf(u"file.opened"_s,
                           R"({"schema": "target.locator", "kind": "url", "value": "é:", "url": "e\u0301:"})"),
                ElementsAre(u"locator-%1-1: url é:"_s.arg(eventID)));
}

TEST(TargetLocators, KeepWhatElseIsKnownAsAttributes) {
    std::vector<QString> failures;
    const auto locators = TargetLocators::of(event(1, u"target.locator"_s, R"({
        "id": "x", "kind": "k", "value": "v", "displayName": 5, "strength": "strong", "field": 1,
        "attributes": {"strength": "weak", "source": "capture-time"}})"),
                                             failures);
    ASSERT_EQ(locators.size(), 1);
    EXPECT_EQ(locators[0].displayName, std::nullopt);
    EXPECT_EQ(locators[0].attributes,
              fromJson<JSONValue::Object>(R"({"strength": "strong", "source": "capture-time", "field": 1})"_ba));
}

TEST(TargetLocators, NeedAKindAndAValue) {
    std::vector<QString> failures;
    const auto locators = TargetLocators::of(event(1, u"file.opened"_s, R"({"targetLocators": [
        {"kind": "", "value": "v"}, {"kind": "k", "value": 5}, {"kind": "k", "value": "v"}]})"),
                                             failures);
    ASSERT_EQ(locators.size(), 1);
    EXPECT_EQ(locators[0].id, u"locator-%1-3"_s.arg(eventID));
    const QString failure = u"Target locator on event %1 is missing kind or value"_s.arg(eventID);
    EXPECT_THAT(failures, ElementsAre(failure, failure));
}
