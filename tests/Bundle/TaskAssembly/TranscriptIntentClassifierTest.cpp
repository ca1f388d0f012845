#include "Bundle/TaskAssembly/TranscriptIntentClassifier.h"

#include <QStringList>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

struct Example {
    QString text;
    QString reasons;
    bool instructs;
};

QString reasonsOf(const QString& text) {
    QStringList names;
    for (const auto reason : TranscriptIntentClassifier::reasons(text)) names << rawValue(reason);
    return names.join(u' ');
}

}  // namespace

TEST(TranscriptIntentClassifier, TellsInstructionsFromRemarks) {
    const Example examples[] = {
        {u" 。，\n!"_s, u""_s, false},

        // Reports, remarks and questions, whatever words they hold
        {u"我刚才已经复制了"_s, u""_s, false},
        {u"嗯，那我们已经更新了目标"_s, u""_s, false},
        {u"I already sent the result"_s, u""_s, false},
        {u"复制过了"_s, u""_s, false},
        {u"把这一列复制好了"_s, u""_s, false},
        {u"复制的快捷键是什么"_s, u""_s, false},
        {u"Then copy is only a command"_s, u""_s, false},
        {u"请问怎么发送"_s, u""_s, false},
        {u"这个按钮写着发送"_s, u""_s, false},
        {u"The menu over there says please update"_s, u""_s, false},
        {u"我只是随便想想以后的目标"_s, u""_s, false},

        // Conditions count when they say what to do
        {u"如果有内容的话"_s, u""_s, false},
        {u"如果没有就跳过"_s, u""_s, false},
        {u"如果有内容就复制过来"_s, u"delegated-action"_s, true},
        {u"When it is done then reply"_s, u"procedure"_s, false},

        // Instructions
        {u"请复制好了"_s, u"request delegated-action"_s, true},
        {u"把这一列复制了"_s, u"delegated-action"_s, true},
        {u"然后复制到表格里"_s, u"delegated-action procedure"_s, true},
        {u"你需要把结果发给我"_s, u"request completion"_s, true},
        {u"你要打开它"_s, u"request"_s, true},
        {u"其他的不用动"_s, u"constraint"_s, true},
        {u"Leave the first row unchanged"_s, u"constraint procedure"_s, true},
        {u"PLEASE SEND IT"_s, u"request delegated-action"_s, true},
        {u"ＰＬＥＡＳＥ　ＳＥＮＤ　ＩＴ"_s, u"request delegated-action"_s, true},

        // Keywords without an instruction
        {u"我在复制东西"_s, u""_s, false},
        {u"the sender is commonly empty"_s, u"constraint"_s, false},

        // Clauses are judged one by one, and the reasons come in their own order
        {u"先打开表格。目标是整理报销"_s, u"goal procedure"_s, true},
        {u"我刚才已经复制了，请发送；目标是目标"_s, u"goal request delegated-action"_s, true},
    };
    for (const auto& [text, reasons, instructs] : examples) {
        EXPECT_EQ(reasonsOf(text), reasons) << text.toStdString();
        EXPECT_EQ(TranscriptIntentClassifier::hasExplicitInstruction(text), instructs) << text.toStdString();
    }
}

TEST(TranscriptIntentClassifier, KnowsWorkThatIsToldWithoutAskingForIt) {
    for (const QString& work : {
             u"我把发票上的金额填到报表里"_s,
             u"每个月初下载银行流水"_s,
             u"这个数字抄到第二列"_s,
             u"点右上角的导出"_s,
             u"核对两边的总数"_s,
             u"给没付款的客户写一封提醒信"_s,
             u"查一下今天的汇率"_s,
             u"客户的名字写在第一列"_s,
             u"嗯，我做这个月的报销"_s,
             u"今天有点慢。我打开邮件"_s,
             u"Put the totals in the monthly report."_s,
             u"I take the total from the invoice and type it into the sheet."_s,
             u"I'm copying the amounts over to the report"_s,
             u"Every Monday I download the bank statement."_s,
             u"The name goes into column B"_s,
             u"I'll show you how to book a meeting room."_s,
             u"Okay, so, we look up the exchange rate"_s,
             u"Today we're going to reconcile the accounts"_s,
             u"This page is slow. Rename the file to today's date."_s,
             u"I do the weekly sales report"_s,
             u"bike type the price in the report"_s,
         }) {
        EXPECT_TRUE(TranscriptIntentClassifier::tellsWhatIsDone(work)) << work.toStdString();
    }
    for (const QString& noise : {
             u"嗯嗯，好的"_s,
             u"喂喂，能听到吗"_s,
             u"谢谢观看"_s,
             u"字幕由志愿者提供"_s,
             u"今天有点慢"_s,
             u"网页打开很慢"_s,
             u"打开得好慢"_s,
             u"这个下载好慢啊"_s,
             u"系统正在更新数据"_s,
             u"上传失败了"_s,
             u"保存按钮在哪里"_s,
             u"等一下，我接个电话"_s,
             u"我找一下"_s,
             u"计算机有点卡"_s,
             u"我刚才已经下载报表了"_s,
             u"[Music]"_s,
             u"Um, okay, so."_s,
             u"Thank you for watching."_s,
             u"Hello, can you hear me?"_s,
             u"This page takes forever to open."_s,
             u"The download is slow"_s,
             u"The upload failed again"_s,
             u"Hold on, let me check my phone"_s,
             u"I forgot to close the window"_s,
             u"Oh no, it crashed."_s,
             u"I already sent the report"_s,
         }) {
        EXPECT_FALSE(TranscriptIntentClassifier::tellsWhatIsDone(noise)) << noise.toStdString();
    }
}
