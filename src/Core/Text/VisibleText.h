#pragma once

#include <QString>

namespace Text {

/// The text without what can hold words that nobody sees but a language model reads, and without what shows the letters
/// in another order than they have. Emoji, and texts that run from right to left, stay as they are.
QString visible(QString text);

}  // namespace Text
