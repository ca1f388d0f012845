#pragma once

#include "Core/Text/Secrets.h"
#include "Core/Text/VisibleText.h"

#include <QString>

/// What another program has written into its windows, such as a title or the name of a button.
///
/// It may hold a secret that the user never meant to hand on. So nothing else takes it for a text, and whoever keeps it
/// has to ask for what may be kept.
class ForeignText {
  public:
    ForeignText() = default;
    ForeignText(QString text) : text_(std::move(text)) {}

    /// With "[…]" in place of each secret, and as people see it. Takes time in proportion to the text.
    QString forRecording() const { return Secrets::hidden(Text::visible(text_)); }
    /// To look for something by it, and forget it.
    const QString& asWritten() const { return text_; }

    bool operator==(const ForeignText&) const = default;

  private:
    QString text_;
};
