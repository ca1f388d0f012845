#pragma once

#include <QQuickItem>

/// Leaves the window's shortcuts to the window. Qt Quick's texts that can only be read would take them all.
class TextKeys : public QObject {
    Q_OBJECT
    QML_ELEMENT
    /// A TextArea
    Q_PROPERTY(QQuickItem* field MEMBER field_ WRITE setField REQUIRED)

  public:
    void setField(QQuickItem* field);

  protected:
    bool eventFilter(QObject* field, QEvent* event) override;

  private:
    QQuickItem* field_ = nullptr;
};
