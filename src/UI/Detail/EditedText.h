#pragma once

#include <QString>

/// A text of a work bundle that the user may have changed.
struct EditedText {
    QString text;
    QString original;

    bool isChanged() const { return text != original; }
    /// More than a word was typed: nobody wants to write it again.
    bool hasMuchToLose() const;
};
