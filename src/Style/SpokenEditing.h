#pragma once

#include <QQuickItem>

#include <optional>

/// Tells screen readers what the user types, deletes and selects in a text field. Qt Quick only says where the cursor
/// is. Of a hidden text, such as a key, they learn how many characters come and go.
class SpokenEditing : public QObject {
    Q_OBJECT
    QML_ELEMENT
    /// A TextField or TextArea
    Q_PROPERTY(QQuickItem* field MEMBER field_ WRITE setField REQUIRED)

  public:
    void setField(QQuickItem* field);

  private Q_SLOTS:
    void noteText();
    void noteSelection();

  private:
    std::optional<QString> readableText() const;

    QQuickItem* field_ = nullptr;
    /// What the reader knows to be there. Nothing without a reader, or while the keyboard is elsewhere: a long text
    /// takes time to read.
    std::optional<QString> told_;
};
