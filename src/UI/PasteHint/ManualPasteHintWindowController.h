#pragma once

#include "Core/Async/AsyncScope.h"
#include "Platform/RunningApplications.h"
#include "UI/ScreenChanges.h"

#include <QQmlEngine>
#include <QQuickWindow>

/// The card that floats over an agent and tells the user to paste. It stands beside the field to paste into, leaves the
/// keyboard to the agent, and goes when the user turns to any other program. For the interface thread.
class ManualPasteHintWindowController final : public QObject {
    Q_OBJECT

  public:
    explicit ManualPasteHintWindowController(QQmlEngine& engine) : engine_(engine) {}

    /// False when the agent, to which the window belongs, is not in front. An agent that is a page in a browser needs
    /// the file itself, which `showFile` shows to the user; for others it is empty.
    bool show(const QString& name, const DesktopWindow& agent, const std::function<void()>& showFile = {});
    void dismiss();

  private Q_SLOTS:
    void showFile() const { showFile_(); }

  private:
    Async<> showBesideField(DesktopWindow agent);
    void place(const DesktopWindow& agent, const std::optional<QRect>& field) const;

    QQmlEngine& engine_;
    qint32 process_ = 0;                                 ///< the agent's
    std::function<void()> showFile_;                     // may be empty
    std::unique_ptr<RunningApplications> applications_;  // since the first card, as the next one
    std::optional<ScreenChanges> screens_;
    std::unique_ptr<QQuickWindow> panel_;
    AsyncScope search_;
};
