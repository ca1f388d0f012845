#include "Bundle/TaskAssembly/Compiler/FirstSchema/StrictShape.h"

#include "Core/Text/Canonical.h"

#include <QStringList>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Check = void (*)(const JSONValue* value, const QString& path);

/// A key that an object must have, and what stands under it.
struct Member {
    QString key;
    Check check;
};

[[noreturn]] void fail(const QString& path, const QString& detail) { throw StrictShapeError(path, detail); }

void requireString(const JSONValue* value, const QString& path) {
    if (!value || !value->string()) fail(path, u"Expected a string."_s);
}

void requireNumber(const JSONValue* value, const QString& path) {
    if (!value || !value->number()) fail(path, u"Expected a number."_s);
}

void requireInteger(const JSONValue* value, const QString& path) {
    const double* number = value ? value->number() : nullptr;
    if (!number || std::round(*number) != *number) fail(path, u"Expected an integer."_s);
}

void requireBoolean(const JSONValue* value, const QString& path) {
    if (!value || !value->boolean()) fail(path, u"Expected a Boolean."_s);
}

template <Check element>
void requireArray(const JSONValue* value, const QString& path) {
    const JSONValue::Array* elements = value ? value->array() : nullptr;
    if (!elements) fail(path, u"Expected an array."_s);
    for (std::size_t i = 0; i < elements->size(); ++i) element(&(*elements)[i], path + u"[%1]"_s.arg(i));
}

QString listed(QStringList keys) {
    if (keys.isEmpty()) return u"[]"_s;
    std::ranges::sort(keys, Text::Less());
    return u"[\""_s + keys.join(u"\", \""_s) + u"\"]"_s;
}

void requireObject(const JSONValue* value, const QString& path, const std::vector<Member>& expected) {
    const JSONValue::Object* members = value ? value->object() : nullptr;
    if (!members) fail(path, u"Expected an object."_s);
    QStringList missing;
    for (const Member& member : expected) {
        if (!members->contains(member.key)) missing.push_back(member.key);
    }
    QStringList extra;
    for (const auto& [key, member] : *members) {
        if (std::ranges::count(expected, key, &Member::key) == 0) extra.push_back(key);
    }
    if (!missing.isEmpty() || !extra.isEmpty()) {
        fail(path,
             u"Object keys must match exactly. Missing: "_s + listed(missing) + u"; extra: "_s + listed(extra) + u'.');
    }
    for (const auto& [key, check] : expected) check(value->member(key), path + u'.' + key);
}

void requireClaim(const JSONValue* value, const QString& path) {
    static const std::vector<Member> members{{u"text"_s, requireString},
                                             {u"evidenceRefs"_s, requireArray<requireString>},
                                             {u"targetRefs"_s, requireArray<requireString>},
                                             {u"confidence"_s, requireNumber}};
    requireObject(value, path, members);
}

void requireWorkflowStep(const JSONValue* value, const QString& path) {
    static const std::vector<Member> members{{u"id"_s, requireString},
                                             {u"order"_s, requireInteger},
                                             {u"label"_s, requireString},
                                             {u"instruction"_s, requireString},
                                             {u"evidenceRefs"_s, requireArray<requireString>},
                                             {u"targetRefs"_s, requireArray<requireString>},
                                             {u"confidence"_s, requireNumber}};
    requireObject(value, path, members);
}

void requireTargetSelection(const JSONValue* value, const QString& path) {
    static const std::vector<Member> members{{u"mode"_s, requireString},
                                             {u"targetRefs"_s, requireArray<requireString>},
                                             {u"evidenceRefs"_s, requireArray<requireString>}};
    requireObject(value, path, members);
}

void requireHistoricalExample(const JSONValue* value, const QString& path) {
    static const std::vector<Member> members{{u"id"_s, requireString}, {u"mustNotRepeat"_s, requireBoolean}};
    requireObject(value, path, members);
}

}  // namespace

void validateStrictShape(const JSONValue& answer) {
    static const std::vector<Member> members{{u"schemaVersion"_s, requireString},
                                             {u"objective"_s, requireClaim},
                                             {u"inputs"_s, requireArray<requireClaim>},
                                             {u"workflow"_s, requireArray<requireWorkflowStep>},
                                             {u"completionCriteria"_s, requireArray<requireClaim>},
                                             {u"targetSelection"_s, requireTargetSelection},
                                             {u"historicalExamplesToExclude"_s, requireArray<requireHistoricalExample>},
                                             {u"confirmationGates"_s, requireArray<requireString>},
                                             {u"unknowns"_s, requireArray<requireClaim>}};
    requireObject(&answer, u"$"_s, members);
}

}  // namespace SemanticTaskCompiler
