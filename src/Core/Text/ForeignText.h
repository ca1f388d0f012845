#pragma once

#include "Core/Text/Secrets.h"

#include <QString>

/// What another program has written into its windows, such as a title or the name of a button.
///
/// It may hold a secret that the user never meant to hand on. So nothing else takes it for a text: whoever keeps it, or
/// shows it to anybody but this user, has to ask for what is left without secrets.
class ForeignText {
  public:
    ForeignText() = default;
    ForeignText(QString text) : text_(std::move(text)) {}

    /// With "[…]" in place of each secret. Takes time in proportion to the text.
    QString withoutSecrets() const { return Secrets::hidden(text_); }
    /// To look for something by it, and forget it.
    const QString& asWritten() const { return text_; }

    bool operator==(const ForeignText&) const = default;

  private:
    QString text_;
};
