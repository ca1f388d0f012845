#include "Style/ScreenReader.h"

#include "Core/Text/AppText.h"

#include <QAccessible>

QString ScreenReader::nameOf(const QString& text, bool isEnabled) {
    return isEnabled || text.isEmpty() ? text : AppText::bilingual(u"%1（不可用）", u"%1 (unavailable)", {text});
}

void ScreenReader::follow(QObject* item) {
    QAccessibleEvent focus(item, QAccessible::Focus);
    QAccessible::updateAccessibility(&focus);
}
