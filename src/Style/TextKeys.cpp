#include "Style/TextKeys.h"

#include <QKeyEvent>

void TextKeys::setField(QQuickItem* field) {
    field_ = field;
    field->installEventFilter(this);
}

bool TextKeys::eventFilter(QObject* field, QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride || !field->property("readOnly").toBool()) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    event->setAccepted(key.matches(QKeySequence::Copy) || key.matches(QKeySequence::SelectAll));
    return true;
}
