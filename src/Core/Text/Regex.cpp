#include "Core/Text/Regex.h"

#include "Core/Text/IcuText.h"

#include <unicode/regex.h>

namespace {

// ICU counts steps, so that a search ends the same way on every machine: this is about a second of work.
constexpr int32_t stepLimit = 10'000;
// Enough for one repeated group to swallow a text of two megabytes.
constexpr int32_t memoryLimit = 256 * 1024 * 1024;

/// One walk through the matches in one text.
class Search {
  public:
    Search(const icu::RegexPattern& pattern, const QString& text)
        : text_(text), icuText_(IcuText::view(text_)), matcher_(pattern.matcher(icuText_, status_)) {
        if (matcher_) {
            matcher_->setTimeLimit(stepLimit, status_);
            matcher_->setStackLimit(memoryLimit, status_);
        }
        check();
    }

    bool next() {
        const bool found = matcher_->find(status_);
        check();
        return found;
    }

    RegexMatch match() const {
        std::vector<RegexMatch::Range> groups;
        for (int32_t group = 0; group <= matcher_->groupCount(); ++group) {
            UErrorCode status = U_ZERO_ERROR;
            groups.push_back({matcher_->start(group, status), matcher_->end(group, status)});
        }
        return {text_, std::move(groups)};
    }

  private:
    void check() const {
        if (U_SUCCESS(status_)) return;
        const bool tooLong = status_ == U_REGEX_TIME_OUT || status_ == U_REGEX_STACK_OVERFLOW;
        throw RegexError(
            tooLong
                ? QStringLiteral("The text is too long to be searched for this pattern.")
                : QStringLiteral("The text could not be searched (%1).").arg(QString::fromUtf8(u_errorName(status_))));
    }

    QString text_;
    icu::UnicodeString icuText_;
    UErrorCode status_ = U_ZERO_ERROR;
    std::unique_ptr<icu::RegexMatcher> matcher_;
};

}  // namespace

std::optional<QString> RegexMatch::group(std::size_t number) const {
    if (number >= groups_.size() || groups_[number].start < 0) return std::nullopt;
    const auto [start, end] = groups_[number];
    return text_.sliced(start, end - start);
}

Regex::Regex(QStringView pattern, Qt::CaseSensitivity letters) {
    const uint32_t flags = letters == Qt::CaseInsensitive ? UREGEX_CASE_INSENSITIVE : 0;
    UParseError fault;
    UErrorCode status = U_ZERO_ERROR;
    pattern_.reset(icu::RegexPattern::compile(IcuText::view(pattern), flags, fault, status));
    if (U_FAILURE(status)) {
        throw RegexError(QStringLiteral("The pattern has a fault at character %1: %2").arg(fault.offset).arg(pattern));
    }
}

bool Regex::isIn(const QString& text) const { return Search(*pattern_, text).next(); }

std::vector<RegexMatch> Regex::allIn(const QString& text) const {
    std::vector<RegexMatch> matches;
    for (Search search(*pattern_, text); search.next();) matches.push_back(search.match());
    return matches;
}

std::size_t Regex::countIn(const QString& text, std::size_t most) const {
    std::size_t count = 0;
    for (Search search(*pattern_, text); count < most && search.next();) ++count;
    return count;
}

QString Regex::replaceIn(const QString& text, QStringView replacement) const {
    QString result;
    qsizetype end = 0;
    for (const RegexMatch& match : allIn(text)) {
        result += QStringView(text).sliced(end, match.range().start - end);
        result += replacement;
        end = match.range().end;
    }
    result += QStringView(text).sliced(end);
    return result;
}
