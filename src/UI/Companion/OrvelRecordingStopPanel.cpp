#include "UI/Companion/OrvelRecordingStopPanel.h"

#include "Core/Error.h"
#include "Core/Time/Clock.h"
#include "Platform/PointerButtons.h"
#include "UI/Panel.h"

#include <QCursor>
#include <QQmlComponent>

#include <algorithm>

using namespace std::chrono_literals;

OrvelRecordingStopPanel::OrvelRecordingStopPanel(QQmlEngine& engine, Clock& clock) : engine_(engine), clock_(clock) {
    pointerLooks_.setInterval(33ms);
    connect(&pointerLooks_, &QTimer::timeout, this, &OrvelRecordingStopPanel::followPointer);
}

OrvelRecordingStopPanel::~OrvelRecordingStopPanel() = default;

QRect OrvelRecordingStopPanel::frame(const QRect& badge, const QRect& area) {
    constexpr int gap = 6;
    QRect card(badge.left(), badge.bottom() + 1 + gap, 160, 52);
    card.moveLeft(std::min(std::max(card.left(), area.left()), area.right() + 1 - card.width()));
    if (card.bottom() > area.bottom()) card.moveBottom(badge.top() - 1 - gap);
    return card;
}

void OrvelRecordingStopPanel::show(const QRect& badge, const QRect& area) {
    QQmlComponent component(&engine_);
    component.setData("import Brivanta.UI\nOrvelRecordingStopCard {}", {});
    panel_.reset(qobject_cast<Panel*>(component.create()));
    if (!panel_) throw InternalError(component.errorString());
    connect(panel_.get(), SIGNAL(stopPressed()), this, SIGNAL(stopPressed()), Qt::QueuedConnection);
    follow(badge, area);
    panel_->show();
    leaveTime_.reset();
    escape_ = std::make_unique<EscapeKeyMonitor>(
        [this] { QMetaObject::invokeMethod(this, &OrvelRecordingStopPanel::hide, Qt::QueuedConnection); });
    pointerLooks_.start();
    Q_EMIT shownChanged();
}

void OrvelRecordingStopPanel::follow(const QRect& badge, const QRect& area) {
    if (!panel_) return;
    badge_ = badge;
    panel_->setGeometry(frame(badge, area));
}

void OrvelRecordingStopPanel::hide() {
    if (!panel_) return;
    pointerLooks_.stop();
    escape_.reset();
    panel_.release()->deleteLater();  // this may be its button's doing
    Q_EMIT shownChanged();
}

void OrvelRecordingStopPanel::followPointer() {
    constexpr auto patience = 2s;
    const bool isUsed = (badge_ | panel_->geometry()).contains(QCursor::pos()) || isPointerButtonPressed();
    if (isUsed) {
        leaveTime_.reset();
    } else if (!leaveTime_) {
        leaveTime_ = clock_.monotonic();
    } else if (clock_.monotonic() - *leaveTime_ >= patience) {
        hide();
    }
}
