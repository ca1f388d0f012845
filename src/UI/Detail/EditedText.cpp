#include "UI/Detail/EditedText.h"

#include <algorithm>

namespace {

/// What somebody has typed between the parts that both texts share.
QStringView typedPart(const QString& text, const QString& original) {
    const QStringView typed(text);
    const QStringView old(original);
    const qsizetype begin = std::ranges::mismatch(typed, old).in1 - typed.begin();
    qsizetype shared = 0;
    const qsizetype most = std::min(typed.size(), old.size()) - begin;
    while (shared < most && typed[typed.size() - shared - 1] == old[old.size() - shared - 1]) shared++;
    return typed.sliced(begin, typed.size() - shared - begin);
}

/// Chinese is written without blanks.
bool isMoreThanAWord(QStringView text) {
    constexpr int longestChineseWord = 4;
    const auto isChinese = [](QChar character) { return character.script() == QChar::Script_Han; };
    return std::ranges::count_if(text, isChinese) > longestChineseWord ||
           std::ranges::any_of(text.trimmed(), [](QChar character) { return character.isSpace(); });
}

}  // namespace

bool EditedText::hasMuchToLose() const { return isMoreThanAWord(typedPart(text, original)); }
