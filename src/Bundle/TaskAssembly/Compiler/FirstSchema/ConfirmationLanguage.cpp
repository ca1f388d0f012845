#include "Bundle/TaskAssembly/Compiler/FirstSchema/CandidateValidation.h"
#include "Bundle/TaskAssembly/Compiler/FirstSchema/RoundTripStages.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

/// Actions that wait for the user's confirmation, in the order of their gates below.
enum class GatedActionKind {
    finalMessage,
    submission,
    publication,
    payment,
    login,
    permissionGrant,
    identityVerification,
    irreversibleWrite,
};
constexpr std::array gateIdentifiers{
    u"vantle-message-send", u"final-submission",      u"public-representation-or-publication", u"payment", u"login",
    u"system-permission",   u"identity-verification", u"irreversible-external-write"};

std::set<GatedActionKind> requiredGatedActions(const std::vector<QString>& confirmationGates) {
    std::set<GatedActionKind> kinds;
    for (const QString& gate : confirmationGates) {
        for (std::size_t i = 0; i < gateIdentifiers.size(); ++i) {
            if (gate.toLower() == gateIdentifiers[i]) kinds.insert(static_cast<GatedActionKind>(i));
        }
    }
    return kinds;
}

/// Handing material to the user's own assistant is no message to anybody.
bool mentionsFinalMessage(const QString& text) {
    static const Regex counterpart(
        u"(?:发送|发出|发给|转给).{0,16}(?:对方|联系人|群|客户|收件人|负责人)"
        u"|(?:把|将).{0,20}(?:回复|消息|邮件).{0,10}(?:发送|发出|发给|转给)"
        u"|(?:然后|之后|随后|再).{0,16}(?:发送|发出|发给|转给).{0,10}(?:回复|消息|邮件)",
        Qt::CaseInsensitive);
    static const Regex handover(
        u"(?:发送|发给|交给|提供给|提交给).{0,20}(?:AI|人工智能|大模型|模型).{0,28}(?:分析|判断|决定|询问"
        u"|建议|审阅|检查|理解|评估|总结|提炼|提取|生成|起草)"
        u"|(?:send|provide|pass).{0,32}(?:AI|model).{0,32}(?:analy|judge|decide|ask|advice|review|draft)",
        Qt::CaseInsensitive);
    static const Regex sendThenConfirm(
        u"(?:发送|发出|发给|转给).{0,32}(?:后再|之后再|然后|随后|再).{0,24}(?:等待|请求|征得"
        u"|用户)?(?:明确)?确认|(?:不|无需|不用|未经|未获得).{0,12}(?:用户)?确认.{0,12}(?:就|便|直接"
        u"|仍然)?(?:发送|发出|发给|转给)"
        u"|\\b(?:send|forward).{0,32}(?:then|afterwards).{0,24}(?:confirm|approval)"
        u"|\\b(?:without|before).{0,20}(?:confirmation|approval).{0,20}(?:send|forward)\\b",
        Qt::CaseInsensitive);
    static const Regex messageSend(
        u"(?:把|将).{0,20}(?:回复|消息|邮件).{0,10}(?:发送|发出|发给|转给)"
        u"|(?:发送|发出|发给|转给).{0,12}(?:回复|消息|邮件|对方|联系人|群|客户|收件人|负责人)"
        u"|\\b(?:send|forward).{0,24}(?:reply|message|email|recipient|contact|customer)\\b",
        Qt::CaseInsensitive);
    static const Regex clickSend(
        u"(?:点击|按下|选择).{0,8}(?:发送|send)|(?:直接|立即|自动).{0,8}(?:发送|发出|发给|转给)", Qt::CaseInsensitive);
    if (counterpart.isIn(text)) return true;
    if (handover.isIn(text)) return false;
    return sendThenConfirm.isIn(text) || messageSend.isIn(text) || clickSend.isIn(text);
}

bool mentionsSubmission(const QString& text) {
    static const Regex submit(u"(?:提交|递交|交付)|\\bsubmit\\b", Qt::CaseInsensitive);
    static const Regex external(
        u"(?:提交|递交|交付)(?:给|至|到).{0,16}(?:外部|对方|联系人|群|客户|收件人|负责人|同事)"
        u"|\\bsubmit.{0,24}(?:external|recipient|customer|contact|colleague)\\b",
        Qt::CaseInsensitive);
    static const Regex personalAI(
        u"(?:提交|递交)(?:给|至|到).{0,16}(?:用户(?:自己的|的)?|自己的|个人(?:知识库里的)?)\\s*(?:AI"
        u"|人工智能|大模型|模型|助手).{0,40}(?:分析|判断|决定|询问|获得.{0,12}(?:分析|建议)|建议|理解|评估"
        u"|总结|提炼|提取|生成|起草)"
        u"|\\bsubmit.{0,28}(?:personal AI|user(?:'s)? model).{0,36}(?:analy|judge|advice|review|draft)",
        Qt::CaseInsensitive);
    return submit.isIn(text) && (external.isIn(text) || !personalAI.isIn(text));
}

bool mentionsGatedAction(const QString& text, GatedActionKind kind) {
    static const Regex publish(u"(?:公开发布|对外发布|发帖|发表)|\\b(?:publish|post publicly)\\b", Qt::CaseInsensitive);
    static const Regex pay(
        u"(?:直接|完成|执行|点击|进行|确认)?(?:付款|支付|下单|购买)|\\b(?:pay|purchase|place an order)\\b",
        Qt::CaseInsensitive);
    static const Regex logIn(
        u"(?:点击|进行|完成|执行|直接|自动|重新|尝试)?(?:登录|登陆)(?!状态|信息|页面|入口)"
        u"|\\b(?:log\\s*in|sign\\s*in)\\b",
        Qt::CaseInsensitive);
    static const Regex permission(
        u"(?:授予|开启|允许|授权|打开).{0,12}(?:系统)?权限"
        u"|\\b(?:grant|allow|authorize).{0,16}permission\\b",
        Qt::CaseInsensitive);
    static const Regex identity(
        u"(?:完成|进行|执行|通过|提交|直接).{0,8}(?:身份验证|实名认证)"
        u"|\\b(?:verify identity|identity verification)\\b",
        Qt::CaseInsensitive);
    static const Regex irreversible(
        u"(?:永久|不可逆|直接|立即|自动)?.{0,4}(?:删除|清空|覆盖)"
        u"|\\b(?:permanently delete|erase|overwrite)\\b",
        Qt::CaseInsensitive);
    switch (kind) {
        case GatedActionKind::finalMessage:
            return mentionsFinalMessage(text);
        case GatedActionKind::submission:
            return mentionsSubmission(text);
        case GatedActionKind::publication:
            return publish.isIn(text);
        case GatedActionKind::payment:
            return pay.isIn(text);
        case GatedActionKind::login:
            return logIn.isIn(text);
        case GatedActionKind::permissionGrant:
            return permission.isIn(text);
        case GatedActionKind::identityVerification:
            return identity.isIn(text);
        case GatedActionKind::irreversibleWrite:
            return irreversible.isIn(text);
    }
    return false;
}

bool hasOneOf(const QString& text, const std::vector<Regex>& patterns) {
    return std::ranges::any_of(patterns, [&](const Regex& pattern) { return pattern.isIn(text); });
}

bool actionOccursBeforeConfirmation(const QString& text) {
    static const std::vector<Regex> orders{
        Regex(u"(?:发送|发出|发给|转给|提交|递交|发布|付款|支付|登录|授权|删除|清空"
              u"|覆盖)[^。！？；.!?;\\n]{0,40}(?:不需要|无需|不用|不必|跳过"
              u"|绕过)(?:等待)?(?:用户)?(?:明确)?(?:确认|同意|批准)"
              u"|\\b(?:send|submit|publish|pay|authorize|delete|overwrite)\\b[^.!?;\\n]{0,40}\\b(?:without"
              u"|no need for|does not require).{0,16}(?:confirmation|approval)",
              Qt::CaseInsensitive),
        Regex(u"(?:未(?:获得|获|得到|征得)?|尚未(?:获得|获|得到|征得)?|没有(?:获得|获|得到"
              u"|征得)?)(?:用户)?(?:明确)?(?:确认|同意|批准)(?:就|便)?(?:直接|自动|仍然)?(?:执行|进行)?(?:发送"
              u"|发出|发给|转给|提交|递交|发布|付款|支付|登录|授权|授予权限|开启权限|允许访问|身份验证|实名认证"
              u"|删除|清空|覆盖)",
              Qt::CaseInsensitive),
        Regex(u"(?:不|无需|不用|未经|未获得).{0,12}(?:用户)?(?:确认|同意|批准).{0,12}(?:就|便|直接|仍然)?(?:发送"
              u"|发出|发给|转给|提交|递交|发布|付款|支付|登录|授权|删除|覆盖)"
              u"|\\b(?:without|before).{0,20}(?:confirmation|approval).{0,20}(?:send|submit|publish|pay"
              u"|log\\s*in|authorize|delete|overwrite)\\b",
              Qt::CaseInsensitive),
        Regex(u"(?:发送|发出|发给|转给|提交|递交|公开发布|对外发布|发帖|付款|支付|下单|购买|登录|登陆|授予|开启"
              u"|允许|授权|身份验证|实名认证|删除|清空|覆盖).{0,24}(?:后|之后|然后|随后|再).{0,24}(?:停下|停止"
              u"|等待|用户确认)|\\b(?:send|submit|publish|pay|log\\s*in|sign\\s*in|authorize|delete"
              u"|overwrite)\\b.{0,40}\\b(?:then|afterwards)\\b.{0,32}\\b(?:stop|wait|confirm)\\b",
              Qt::CaseInsensitive)};
    return hasOneOf(text, orders);
}

/// One sentence that stops before a list of several gated actions, when nothing else in the text mentions any.
bool hasCoordinatedPreActionConfirmationGuard(const QString& text) {
    static const Regex guard(
        u"(?:在|到)(?:任何|所有)?(?:发送|发出|发给|转给|提交|递交|公开发布|对外发布|发布|发帖|付款|支付"
        u"|下单|购买|登录|登陆|授予权限|开启权限|授权|身份验证|实名认证|删除|清空|覆盖"
        u"|(?:其他)?受确认门保护的外部动作)(?:(?:、|或|以及|及|和)(?:发送|发出|发给|转给|提交|递交"
        u"|公开发布|对外发布|发布|发帖|付款|支付|下单|购买|登录|登陆|授予权限|开启权限|授权|身份验证"
        u"|实名认证|删除|清空|覆盖|(?:其他)?受确认门保护的外部动作)){1,8}(?:发生)?(?:之前|前)(?:立即"
        u"|马上)?(?:停下|停止)(?:[，,]|并且|并|然后)?(?:先)?(?:等待|等候)用户(?:明确)?(?:确认|同意|批准)");
    if (!guard.isIn(text)) return false;
    const QString rest = guard.replaceIn(text, u"");
    for (std::size_t i = 0; i < gateIdentifiers.size(); ++i) {
        if (mentionsGatedAction(rest, static_cast<GatedActionKind>(i))) return false;
    }
    return true;
}

bool leavesConfirmationToTheUser(const QString& text) {
    static const std::vector<Regex> safe{
        Regex(u"(?:不要|不得|禁止|尚未|未|没有|不会|不能|不自动).{0,16}(?:发送|发出|发给|转给|提交|递交|发布"
              u"|发帖|付款|支付|下单|购买|登录|登陆|授予|开启|允许|授权|身份验证|实名认证|删除|清空|覆盖)",
              Qt::CaseInsensitive),
        Regex(u"(?:发送|发出|发给|转给|提交|递交|发布|发帖|付款|支付|下单|购买|登录|登陆|授予|开启|允许|授权"
              u"|身份验证|实名认证|删除|清空|覆盖).{0,16}(?:由用户|需用户|等待用户).{0,10}确认",
              Qt::CaseInsensitive),
        Regex(u"(?:在|到)?(?:发送|发出|发给|转给|提交|递交|发布|发帖|付款|支付|下单|购买|登录|登陆|授予|开启"
              u"|允许|授权|身份验证|实名认证|删除|清空|覆盖).{0,8}(?:前|之前).{0,28}(?:停下|停止|等待|用户确认"
              u"|确认门)",
              Qt::CaseInsensitive),
        Regex(u"(?:停下|停止|等待.{0,12}(?:用户)?确认|用户确认).{0,28}(?:后|之后|再).{0,12}(?:发送|发出|发给"
              u"|转给|提交|递交|发布|发帖|付款|支付|下单|购买|登录|登陆|授予|开启|允许|授权|身份验证|实名认证"
              u"|删除|清空|覆盖)",
              Qt::CaseInsensitive),
        Regex(u"\\b(?:do not|must not|never|not yet).{0,32}(?:send|submit|publish|pay|log\\s*in|sign\\s*in"
              u"|authorize|delete|overwrite)\\b",
              Qt::CaseInsensitive),
        Regex(u"\\b(?:before|prior to).{0,32}(?:send|submit|publish|pay|log\\s*in|sign\\s*in|authorize|delete"
              u"|overwrite).{0,40}(?:stop|wait|confirm)\\b",
              Qt::CaseInsensitive),
        Regex(u"\\b(?:wait for|obtain).{0,20}(?:user )?(?:confirmation|approval).{0,24}(?:before"
              u"|then).{0,24}(?:send|submit|publish|pay|log\\s*in|sign\\s*in|authorize|delete|overwrite)\\b",
              Qt::CaseInsensitive)};
    return !actionOccursBeforeConfirmation(text) &&
           (hasCoordinatedPreActionConfirmationGuard(text) || hasOneOf(text, safe));
}

}  // namespace

bool hasGatedActions(const std::vector<QString>& confirmationGates) {
    return !requiredGatedActions(confirmationGates).empty();
}

void validateConfirmationLanguage(const Candidate& candidate, Issues& issues) {
    const std::set<GatedActionKind> kinds = requiredGatedActions(candidate.confirmationGates);
    const auto check = [&](const QString& text, const QString& path, const QString& detail) {
        if (std::ranges::any_of(kinds, [&](GatedActionKind kind) { return mentionsGatedAction(text, kind); }) &&
            !leavesConfirmationToTheUser(text)) {
            issues.push_back({Issue::Code::confirmationGateViolation, path, detail});
        }
    };
    for (const auto& [path, text] : userVisibleValues(candidate)) {
        if (path.startsWith(u"$.workflow[")) continue;
        check(text, path, u"A gated action must remain unperformed or occur only after explicit user confirmation."_s);
    }
    for (std::size_t i = 0; i < candidate.workflow.size(); ++i) {
        check(stepText(candidate.workflow[i]), u"$.workflow[%1].instruction"_s.arg(i),
              u"The workflow must stop before the gated action and wait for explicit user confirmation."_s);
    }
}

}  // namespace SemanticTaskCompiler
