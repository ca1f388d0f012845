#pragma once

#include <QString>

class JsonMembers;

/// The combination of keys that starts and stops a recording from anywhere. Stored with the numbers of the other
/// system: keys by their place on a US keyboard, modifiers as bits.
struct AppShortcut {
    static constexpr quint64 shift = 0x20000;
    static constexpr quint64 control = 0x40000;
    static constexpr quint64 option = 0x80000;    ///< Alt
    static constexpr quint64 command = 0x100000;  ///< Super

    quint16 keyCode = 0;
    quint64 modifierRawValue = 0;
    QString keyLabel;

    static bool isModifierKey(quint16 keyCode);
    /// What stands on the key.
    static QString defaultKeyLabel(quint16 keyCode);
    static quint64 rawValueOf(Qt::KeyboardModifiers modifiers);

    /// With a key of its own, and with Control, Alt or Super.
    bool isValid() const;
    /// It means the same in nearly every program, or to every window manager. Whoever gave it to a single program could
    /// no longer copy, save or switch windows.
    bool isUsedByAllPrograms() const;
    QString displayText() const;

    bool operator==(const AppShortcut&) const = default;
    void describe(JsonMembers& json);
};
