#include "Style/SpokenEditing.h"

#include <QAccessible>

#include <algorithm>

namespace {

/// The text after the cursor was there before: this tells which of several equal letters is new or gone.
void tellChange(QQuickItem* field, const QString& before, const QString& after) {
    const int cursor = field->property("cursorPosition").toInt();
    const auto behind = std::clamp<qsizetype>(after.size() - cursor, 0, std::min(before.size(), after.size()));
    const auto end = std::mismatch(before.rbegin(), before.rbegin() + behind, after.rbegin()).first;
    qsizetype same = end - before.rbegin();
    if (same > 0 && before[before.size() - same].isLowSurrogate()) --same;
    const auto begin = std::mismatch(before.begin(), before.end() - same, after.begin(), after.end() - same).first;
    qsizetype place = begin - before.begin();
    if (place > 0 && before[place - 1].isHighSurrogate()) --place;
    const QString removed = before.mid(place, before.size() - same - place);
    const QString inserted = after.mid(place, after.size() - same - place);

    QAccessibleTextUpdateEvent change(field, int(place), removed, inserted);
    change.setCursorPosition(cursor);
    QAccessible::updateAccessibility(&change);
}

}  // namespace

void SpokenEditing::setField(QQuickItem* field) {
    field_ = field;
    connect(field, &QQuickItem::activeFocusChanged, this, [this] { told_ = readableText(); });
    connect(field, SIGNAL(textChanged()), this, SLOT(noteText()));
    connect(field, SIGNAL(inputMethodComposingChanged()), this, SLOT(noteText()));
    // A field says that the selection has changed before it says to what.
    connect(field, SIGNAL(selectedTextChanged()), this, SLOT(noteSelection()), Qt::QueuedConnection);
}

std::optional<QString> SpokenEditing::readableText() const {
    if (!field_->hasActiveFocus() || !QAccessible::isActive()) return {};
    const QString text = field_->property("text").toString();
    const int echoMode = field_->property("echoMode").toInt();  // 0 where there is none: all is shown
    return echoMode == 0 ? text : QString(text.size(), u'•');
}

void SpokenEditing::noteText() {
    // What an input method composes is not yet part of the text.
    if (field_->property("inputMethodComposing").toBool()) return;
    const std::optional<QString> before = std::exchange(told_, readableText());
    if (before && told_ && *before != *told_) tellChange(field_, *before, *told_);
}

void SpokenEditing::noteSelection() {
    if (!field_->hasActiveFocus() || !QAccessible::isActive()) return;
    QAccessibleTextSelectionEvent selection(field_, field_->property("selectionStart").toInt(),
                                            field_->property("selectionEnd").toInt());
    selection.setCursorPosition(field_->property("cursorPosition").toInt());
    QAccessible::updateAccessibility(&selection);
}
