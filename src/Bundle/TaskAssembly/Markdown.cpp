#include "Bundle/TaskAssembly/Markdown.h"

#include "Core/Text/WhiteSpace.h"

#include <QRegularExpression>
#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

QString Markdown::title(const QString& text) { return Text::singleLine(text).replace(u"#"_s, u"\\#"_s); }

QString Markdown::prose(const QString& text) {
    static const QRegularExpression structure(uR"((^|[\r\n])([ \t]*)(?=[#<]|(?:=+|-+)[ \t]*(?:[\r\n]|$)))"_s);
    return QString(text).replace(structure, uR"(\1\2\\)"_s);
}

QString Markdown::code(const QString& text) { return u'`' + Text::singleLine(text) + u'`'; }

QString Markdown::code(const std::vector<QString>& texts, const QString& separator) {
    QStringList spans;
    for (const QString& text : texts) spans << code(text);
    return spans.join(separator);
}

QString Markdown::time(qint64 offsetMs) {
    const qint64 seconds = std::max<qint64>(0, offsetMs) / 1000;
    return u"%1:%2"_s.arg(seconds / 60, 2, 10, QChar(u'0')).arg(seconds % 60, 2, 10, QChar(u'0'));
}
