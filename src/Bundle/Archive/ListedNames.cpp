#include "Bundle/Archive/ListedNames.h"

QString listedNames(const std::vector<QString>& names, QStringView escaped) {
    QString list;
    for (const QString& name : names) {
        list += list.isEmpty() ? u"\"" : u", \"";
        for (const QChar unit : name) {
            if (escaped.contains(unit)) list += u'\\';
            list += unit;
        }
        list += u'"';
    }
    return u'[' + list + u']';
}
