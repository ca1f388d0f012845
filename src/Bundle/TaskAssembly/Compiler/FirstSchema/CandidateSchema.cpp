#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateSchema.h"

#include "Core/Models/Semantic/SemanticTaskCandidate.h"

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Object = JSONValue::Object;

JSONValue type(const QString& name) { return Object{{u"type"_s, name}}; }

JSONValue array(const JSONValue& items, Object bounds = {}) {
    bounds[u"type"_s] = u"array"_s;
    bounds[u"items"_s] = items;
    return bounds;
}

struct Property {
    QString name;
    JSONValue schema;
};

/// Every property is required, in the order given, and there are no others.
Object object(const std::vector<Property>& properties) {
    JSONValue::Array names;
    Object schemas;
    for (const auto& [name, schema] : properties) {
        names.push_back(name);
        schemas[name] = schema;
    }
    return {{u"type"_s, u"object"_s},
            {u"additionalProperties"_s, false},
            {u"required"_s, names},
            {u"properties"_s, schemas}};
}

JSONValue makeSchema() {
    const JSONValue text = type(u"string"_s);
    const JSONValue refs = array(text);
    const JSONValue confidence = Object{{u"type"_s, u"number"_s}, {u"minimum"_s, 0}, {u"maximum"_s, 1}};
    const JSONValue claim =
        object({{u"text"_s, text}, {u"evidenceRefs"_s, refs}, {u"targetRefs"_s, refs}, {u"confidence"_s, confidence}});
    const JSONValue step = object({{u"id"_s, text},
                                   {u"order"_s, Object{{u"type"_s, u"integer"_s}, {u"minimum"_s, 1}}},
                                   {u"label"_s, text},
                                   {u"instruction"_s, text},
                                   {u"evidenceRefs"_s, refs},
                                   {u"targetRefs"_s, refs},
                                   {u"confidence"_s, confidence}});
    const JSONValue::Array modes{rawValue(Candidate::TargetSelectionMode::runtimeSelectedNewInstance),
                                 rawValue(Candidate::TargetSelectionMode::observedTarget)};
    const JSONValue selection = object({{u"mode"_s, Object{{u"type"_s, u"string"_s}, {u"enum"_s, modes}}},
                                        {u"targetRefs"_s, refs},
                                        {u"evidenceRefs"_s, refs}});
    const JSONValue example = object({{u"id"_s, text}, {u"mustNotRepeat"_s, type(u"boolean"_s)}});
    const JSONValue version = Object{{u"type"_s, u"string"_s}, {u"const"_s, QString(candidateSchemaV1)}};
    Object schema = object({{u"schemaVersion"_s, version},
                            {u"objective"_s, claim},
                            {u"inputs"_s, array(claim, {{u"maxItems"_s, 3}})},
                            {u"workflow"_s, array(step, {{u"minItems"_s, 1}, {u"maxItems"_s, 5}})},
                            {u"completionCriteria"_s, array(claim, {{u"minItems"_s, 1}, {u"maxItems"_s, 4}})},
                            {u"targetSelection"_s, selection},
                            {u"historicalExamplesToExclude"_s, array(example)},
                            {u"confirmationGates"_s, refs},
                            {u"unknowns"_s, array(claim, {{u"maxItems"_s, 2}})}});
    schema[u"$schema"_s] = u"https://json-schema.org/draft/2020-12/schema"_s;
    return schema;
}

}  // namespace

const JSONValue& candidateJSONSchema() {
    static const JSONValue schema = makeSchema();
    return schema;
}

}  // namespace SemanticTaskCompiler
