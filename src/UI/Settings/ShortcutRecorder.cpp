#include "UI/Settings/ShortcutRecorder.h"

#include "Platform/AlertSound.h"
#include "Platform/KeyPlaces.h"
#include "Style/ScreenReader.h"

namespace {

constexpr quint16 escapeKey = 53;
constexpr quint16 backspaceKey = 51;
constexpr quint16 deleteKey = 117;

/// What stands on the user's own key, where letters have other places than on an English keyboard.
QString labelOf(quint16 keyCode, int key) {
    const QString english = AppShortcut::defaultKeyLabel(keyCode);
    const bool isCharacter = key > Qt::Key_Space && key <= Qt::Key_ydiaeresis;
    const auto isLetter = [](QChar character) { return character.isLetter(); };
    const bool differs = isCharacter && english.size() == 1 && (isLetter(QChar(key)) || isLetter(english.front()));
    return differs ? QString(QChar(key)) : english;
}

AppShortcut shortcutOf(const QKeyEvent& event, quint16 keyCode) {
    return {.keyCode = keyCode,
            .modifierRawValue = AppShortcut::rawValueOf(event.modifiers()),
            .keyLabel = labelOf(keyCode, event.key())};
}

}  // namespace

ShortcutRecorder::~ShortcutRecorder() { setRecording(false); }

bool ShortcutRecorder::event(QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride) return QQuickItem::event(event);
    event->accept();  // or the menus would take their own combinations
    return true;
}

void ShortcutRecorder::keyPressEvent(QKeyEvent* event) {
    event->accept();
    const std::optional<quint16> key = KeyPlaces::virtualKeyCode(event->nativeScanCode());
    if (key && AppShortcut::isModifierKey(*key)) return;
    if (key == backspaceKey || key == deleteKey) {
        shortcut_->setGlobalShortcut(std::nullopt);
    } else if (key != escapeKey) {
        if (!key || !shortcutOf(*event, *key).isValid()) {
            playAlertSound();
            return ScreenReader::say(GlobalShortcutError::invalidCombination().message());
        }
        shortcut_->setGlobalShortcut(shortcutOf(*event, *key));
        if (!shortcut_->error().isEmpty()) return playAlertSound();  // it asks for another one
    }
    Q_EMIT finished();
}

void ShortcutRecorder::itemChange(ItemChange change, const ItemChangeData& value) {
    if (change == ItemActiveFocusHasChanged) {
        setRecording(value.boolValue);
        // It would begin again when the user comes back to the window; they find the keyboard on its button.
        if (!value.boolValue && hasFocus()) parentItem()->setFocus(true);
    }
    if (change == ItemVisibleHasChanged && !value.boolValue) setFocus(false);
    QQuickItem::itemChange(change, value);
}

void ShortcutRecorder::setRecording(bool isRecording) {
    if (isRecording_ == isRecording) return;
    isRecording_ = isRecording;
    shortcut_->setShortcutRecording(isRecording);
}
