#include "Capture/Interaction/SemanticShortcutClassifier.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

TEST(SemanticShortcutClassifier, NamesShortcutsByTheirMeaning) {
    const Qt::KeyboardModifiers control = Qt::ControlModifier;
    const std::tuple<ObservedKey, Qt::KeyboardModifiers, std::optional<SemanticShortcut>> cases[] = {
        {ObservedKey::c, control, {{u"copy"_s, true}}},
        {ObservedKey::c, control | Qt::ShiftModifier, {{u"copy"_s, true}}},
        {ObservedKey::z, control | Qt::AltModifier, {{u"undo"_s, false}}},
        {ObservedKey::z, control | Qt::ShiftModifier, {{u"redo"_s, false}}},
        {ObservedKey::y, control, {{u"redo"_s, false}}},
        {ObservedKey::s, control, {{u"save"_s, true}}},
        {ObservedKey::s, control | Qt::ShiftModifier, {{u"save-as"_s, true}}},
        {ObservedKey::v, control | Qt::ShiftModifier, {{u"paste-as-text"_s, true}}},
        {ObservedKey::v, control | Qt::ShiftModifier | Qt::AltModifier, {{u"paste-as-text"_s, true}}},
        {ObservedKey::c, control | Qt::AltModifier, {}},
        {ObservedKey::l, control, {{u"location-focus"_s, true}}},
        {ObservedKey::l, control | Qt::ShiftModifier, {}},
        {ObservedKey::b, control, {{u"bold"_s, false}}},
        {ObservedKey::b, control | Qt::ShiftModifier, {}},
        {ObservedKey::d, control, {{u"fill-down"_s, false}}},
        {ObservedKey::a, control, {{u"select-all"_s, false}}},
        {ObservedKey::keypadEnter, control, {{u"submit-or-send"_s, true}}},
        {ObservedKey::returnKey, control | Qt::ShiftModifier, {}},
        {ObservedKey::returnKey, Qt::NoModifier, {}},
        {ObservedKey::c, Qt::MetaModifier, {}},
        {ObservedKey::tab, control, {}},
    };
    for (const auto& [key, modifiers, shortcut] : cases) {
        EXPECT_EQ(SemanticShortcutClassifier::classify(key, modifiers), shortcut) << static_cast<int>(key);
    }
}

TEST(SemanticShortcutClassifier, ListsModifiersInAFixedOrder) {
    EXPECT_THAT(SemanticShortcutClassifier::modifierNames(Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier |
                                                          Qt::MetaModifier),
                ElementsAre(u"command"_s, u"shift"_s, u"option"_s, u"control"_s));
}
