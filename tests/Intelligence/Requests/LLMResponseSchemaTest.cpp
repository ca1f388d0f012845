#include "Core/Json/JsonText.h"
#include "Intelligence/Requests/LLMResponseSchema.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

std::size_t choicesIn(const JSONValue& schema, const QString& property) {
    const JSONValue& items = *schema.member(u"properties"_s)->member(property)->member(u"items"_s);
    const JSONValue* const choices = items.member(u"enum"_s);
    return choices ? choices->array()->size() : 0;
}

}  // namespace

/// OpenAI counts the choices of all lists together.
TEST(LLMResponseSchemaTest, NeverOffersMoreChoicesThanAllowed) {
    for (const auto& [evidence, sent] : std::map<std::size_t, std::size_t>{{331, 331}, {334, 0}}) {
        const JSONValue references = JSONValue::Object{
            {u"items"_s, JSONValue::Object{{u"enum"_s, JSONValue::Array(evidence, JSONValue(u"E1"_s))}}}};
        const JSONValue kinds =
            JSONValue::Object{{u"items"_s, JSONValue::Object{{u"enum"_s, JSONValue::Array{u"a"_s, u"b"_s}}}}};
        const JSONValue schema = JSONValue::Object{
            {u"properties"_s,
             JSONValue::Object{
                 {u"one"_s, references}, {u"two"_s, references}, {u"three"_s, references}, {u"kinds"_s, kinds}}}};
        const JSONValue accepted = schemaAcceptedBy(LLMEndpointStyle::openAIResponses, schema);
        EXPECT_EQ(choicesIn(accepted, u"one"_s), sent);
        EXPECT_EQ(choicesIn(accepted, u"three"_s), sent);
        EXPECT_EQ(choicesIn(accepted, u"kinds"_s), 2);
        EXPECT_EQ(schemaAcceptedBy(LLMEndpointStyle::anthropicMessages, schema), schema);
    }
}
