#include "Bundle/TaskAssembly/Markdown.h"

#include "Core/Text/VisibleText.h"
#include "Core/Text/WhiteSpace.h"

#include <QRegularExpression>
#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Nothing but text that can be seen, with tabs and line feeds, and without comments.
QString plainText(const QString& original) {
    QString text = Text::visible(original);
    for (QChar& unit : text) {
        const bool endsLine = unit == u'\r' || unit == u'\u0085' || unit == u'\u2028' || unit == u'\u2029';
        if (endsLine) unit = u'\n';
        if (unit.category() == QChar::Other_Control && unit != u'\n' && unit != u'\t') unit = u' ';
    }
    return text.replace(u"<!--"_s, uR"(<\!--)"_s);
}

/// With a backslash before what would make a line more than text.
QString withoutBlocks(QString text) {
    constexpr auto options = QRegularExpression::MultilineOption | QRegularExpression::UseUnicodePropertiesOption;
    static const QRegularExpression mark(
        uR"(^((?:[^\S\n]|[\x{200B}\x{FEFF}])*)(?=[#><]|```|~~~|[-+*](?:\s|$)|=+\s*$|(?:-\s*){2,}$|(?:\*\s*){3,}$|(?:_\s*){3,}$))"_s,
        options);
    static const QRegularExpression number(uR"(^((?:[^\S\n]|[\x{200B}\x{FEFF}])*\d+)(?=[.)](?:\s|$)))"_s, options);
    return text.replace(mark, uR"(\1\)"_s).replace(number, uR"(\1\)"_s);
}

QString singleLine(const QString& text) { return Text::singleLine(plainText(text)); }

}  // namespace

QString Markdown::line(const QString& text) { return withoutBlocks(singleLine(text)); }

QString Markdown::paragraph(const QString& text) {
    return withoutBlocks(plainText(QString(text).replace(u"\r\n"_s, u"\n"_s)));
}

QString Markdown::title(const QString& text) {
    static const QRegularExpression bareSign(uR"((?<!\\)#)"_s);
    return line(text).replace(bareSign, uR"(\#)"_s);
}

QString Markdown::code(const QString& text) {
    const QString content = singleLine(text);
    // Only a longer row of backticks ends it.
    QString fence = u"`"_s;
    while (content.contains(fence)) fence += u'`';
    const QString space = fence.size() > 1 ? u" "_s : QString();
    return fence + space + content + space + fence;
}

QString Markdown::code(const std::vector<QString>& texts, const QString& separator) {
    QStringList spans;
    for (const QString& text : texts) spans << code(text);
    return spans.join(separator);
}

QString Markdown::codeOrList(const std::vector<QString>& texts, const QString& separator, const QString& indentation) {
    constexpr std::size_t mostInLine = 20;
    if (texts.size() <= mostInLine) return u' ' + code(texts, separator);
    const QString bullet = u'\n' + indentation + u"- "_s;
    return bullet + code(texts, bullet);
}

QString Markdown::time(qint64 offsetMs) {
    const qint64 seconds = std::max<qint64>(0, offsetMs) / 1000;
    return u"%1:%2"_s.arg(seconds / 60, 2, 10, QChar(u'0')).arg(seconds % 60, 2, 10, QChar(u'0'));
}
