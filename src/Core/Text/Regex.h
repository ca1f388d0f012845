#pragma once

#include "Core/Error.h"

#include <QString>

#include <memory>
#include <optional>
#include <unicode/uversion.h>
#include <vector>

U_NAMESPACE_BEGIN
class RegexPattern;
U_NAMESPACE_END

/// A pattern that can't be read, or a search given up because it took too many steps or too much memory.
class RegexError final : public InternalError {
  public:
    using InternalError::InternalError;
    QString logDetail() const override { return {}; }
};

/// One place where a pattern was found. Group 0 is the whole match; offsets count UTF-16 units, as QString does.
class RegexMatch {
  public:
    struct Range {
        qsizetype start = 0;
        qsizetype end = 0;
    };

    RegexMatch(QString text, std::vector<Range> groups) : text_(std::move(text)), groups_(std::move(groups)) {}

    /// Of a group that took part in the match.
    Range range(std::size_t group = 0) const { return groups_[group]; }
    /// What the group caught; nothing when it took no part in the match or the pattern has no such group.
    std::optional<QString> group(std::size_t number) const;

  private:
    QString text_;
    std::vector<Range> groups_;  // a negative start: took no part
};

/// An ICU regular expression. Unlike QRegularExpression, `\b`, `\w` and `\s` know all scripts: no boundary lies
/// between "打开" and "WPS".
///
/// Reading a pattern costs more than using it, so keep one for each pattern; any threads may share it:
///
///     static const Regex politeLead(u"^(?:please|kindly)\\s+", Qt::CaseInsensitive);
///     if (politeLead.isIn(clause)) …
///
/// A search that would take more than a second or two, as some patterns do on some texts, throws RegexError.
class Regex {
  public:
    /// Throws RegexError when the pattern has a fault.
    explicit Regex(QStringView pattern, Qt::CaseSensitivity letters = Qt::CaseSensitive);

    /// True when the pattern is found anywhere in the text.
    bool isIn(const QString& text) const;
    std::vector<RegexMatch> allIn(const QString& text) const;
    /// The number of matches, which are not counted beyond `most`.
    std::size_t countIn(const QString& text, std::size_t most) const;

    /// The text with `replacement`, taken letter by letter, in place of each match.
    QString replaceIn(const QString& text, QStringView replacement) const;

  private:
    std::shared_ptr<const icu::RegexPattern> pattern_;
};
