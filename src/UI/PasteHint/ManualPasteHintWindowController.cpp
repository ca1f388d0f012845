#include "UI/PasteHint/ManualPasteHintWindowController.h"

#include "Core/Error.h"
#include "Platform/ApplicationAliases.h"

#include <QGuiApplication>
#include <QQmlComponent>
#include <QScreen>

#include <algorithm>

bool ManualPasteHintWindowController::show(const QString& name, const QStringList& identifiers) {
    dismiss();
    targetIdentifiers_ = identifiers;
    if (!applications_) {
        applications_ = std::make_unique<RunningApplications>();
        connect(applications_.get(), &RunningApplications::activated, this, [this](const RunningApplication& now) {
            if (!isTarget(now)) dismiss();
        });
    }
    const auto front = applications_->frontmost();
    if (!front || !isTarget(*front)) return false;

    QQmlComponent component(&engine_);
    component.setData("import Brivanta.UI\nManualPasteHintPanel {}", {});
    panel_.reset(
        qobject_cast<QQuickWindow*>(component.createWithInitialProperties({{QStringLiteral("agentName"), name}})));
    if (!panel_) throw Error(component.errorString());
    if (!screens_) screens_.emplace();
    connect(&*screens_, &ScreenChanges::changed, panel_.get(), [this] { constrainToScreen(); });
    constrainToScreen();
    panel_->show();
    return true;
}

bool ManualPasteHintWindowController::isTarget(const RunningApplication& application) const {
    return std::ranges::any_of(targetIdentifiers_, [&](const QString& identifier) {
        return ApplicationAliases::isSame(identifier, application);
    });
}

void ManualPasteHintWindowController::constrainToScreen() const {
    const QScreen* screen = QGuiApplication::screenAt(QCursor::pos());
    if (!screen) screen = QGuiApplication::primaryScreen();
    if (!screen) return;
    constexpr QSize largest(470, 244);
    constexpr QSize margins(40, 40);
    const QRect room = screen->availableGeometry();
    QRect card({}, largest.boundedTo(room.size() - margins));
    card.moveCenter(room.center());
    panel_->setGeometry(card);
}
