#pragma once

#include <QString>

namespace Text {

/// The language in a locale identifier, such as "zh" in "zh-Hans_CN"; empty when it names none.
QString languageCode(const QString& localeIdentifier);

}  // namespace Text
