#include "Bundle/TaskAssembly/WorkStep.h"

#include "Core/Text/Regex.h"

using namespace Qt::StringLiterals;

namespace {

/// Verbs are everywhere in a Chinese clause, so what stands around them tells steps from remarks: "下载报表", but not
/// "下载很慢" or "正在下载报表".
bool isStepInChinese(const QString& clause) {
    static const Regex actionOnSomething(
        u"(?<!不|没|没有|别|正在|系统在|忘了|无法|怎么)"
        u"(?:打开|点击|点开|选择|选中|勾选|填写|填好|录入|输入|粘贴|复制|下载|上传|保存|导出|导入|打印|查看|查询|查找|"
        u"搜索"
        u"|找到|拿到|核对|核实|检查|对比|比对|登记|汇总|整理|统计|计算(?![机器])|筛选|删除|删掉|修改|改成|改为|替换"
        u"|添加|新建|创建|提交|审批|归档|预订|预定|更新|同步|转发|回复|发送|合并|拆分|标记|标注|生成|制作|翻译|重命名"
        u"|起草|提取|[查找算核改填抄记贴选点删排列对](?:一下|一遍|出)|填|[写发订导列建开](?:一|两|几)?[封份个条张间])"
        u"(?!很|太|好|有点|不|得|的|了|完|中|失败|出错|成功|过|是|在哪|按钮|功能|速度|软件|机|吗|啊|呢|吧)\\w");
    static const Regex whereItBelongs(
        u"[填写贴抄放拖移挪加传发拷搬转记导粘归插](?:到|进|入|在|给)(?!了?$)|存(?:到|进|入|成)(?!了?$)"
        u"|[换写标转分][成为]|加起来|存起来|删掉$|发(?:群|邮件|消息|短信|微信)");
    static const Regex choice(
        u"[点选](?:这|那|第|右|左|上|下|今|昨|最|所有|确定|确认|保存|提交|新建|导出)|按.{1,8}[排分归]|看有没有"
        u"|就(?:删|改|填|跳过|标|选|记|写|转|存)");
    static const Regex pieceOfWork(u"做.{0,12}(?:报表|表格|报销|[日周月年]报|报告|汇总|统计|清单|台账|合同|账单)");
    return actionOnSomething.isIn(clause) || whereItBelongs.isIn(clause) || choice.isIn(clause) ||
           pieceOfWork.isIn(clause);
}

/// An English verb counts where a sentence begins or somebody is said to do it, and before a thing that is pointed out,
/// because recognisers often get the words before it wrong: "I check orders" and "bike type the price", but not "let me
/// check my phone" or "I forgot to close the window".
bool isStepInEnglish(const QString& clause) {
    static const QString verb =
        u"(?:(?:add|answer|attach|book|cancel|check|click|collect|confirm|convert|copy|correct|count|download|draft|"
        u"edit"
        u"|email|enter|export|extract|fill|filter|forward|highlight|import|insert|look up|mark|match|open|order|pay"
        u"|press|print|process|record|register|reply|report|review|search|select|send|sort|sum|transfer|upload"
        u"|verify)(?:ing)?"
        u"|(?:approv|archiv|calculat|chang|choos|clos|combin|compar|creat|delet|fil|generat|invoic|merg|mov|past"
        u"|prepar|reconcil|remov|renam|replac|sav|schedul|shar|summari[sz]|translat|typ|updat|writ)(?:e|ing)"
        u"|(?:put|cut|split|submit)(?:ting)?|drag(?:ging)?"
        u"|(?:find|get(?:t(?=i))?|pick|pull|read|tak|us)(?:e|ing)?(?= (?:the|this|that|these|those|each|every|all|it)\\b))"_s;
    static const Regex actionOfSomebody(
        u"(?:^|[.:]\\s+|\\b(?:(?:i|we|you)(?:'m|'re|'ll|'d)?|i am|we are|let's|and|then|now|so|okay|ok|first|next|also"
        u"|always|just|will|(?:have|want|going|need|is|how) to)\\s+)"_s +
        verb + u"\\s+(?!is\\b|was\\b|enough\\b)\\w"_s);
    static const Regex actionOnThis(u"(?<!\\bto |\\bme |n't |\\bnot )\\b"_s + verb +
                                    u" (?:the|this|these|each|every)\\b"_s);
    static const Regex whereItBelongs(u"\\b(?:goes|go|belongs?) (?:in|into|under|onto|here)\\b");
    static const Regex pieceOfWork(
        u"\\b(?:do|doing|make|making) .{0,30}\\b(?:reports?|lists?|tables?|(?:spread)?sheets?|summary|invoices?|slides"
        u"|presentation|expenses|accounts|payroll)\\b");
    return actionOfSomebody.isIn(clause) || actionOnThis.isIn(clause) || whereItBelongs.isIn(clause) ||
           pieceOfWork.isIn(clause);
}

}  // namespace

bool namesWorkStep(const QString& clause) { return isStepInChinese(clause) || isStepInEnglish(clause); }
