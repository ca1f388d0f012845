#pragma once

#include <QString>

#include <unicode/unistr.h>

/// Qt's and ICU's texts are both UTF-16; these two lines carry one over to the other.
namespace IcuText {

/// Reads the characters where they are: `text` must outlive the result.
inline icu::UnicodeString view(QStringView text) { return {false, text.utf16(), static_cast<int32_t>(text.size())}; }

inline QString toQString(const icu::UnicodeString& text) { return QString::fromUtf16(text.getBuffer(), text.length()); }

}  // namespace IcuText
