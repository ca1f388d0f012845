#pragma once

#include <QString>

/// Knows what a secret looks like in a text: keys, passwords, and the numbers of cards, accounts and identity papers.
///
/// Whoever warns of secrets or keeps them back asks here. Searching takes time in proportion to the text.
namespace Secrets {

enum class Kind {
    apiKey,         ///< known by its own form, such as "ghp_…"
    privateKey,     ///< the head of a file with one
    password,       ///< known by the word before it
    assignment,     ///< eight characters or more after a word such as "token" or "api_key"
    accountNumber,  ///< with the right check digits, if it has any
};

/// The number of places that look like one; they are not counted beyond `most`. Throws RegexError when the text is too
/// long to be sure.
std::size_t countIn(const QString& text, Kind kind, std::size_t most);

/// True also when the text is too long to be sure.
bool isIn(const QString& text);
bool isIn(const QString& text, Kind kind);

/// The text with "[…]" in place of each secret.
QString hidden(const QString& text);
/// The same, and also in place of each word that is mixed like a password, as one that was copied without its label.
/// Other words are, too: for where a wrong guess costs nothing.
QString hiddenWithGuesses(const QString& text);

}  // namespace Secrets
