#include "Platform/AppShortcut.h"

#include "Core/Json/JsonRecord.h"

#include <QStringList>

#include <map>

using namespace Qt::StringLiterals;

bool AppShortcut::isModifierKey(quint16 keyCode) { return keyCode >= 54 && keyCode <= 62; }

QString AppShortcut::defaultKeyLabel(quint16 keyCode) {
    static const std::map<quint16, QStringView> labels{
        {0, u"A"},        {1, u"S"},     {2, u"D"},           {3, u"F"},    {4, u"H"},      {5, u"G"},
        {6, u"Z"},        {7, u"X"},     {8, u"C"},           {9, u"V"},    {11, u"B"},     {12, u"Q"},
        {13, u"W"},       {14, u"E"},    {15, u"R"},          {16, u"Y"},   {17, u"T"},     {18, u"1"},
        {19, u"2"},       {20, u"3"},    {21, u"4"},          {22, u"6"},   {23, u"5"},     {24, u"="},
        {25, u"9"},       {26, u"7"},    {27, u"−"},          {28, u"8"},   {29, u"0"},     {30, u"]"},
        {31, u"O"},       {32, u"U"},    {33, u"["},          {34, u"I"},   {35, u"P"},     {36, u"Return"},
        {37, u"L"},       {38, u"J"},    {39, u"'"},          {40, u"K"},   {41, u";"},     {42, u"\\"},
        {43, u","},       {44, u"/"},    {45, u"N"},          {46, u"M"},   {47, u"."},     {48, u"Tab"},
        {49, u"Space"},   {50, u"`"},    {51, u"Delete"},     {53, u"Esc"}, {115, u"Home"}, {116, u"Page Up"},
        {117, u"Delete"}, {119, u"End"}, {121, u"Page Down"}, {123, u"←"},  {124, u"→"},    {125, u"↓"},
        {126, u"↑"},      {122, u"F1"},  {120, u"F2"},        {99, u"F3"},  {118, u"F4"},   {96, u"F5"},
        {97, u"F6"},      {98, u"F7"},   {100, u"F8"},        {101, u"F9"}, {109, u"F10"},  {103, u"F11"},
        {111, u"F12"},
    };
    const auto label = labels.find(keyCode);
    return label == labels.end() ? QStringLiteral("Key %1").arg(keyCode) : label->second.toString();
}

quint64 AppShortcut::rawValueOf(Qt::KeyboardModifiers modifiers) {
    quint64 value = 0;
    if (modifiers & Qt::ShiftModifier) value |= shift;
    if (modifiers & Qt::ControlModifier) value |= control;
    if (modifiers & Qt::AltModifier) value |= option;
    if (modifiers & Qt::MetaModifier) value |= command;
    return value;
}

bool AppShortcut::isValid() const {
    return (modifierRawValue & (control | option | command)) != 0 && !isModifierKey(keyCode);
}

bool AppShortcut::isUsedByAllPrograms() const {
    static const QStringList combinations =
        uR"(
        Ctrl+A Ctrl+C Ctrl+F Ctrl+N Ctrl+O Ctrl+P Ctrl+Q Ctrl+S Ctrl+V Ctrl+W Ctrl+X Ctrl+Y Ctrl+Z
        Ctrl+Shift+C Ctrl+Shift+S Ctrl+Shift+V Ctrl+Shift+Z
        Ctrl+← Ctrl+→ Ctrl+Home Ctrl+End Ctrl+Shift+← Ctrl+Shift+→ Ctrl+Shift+Home Ctrl+Shift+End
        Ctrl+Tab Ctrl+Shift+Tab Alt+Tab Alt+Shift+Tab Alt+F4 Alt+Space)"_s.simplified()
            .split(u' ');
    return combinations.contains(displayText());
}

QString AppShortcut::displayText() const {
    QString text;
    if (modifierRawValue & control) text += QStringLiteral("Ctrl+");
    if (modifierRawValue & option) text += QStringLiteral("Alt+");
    if (modifierRawValue & shift) text += QStringLiteral("Shift+");
    if (modifierRawValue & command) text += QStringLiteral("Super+");
    return text + keyLabel;
}

void AppShortcut::describe(JsonMembers& json) {
    json.member("keyCode", keyCode);
    json.member("modifierRawValue", modifierRawValue);
    json.member("keyLabel", keyLabel);
}
