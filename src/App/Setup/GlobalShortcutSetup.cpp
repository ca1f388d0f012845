#include "App/Setup/GlobalShortcutSetup.h"

#include "Core/Json/JsonRecord.h"

namespace {

const QString key = QStringLiteral("brivanta.globalShortcut.v1");

std::optional<AppShortcut> storedShortcut(const Settings& settings) {
    try {
        if (const auto stored = settings.value<QByteArray>(key)) return fromJson<AppShortcut>(*stored);
    } catch (const Error&) {  // NOLINT(bugprone-empty-catch)
    }
    return std::nullopt;
}

bool hasSameKeys(const std::optional<AppShortcut>& one, const std::optional<AppShortcut>& other) {
    return one && other && one->keyCode == other->keyCode && one->modifierRawValue == other->modifierRawValue;
}

}  // namespace

GlobalShortcutSetup::GlobalShortcutSetup(Settings& settings, GlobalShortcutRegistrar& registrar,
                                         std::function<void()> onPress)
    : settings_(settings),
      registrar_(registrar),
      onPress_(std::move(onPress)),
      globalShortcut_(storedShortcut(settings)) {}

void GlobalShortcutSetup::installGlobalShortcut() {
    if (isRecording_) return;  // that may have begun before the start is over
    try {
        replaceRegistration(globalShortcut_);
    } catch (const Error& error) {
        error_ = error.message();
        Q_EMIT changed();
    }
}

void GlobalShortcutSetup::setGlobalShortcut(const std::optional<AppShortcut>& shortcut) {
    try {
        if (!registration_ || !hasSameKeys(shortcut, globalShortcut_)) replaceRegistration(shortcut);
        globalShortcut_ = shortcut;
        error_.clear();
        store();
    } catch (const Error& error) {
        error_ = error.message();
    }
    Q_EMIT changed();
}

void GlobalShortcutSetup::setShortcutRecording(bool isRecording) {
    isRecording_ = isRecording;
    if (isRecording) {
        registration_.reset();
    } else if (!registration_) {
        installGlobalShortcut();
    }
}

void GlobalShortcutSetup::replaceRegistration(const std::optional<AppShortcut>& shortcut) {
    if (shortcut && !shortcut->isValid()) throw GlobalShortcutError::invalidCombination();
    registration_ = shortcut ? registrar_.registerShortcut(*shortcut, onPress_) : nullptr;
}

void GlobalShortcutSetup::store() {
    if (globalShortcut_) {
        settings_.set(key, writeJson(toJson(*globalShortcut_)));
    } else {
        settings_.remove(key);
    }
}
