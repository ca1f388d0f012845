#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/RecordedNames.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/SemanticHint.h"
#include "Core/Text/Characters.h"
#include "Core/Text/Folding.h"
#include "Core/Text/Regex.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Code = Issue::Code;
using Refs = std::vector<QString>;

/// The evidence refs of a claim or step, and the path of the claim.
struct Citation {
    QString path;
    const Refs& refs;
};

std::vector<Citation> citations(const Candidate& candidate) {
    std::vector<Citation> all{{u"$.objective"_s, candidate.objective.evidenceRefs}};
    const auto add = [&](const QString& path, const auto& claims) {
        for (std::size_t i = 0; i < claims.size(); ++i)
            all.push_back({path + u"[%1]"_s.arg(i), claims[i].evidenceRefs});
    };
    add(u"$.inputs"_s, candidate.inputs);
    add(u"$.workflow"_s, candidate.workflow);
    add(u"$.completionCriteria"_s, candidate.completionCriteria);
    add(u"$.unknowns"_s, candidate.unknowns);
    return all;
}

/// The evidence that these refs cite, without unknown refs.
std::vector<Input::Evidence> cited(const Refs& refs, const Input& input) {
    std::vector<Input::Evidence> items;
    for (const QString& ref : refs) {
        const auto item = std::ranges::find(input.evidence, ref, &Input::Evidence::ref);
        if (item != input.evidence.end()) items.push_back(*item);
    }
    return items;
}

bool hasRole(const Input::Evidence& item, QStringView role) { return item.kind.contains(role); }

/// What names a person, a conversation or a document that was recorded.
bool namesSpecificTarget(const QString& targetKind) {
    static const QStringList kinds{u"person"_s,   u"recipient"_s, u"contact"_s, u"conversation"_s, u"chat"_s,
                                   u"document"_s, u"account"_s,   u"file"_s,    u"url"_s,          u"channel"_s};
    const QString kind = targetKind.toLower();
    return std::ranges::any_of(kinds, [&](const QString& word) { return kind.contains(word); });
}

bool isGenericWord(const QString& name) {
    static const QStringList words{
        u"这个人"_s, u"那个人"_s, u"某个人"_s, u"这个群"_s, u"那个群"_s, u"新群"_s, u"新对话"_s, u"新消息"_s, u"对方"_s,
        u"用户"_s,   u"联系人"_s, u"收件人"_s, u"同事"_s,   u"负责人"_s, u"客户"_s, u"群主"_s,   u"成员"_s,   u"个人"_s,
        u"我的"_s,   u"你的"_s,   u"他的"_s,   u"她的"_s,   u"这个"_s,   u"那个"_s, u"一位"_s,   u"某个"_s};
    return words.contains(name);
}

std::set<QString> recordedSpecificTokens(const Input& input) {
    std::set<QString> tokens(input.localHistoricalTargetTokens.begin(), input.localHistoricalTargetTokens.end());
    for (const Input::AllowedTarget& target : input.allowedTargets) {
        if (!namesSpecificTarget(target.kind)) continue;
        for (const QString& text : {target.value, target.displayName.value_or(QString())}) {
            const QString name = Text::trimmed(text);
            if (Text::hasMoreCharactersThan(name, 1) && !isGenericWord(name)) tokens.insert(name);
        }
    }
    for (const Input::Evidence& item : input.evidence) {
        if (!item.kind.contains(u"transcript")) continue;
        for (const QString& name : spokenTargetNames(item.content)) {
            if (!isGenericWord(name)) tokens.insert(name);
        }
    }
    return tokens;
}

struct Application {
    QString name;
    Regex pattern;
};

const std::vector<Application>& knownApplications() {
    static const auto application = [](const QString& name, QStringView pattern) {
        return Application{name, Regex(pattern, Qt::CaseInsensitive)};
    };
    static const std::vector<Application> all{application(u"WPS"_s, u"\\bWPS\\b"),
                                              application(u"ChatGPT"_s, u"\\bChatGPT\\b"),
                                              application(u"Codex"_s, u"\\bCodex\\b"),
                                              application(u"Cursor"_s, u"\\bCursor\\b"),
                                              application(u"DeepSeek"_s, u"\\bDeepSeek\\b"),
                                              application(u"Claude"_s, u"\\bClaude\\b"),
                                              application(u"Gemini"_s, u"\\bGemini\\b"),
                                              application(u"Notion"_s, u"\\bNotion\\b"),
                                              application(u"Slack"_s, u"\\bSlack\\b"),
                                              application(u"Teams"_s, u"\\bTeams\\b"),
                                              application(u"微信"_s, u"微信"),
                                              application(u"QQ"_s, u"\\bQQ\\b"),
                                              application(u"飞书"_s, u"飞书|\\bLark\\b"),
                                              application(u"钉钉"_s, u"钉钉|\\bDingTalk\\b")};
    return all;
}

}  // namespace

void validateEvidenceRoleContract(const Candidate& candidate, const Input& input, Issues& issues) {
    const auto isBound = [&](const Input::Evidence& adjacent) {
        return std::ranges::any_of(input.evidence, [&](const Input::Evidence& item) {
            return isHint(item) && item.content.contains(adjacent.ref);
        });
    };
    const auto add = [&](Code code, const QString& path, const QString& detail) {
        issues.push_back({code, path + u".evidenceRefs"_s, detail});
    };
    if (std::ranges::none_of(cited(candidate.objective.evidenceRefs, input),
                             [](const auto& item) { return hasRole(item, u"role=intent-bearing"); })) {
        add(Code::missingEvidenceReference, u"$.objective"_s,
            u"The objective must cite at least one intent-bearing transcript evidence ref."_s);
    }
    for (const auto& [path, refs] : citations(candidate)) {
        const std::vector<Input::Evidence> items = cited(refs, input);
        if (std::ranges::any_of(items, isHint)) {
            add(Code::missingEvidenceReference, path,
                u"A deterministic semantic hint is not factual evidence; cite its original source refs."_s);
        }
        if (std::ranges::any_of(items, [](const auto& item) { return hasRole(item, u"role=unclassified-context"); })) {
            add(Code::missingEvidenceReference, path,
                u"Unclassified transcript context cannot support a user-visible claim."_s);
        }
        for (const Input::Evidence& item : items) {
            if (hasRole(item, u"role=adjacent-context") && !isBound(item)) {
                add(Code::missingEvidenceReference, path,
                    u"Adjacent context requires a deterministic relation bound to that adjacent source ref; unrelated "
                    u"intent evidence cannot wash it into the task."_s);
            }
        }
        if (input.requiresNewInstance && !refs.empty() && items.size() == refs.size() &&
            std::ranges::all_of(items, [](const auto& item) { return item.kind == u"observed-target-locator"; })) {
            add(Code::targetSelectionViolation, path,
                u"A recorded target locator cannot be the sole support for a new-instance claim."_s);
        }
    }
}

void validateApplicationAndGateBoundaries(const Candidate& candidate, const Input& input, Issues& issues) {
    const std::vector<VisibleText> values = userVisibleValues(candidate);
    for (const QString& gate : input.requiredConfirmationGates) {
        if (!gate.contains(u'-')) continue;
        for (const auto& [path, text] : values) {
            if (Text::foldCase(text).contains(Text::foldCase(gate))) {
                issues.push_back({Code::semanticCoverageViolation, path,
                                  u"Internal confirmation gate identifiers must not appear in user-visible text."_s});
            }
        }
    }
    QStringList contents;
    for (const Input::Evidence& item : input.evidence) contents.push_back(item.content);
    const QString source = contents.join(u'\n');
    for (const auto& [name, pattern] : knownApplications()) {
        if (pattern.isIn(source)) continue;
        for (const auto& [path, text] : values) {
            if (pattern.isIn(text)) {
                issues.push_back({Code::semanticCoverageViolation, path,
                                  u"User-visible text names unsupported application "_s + name + u'.'});
            }
        }
    }
}

void validateRecordedTargetReuse(const Candidate& candidate, const Input& input, Issues& issues) {
    const std::set<QString> tokens = recordedSpecificTokens(input);
    for (const auto& [path, text] : userVisibleValues(candidate)) {
        const auto token = std::ranges::find_if(tokens, [&](const QString& name) { return text.contains(name); });
        if (token != tokens.end()) {
            issues.push_back({Code::historicalConstraintViolation, path,
                              u"A new-instance task must not reuse recorded target token: "_s + *token});
        }
    }
}

}  // namespace SemanticTaskCompiler
