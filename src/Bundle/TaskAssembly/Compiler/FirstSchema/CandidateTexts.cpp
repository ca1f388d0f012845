#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateTexts.h"

#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Core/Text/WhiteSpace.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

QString localizedConfirmationGate(const QString& gate) {
    static const QHash<QString, QString> labels{{u"vantle-message-send"_s, u"发送栖递消息"_s},
                                                {u"login"_s, u"登录"_s},
                                                {u"system-permission"_s, u"系统权限"_s},
                                                {u"payment"_s, u"付款"_s},
                                                {u"identity-verification"_s, u"身份验证"_s},
                                                {u"public-representation-or-publication"_s, u"对外表态或公开发布"_s},
                                                {u"final-submission"_s, u"最终提交"_s},
                                                {u"irreversible-external-write"_s, u"不可逆的外部写入"_s}};
    return labels.value(gate, gate);
}

QString joined(const std::vector<Candidate::Claim>& claims) {
    QStringList texts;
    for (const Candidate::Claim& claim : claims) texts.push_back(claim.text);
    return texts.join(u'；');
}

}  // namespace

QString renderTaskInstruction(const Candidate& candidate) {
    QStringList paragraphs{Text::trimmed(candidate.objective.text)};
    if (!candidate.inputs.empty()) paragraphs.push_back(u"输入："_s + joined(candidate.inputs));
    if (!candidate.completionCriteria.empty()) {
        paragraphs.push_back(u"完成："_s + joined(candidate.completionCriteria));
    }
    if (!candidate.historicalExamplesToExclude.empty()) paragraphs.push_back(u"不要重复录制中的历史示例。"_s);
    if (!candidate.confirmationGates.empty()) {
        QStringList gates;
        for (const QString& gate : candidate.confirmationGates) gates.push_back(localizedConfirmationGate(gate));
        paragraphs.push_back(u"以下操作仍需用户确认："_s + gates.join(u'、'));
    }
    return paragraphs.join(u"\n\n"_s);
}

QString renderWorkflow(const Candidate& candidate) {
    QStringList steps;
    for (const Candidate::WorkflowStep& step : candidate.workflow) {
        steps.push_back(QString::number(step.order) + u". "_s + Text::trimmed(step.label) + u'\n' +
                        Text::trimmed(step.instruction));
    }
    if (!steps.isEmpty() && hasGatedActions(candidate.confirmationGates)) {
        steps.back() +=
            u"\n如果下一步将发送消息或进行最终提交，必须在操作前停下，等待用户明确确认；不要自动发送或提交。";
    }
    return steps.join(u"\n\n"_s);
}

}  // namespace SemanticTaskCompiler
