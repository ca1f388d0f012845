#pragma once

#include "Platform/RunningApplications.h"
#include "UI/ScreenChanges.h"

#include <QQmlEngine>
#include <QQuickWindow>

/// The card that floats over an agent and tells the user to paste. It leaves the keyboard to the agent, and goes when
/// the user turns to any other program. For the interface thread.
class ManualPasteHintWindowController final : public QObject {
  public:
    /// Takes the identifiers that the agent's application may have. False when the agent is not in front.
    bool show(const QString& name, const QStringList& identifiers);
    void dismiss() { panel_.reset(); }

  private:
    bool isTarget(const RunningApplication& application) const;
    void constrainToScreen() const;

    QQmlEngine engine_;
    QStringList targetIdentifiers_;
    std::unique_ptr<RunningApplications> applications_;  // since the first card, as the next one
    std::optional<ScreenChanges> screens_;
    std::unique_ptr<QQuickWindow> panel_;
};
