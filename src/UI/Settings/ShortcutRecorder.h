#pragma once

#include "App/Setup/GlobalShortcutSetup.h"

#include <QQuickItem>

/// Takes the next combination of keys as the global shortcut, for as long as it has the keyboard; when that can't be
/// had, the one after it. Delete removes the shortcut, Escape leaves it as it is.
class ShortcutRecorder : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(GlobalShortcutSetup* shortcut MEMBER shortcut_ REQUIRED)

  public:
    ~ShortcutRecorder() override;

  Q_SIGNALS:
    /// A key has decided. Something else should take the keyboard now.
    void finished();

  protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void itemChange(ItemChange change, const ItemChangeData& value) override;

  private:
    void setRecording(bool isRecording);

    GlobalShortcutSetup* shortcut_ = nullptr;
    bool isRecording_ = false;
};
