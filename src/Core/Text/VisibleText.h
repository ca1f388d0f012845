#pragma once

#include <QString>

namespace Text {

/// The text without what can hold words that nobody sees but a language model reads, and without what shows the letters
/// in another order than they have. Emoji stay as they are, and texts that run from right to left stay readable.
QString visible(QString text);

}  // namespace Text
