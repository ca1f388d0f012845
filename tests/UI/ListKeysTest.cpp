#include "UI/ListKeys.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

TEST(ListKeys, FindWhatBeginsAsOneTypes) {
    const QStringList names{u"Budget"_s, u""_s, u"Écrire"_s, u"New York"_s, u"Newsletter"_s, u"报销"_s};
    ListKeys keys;
    int current = 0;
    const auto type = [&](const QString& text) {
        for (const QChar letter : text) current = keys.find(letter, Qt::NoModifier, names, current);
        return current;
    };
    keys.setProperty("pauseInTyping", 1'000'000);
    EXPECT_EQ(type(u"new "_s), 3);
    EXPECT_EQ(type(u"x"_s), 3) << "nothing begins like that";
    for (const int expected : {4, 3}) {
        ListKeys others;
        EXPECT_EQ(current = others.find(u"N"_s, Qt::ShiftModifier, names, current), expected) << "one after the other";
    }
    keys.setProperty("pauseInTyping", 0);
    type(u"x"_s);
    EXPECT_EQ(type(u"e"_s), 2);
    EXPECT_EQ(type(u"报"_s), 5);
    EXPECT_EQ(type(u"b"_s), 0) << "from the end to the beginning";
    for (const auto& [text, modifiers] : {std::pair(u" "_s, Qt::NoModifier), std::pair(u"e"_s, Qt::ControlModifier),
                                          std::pair(u"\r"_s, Qt::NoModifier), std::pair(QString(), Qt::NoModifier)}) {
        EXPECT_EQ(keys.find(text, modifiers, names, current), -1) << "a command";
    }
}
