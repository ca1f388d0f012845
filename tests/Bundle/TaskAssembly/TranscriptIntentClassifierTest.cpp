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
