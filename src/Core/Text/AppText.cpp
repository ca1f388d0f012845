#include "Core/Text/AppText.h"

#include <atomic>

namespace AppText {
namespace {

Sources& sources() {
    static Sources current;
    return current;
}

std::atomic<AppPersona> speaker = AppPersona::orvel;

QStringView inInterfaceLanguage(QStringView chinese, QStringView english) { return usesChinese() ? chinese : english; }

bool isChinese(QStringView text, qsizetype place) {
    return place >= 0 && place < text.size() && text[place].script() == QChar::Script_Han;
}

/// One pass over the text: what a value brings along is not looked at again. Chinese texts set off numbers and foreign
/// names by blanks. No line ends between a number and its unit, and a Chinese name within a sentence needs no blank.
QString filled(const QString& text, const Values& values) {
    QString result;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const int number = text[i] == u'%' && i + 1 < text.size() ? text[i + 1].unicode() - u'0' : 0;
        if (number >= 1 && number <= static_cast<int>(values.size())) {
            const QString& value = values[static_cast<std::size_t>(number) - 1].text;
            ++i;
            const bool isWithin = i + 1 < text.size();
            if (isWithin && isChinese(value, 0) && result.endsWith(u' ') && isChinese(result, result.size() - 2))
                result.chop(1);
            result += value;
            if (isWithin && isChinese(value, value.size() - 1) && text[i + 1] == u' ' && isChinese(text, i + 2)) ++i;
        } else if (text[i] == u' ' && !result.isEmpty() && result.back().isDigit() && isChinese(text, i + 1)) {
            result += QChar::Nbsp;
        } else {
            result += text[i];
        }
    }
    return result;
}

}  // namespace

void readFrom(Sources newSources) { sources() = std::move(newSources); }

void speakAs(AppPersona persona) { speaker = persona; }

QString bilingual(QStringView chinese, QStringView english, const Values& values) {
    const QString text = sources().systemWords(inInterfaceLanguage(chinese, english));
    return filled(namingPersona(currentPersona(), text), values);
}

QString verbatimBilingual(QStringView chinese, QStringView english, const Values& values) {
    return inSystemWords(inInterfaceLanguage(chinese, english), values);
}

QString inSystemWords(QStringView text, const Values& values) { return filled(sources().systemWords(text), values); }

QString preferredLanguage() { return sources().preferredLanguages().value(0); }

bool usesChinese() { return preferredLanguage().startsWith(u"zh", Qt::CaseInsensitive); }

AppPersona currentPersona() { return speaker; }

QString namingPersona(AppPersona persona, QString text) {
    if (persona == AppPersona::irvessa) {
        text.replace(QStringLiteral("岚序"), QStringLiteral("苓舟"));
        text.replace(QStringLiteral("Pemble"), QStringLiteral("Irvessa"));
    }
    return text;
}

QString orvelRecording() { return bilingual(u"岚序在学习", u"Pemble is learning"); }

QString orvelRecordingBadgeAccessibilityText(const QString& elapsed, bool showsStopAction, AppPersona persona,
                                             bool inChinese) {
    const QStringView hide = inChinese ? u"收起停止卡片" : u"Hide Stop Card";
    const QStringView learning = inChinese ? u"岚序在学习" : u"Pemble is learning";
    const QString label = namingPersona(persona, (showsStopAction ? hide : learning).toString());
    return inSystemWords(inChinese ? u"演示平时的工作，%1，已录制 %2" : u"Show usual work, %1, recording time %2",
                         {label, elapsed});
}

const QString& ready() {
    static const QString text = bilingual(u"可以开始", u"Ready");
    return text;
}

const QString& start() {
    static const QString text = bilingual(u"安排工作", u"Assign Work");
    return text;
}

const QString& stop() {
    static const QString text = bilingual(u"结束并打包", u"Finish & Package");
    return text;
}

const QString& recording() {
    static const QString text = bilingual(u"正在同步环境", u"Synchronizing context");
    return text;
}

const QString& packaging() {
    static const QString text = bilingual(u"正在整理并打包…", u"Organizing and packaging…");
    return text;
}

const QString& recordingCountdownCaption() {
    static const QString text = bilingual(u"一边说，一边演示工作，像教新来的实习生那样",
                                          u"Talk while you demonstrate the work, as if you were teaching a new intern");
    return text;
}

const QString& permissionNeeded() {
    static const QString text = bilingual(u"完成必要设置后才能开始", u"Finish the required setup before starting");
    return text;
}

}  // namespace AppText
