#pragma once

#include "Bundle/TaskAssembly/Markdown.h"
#include "Core/Text/WhiteSpace.h"

#include <QStringList>

/// How texts from outside get into TASK.md. Documents of an earlier generation, which are recognised to the letter,
/// have them almost as they were; since then they can't pass for parts of the document.
class TaskTexts {
  public:
    explicit TaskTexts(bool isPresent) : isPresent_(isPresent) {}

    bool isPresent() const { return isPresent_; }

    QString line(const QString& text) const { return isPresent_ ? Markdown::line(text) : Text::singleLine(text); }
    QString paragraph(const QString& text) const { return isPresent_ ? Markdown::paragraph(text) : text; }
    QString code(const QString& text) const {
        return isPresent_ ? Markdown::code(text) : u'`' + Text::singleLine(text) + u'`';
    }
    QString code(const std::vector<QString>& texts, const QString& separator = QStringLiteral(", ")) const {
        QStringList spans;
        for (const QString& text : texts) spans << code(text);
        return spans.join(separator);
    }
    /// Chosen by strangers, as titles and addresses are.
    QString name(const QString& text) const { return isPresent_ ? Markdown::code(text) : Text::singleLine(text); }

  protected:
    bool isPresent_;
};
