#include "Core/Text/Characters.h"

#include "Core/Text/IcuText.h"

#include <algorithm>
#include <memory>
#include <unicode/brkiter.h>

namespace {

/// Walks from the end of one character to the end of the next. ICU's rules are used because QTextBoundaryFinder
/// takes a flag apart when it follows another emoji.
class CharacterEnds {
  public:
    explicit CharacterEnds(QStringView text) : text_(IcuText::view(text)) { rules().setText(text_); }

    /// Moves on; false after the last character.
    bool next() {
        const int32_t end = rules().next();
        if (end == icu::BreakIterator::DONE) return false;
        end_ = end;
        return true;
    }
    qsizetype end() const { return end_; }

  private:
    static icu::BreakIterator& rules() {
        // Reading the rules is slow, and an iterator belongs to one thread.
        thread_local const std::unique_ptr<icu::BreakIterator> iterator = [] {
            UErrorCode status = U_ZERO_ERROR;
            return std::unique_ptr<icu::BreakIterator>(
                icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), status));
        }();
        return *iterator;
    }

    icu::UnicodeString text_;
    qsizetype end_ = 0;
};

/// True when each unit is a character of its own: nothing below U+0300 joins its neighbour, except "\r\n".
bool isPlain(QStringView text) {
    return std::ranges::none_of(text, [](QChar unit) { return unit >= u'\u0300' || unit == u'\r'; });
}

qsizetype endOfCharacters(QStringView text, qsizetype count) {
    if (text.size() <= count) return text.size();
    if (count <= 0) return 0;
    if (isPlain(text.first(count + 1))) return count;
    CharacterEnds ends(text);
    while (count > 0 && ends.next()) --count;
    return ends.end();
}

}  // namespace

qsizetype Text::characterCount(QStringView text) {
    if (isPlain(text)) return text.size();
    qsizetype count = 0;
    for (CharacterEnds ends(text); ends.next();) ++count;
    return count;
}

bool Text::hasMoreCharactersThan(QStringView text, qsizetype limit) {
    return endOfCharacters(text, limit) < text.size();
}

QString Text::firstCharacters(const QString& text, qsizetype count) { return text.first(endOfCharacters(text, count)); }

std::vector<QStringView> Text::characters(QStringView text) {
    std::vector<QStringView> characters;
    qsizetype start = 0;
    for (CharacterEnds ends(text); ends.next(); start = ends.end()) {
        characters.push_back(text.sliced(start, ends.end() - start));
    }
    return characters;
}
