#pragma once

#include <QString>

#include <optional>

namespace Text {

/// The address of a page on the web ("http" or "https", with a host), or nothing when the text is none.
///
/// It stays as it was written, since QUrl changes letter case and escapes; only characters that no address may hold
/// are escaped. Secrets don't stay: in place of a token, for example, stands "***", and a password is left out. So
/// whoever asks here may record the answer.
std::optional<QString> webAddress(const QString& text);

}  // namespace Text
