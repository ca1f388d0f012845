#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHint.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {

bool isHint(const Input::Evidence& item) { return item.kind.startsWith(hintKind); }

std::optional<QString> hintAttribute(const QString& name, const QString& kind) {
    for (const QString& attribute : kind.split(u';')) {
        if (attribute.startsWith(name + u'=')) return attribute.mid(name.size() + 1);
    }
    return std::nullopt;
}

std::optional<QString> hintType(const QString& kind) { return hintAttribute(u"type"_s, kind); }

std::set<QString> originalSourceRefs(const Input::Evidence& hint, const Input& input) {
    QStringList refs;
    for (const Input::Evidence& item : input.evidence) {
        if (item.ref != hint.ref) refs.push_back(item.ref);
    }
    std::ranges::stable_sort(refs, std::greater(), &QString::size);
    QString content = hint.content;
    std::set<QString> named;
    for (const QString& ref : refs) {
        if (!content.contains(ref)) continue;
        named.insert(ref);
        content.replace(ref, u"\n"_s);  // so that no shorter one is found inside it
    }
    return named;
}

}  // namespace SemanticTaskCompiler
