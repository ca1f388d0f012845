#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(SemanticActions, AreToldByTypeSchemaAndKey) {
    const std::tuple<QString, QByteArray, std::optional<QString>> cases[] = {
        {u"pointer.click"_s, "{}", u"pointer.click"_s},
        {u"focus.point"_s, R"({"actionType": "mark"})", u"mark"_s},
        {u"search.submitted"_s, R"({"kind": "search", "actionType": "mark"})", u"search"_s},
        {u"app.custom"_s, R"({"schema": "semantic.action", "kind": 5})", u"app.custom"_s},
        {u"app.custom"_s, R"({"kind": "search"})", std::nullopt},
        {u"context.snapshot"_s, "{}", std::nullopt},
        {u"input.key"_s, R"({"key": "ESCAPE"})", u"dismiss-or-cancel"_s},
        {u"input.key"_s, R"({"key": "Page-Down", "kind": "typed"})", u"navigation"_s},
        {u"input.key"_s, R"({"key": "a", "schema": "semantic.action"})", std::nullopt},
        {u"keyboard.down"_s, R"({"key": "escape", "schema": "semantic.action"})", std::nullopt},
        {u"screen.visible-state"_s, R"({"kind": "other"})", u"visible-state-observation"_s},
    };
    std::vector<QString> failures;
    for (const auto& [type, payload, kind] : cases) {
        const SessionEvent recorded = event(1, type, payload);
        EXPECT_EQ(SemanticActions::isAction(recorded), kind.has_value()) << payload.toStdString();
        if (kind) EXPECT_EQ(SemanticActions::of(recorded, failures).kind, kind) << payload.toStdString();
    }
    EXPECT_THAT(failures, IsEmpty());
}

TEST(SemanticActions, HoldNoTypedText) {
    std::vector<QString> failures;
    const QByteArray payload = R"({"actionId": "x", "kind": "paste", "trigger": "Command-V", "status": "attempted",
                                   "attributes": {"status": "old", "typed_text": "secret", "modifiers": ["control"]}})";
    SessionEvent recorded = event(1, u"semantic.action"_s, payload);
    recorded.source = CaptureChannel::interaction;
    EXPECT_EQ(SemanticActions::of(recorded, failures).attributes,
              fromJson<JSONValue::Object>(R"({"status": "attempted", "modifiers": ["control"]})"_ba));
    recorded.source = CaptureChannel::clipboard;
    EXPECT_TRUE(SemanticActions::of(recorded, failures).attributes.contains(u"trigger"_s));
}

TEST(SemanticActions, SurviveDamagedFields) {
    SessionEvent recorded = event(1, u"semantic.action"_s, R"({"id": "x", "status": "attempted", "attributes": "none",
        "evidenceAssetRefs": [], "targetLocatorRefs": ["a", 5, "b"], "inputAssetRefs": null})");
    recorded.assetRefs = {u"screen-1"_s};
    std::vector<QString> failures;
    const BundleSemanticAction action = SemanticActions::of(recorded, failures);
    EXPECT_EQ(action.attributes, fromJson<JSONValue::Object>(R"({"status": "attempted"})"_ba));
    EXPECT_THAT(action.evidenceAssetRefs, IsEmpty());
    EXPECT_THAT(action.targetLocatorRefs, ElementsAre(u"a"_s, u"b"_s));
    const QString name = u"Event %1 field "_s.arg(uuidText(id(1)));
    EXPECT_THAT(failures, ElementsAre(u"Semantic action x has non-object attributes"_s,
                                      name + u"targetLocatorRefs[1] must be a string"_s,
                                      name + u"inputAssetRefs must be an array of strings"_s));
}
