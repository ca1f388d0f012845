#include "Style/UserHands.h"

#include "Platform/SecondClick.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>

#include <utility>

using namespace std::chrono_literals;

namespace {

/// So long the next word may take.
constexpr auto pauseInTyping = 2s;
/// So long it takes to notice that something else has the keyboard.
constexpr auto timeToNotice = 1s;

/// Whether the key changes the text in a field, or moves in it, rather than ending it.
bool isTyping(const QKeyEvent& key) {
    QObject* const field = QGuiApplication::focusObject();
    if (!field) return false;
    QInputMethodQueryEvent question(Qt::ImEnabled | Qt::ImHints);
    QCoreApplication::sendEvent(field, &question);
    if (!question.value(Qt::ImEnabled).toBool()) return false;
    switch (key.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return question.value(Qt::ImHints).toInt() & Qt::ImhMultiLine;
        case Qt::Key_Escape:
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
            return false;
        default:
            return true;
    }
}

bool leadsOn(const QKeyEvent& key) { return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab; }

bool isLetter(const QKeyEvent& key) {
    return !key.text().isEmpty() && key.text().front().isPrint() &&
           !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

}  // namespace

UserHands& UserHands::shared() {
    static auto* const hands = new UserHands(QCoreApplication::instance());
    return *hands;
}

UserHands* UserHands::create(QQmlEngine*, QJSEngine*) {
    QJSEngine::setObjectOwnership(&shared(), QJSEngine::CppOwnership);
    return &shared();
}

UserHands::UserHands(QObject* application) : QObject(application) {
    nextLook_.setInterval(100);
    connect(&nextLook_, &QTimer::timeout, this, &UserHands::look);
    application->installEventFilter(this);
}

void UserHands::dropKeysInFlight() { dropping_.setRemainingTime(timeToNotice); }

void UserHands::dropLettersInFlight() { droppingLetters_.setRemainingTime(timeToNotice); }

void UserHands::dropClicksInFlight(const QObject& window) {
    cameInFront_ = &window;
    isAtMouse_ = false;
    dropping_.setRemainingTime(timeToNotice);
}

bool UserHands::eventFilter(QObject* object, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress:
            if (!object->isWindowType()) break;
            isAtMouse_ = false;
            setStepping(leadsOn(static_cast<const QKeyEvent&>(*event)));
            if (areKeysDropped() ||
                (!droppingLetters_.hasExpired() && isLetter(static_cast<const QKeyEvent&>(*event)))) {
                dropKeysInFlight();
                return true;
            }
            noteKey(static_cast<const QKeyEvent&>(*event));
            break;
        case QEvent::InputMethod:
            if (areKeysDropped()) {
                dropKeysInFlight();
                return true;
            }
            isComposing_ = !static_cast<const QInputMethodEvent&>(*event).preeditString().isEmpty();
            typing_.setRemainingTime(pauseInTyping);
            look();
            break;
        case QEvent::MouseMove:
            if (object->isWindowType()) click_.move(static_cast<const QMouseEvent&>(*event));
            setStepping(false);
            break;
        case QEvent::MouseButtonDblClick:
            return (object->isWindowType() && click_.isDropped()) || (object == cameInFront_ && areKeysDropped());
        case QEvent::MouseButtonPress:
            if (object->isWindowType()) {
                click_.press(*object, static_cast<const QMouseEvent&>(*event));
                if (click_.isDropped()) return true;
            }
            if (object == cameInFront_ && areKeysDropped()) {
                dropClicksInFlight(*object);
                return true;
            }
            cameInFront_ = nullptr;
            dropping_ = droppingLetters_ = QDeadlineTimer();  // whoever clicks has seen it
            isAtMouse_ = true;
            if (object->isWindowType()) {
                SecondClick::expect(static_cast<const QWindow&>(*object));
                Q_EMIT pressed(object, static_cast<const QMouseEvent&>(*event).scenePosition());
            }
            [[fallthrough]];
        case QEvent::MouseButtonRelease:
        case QEvent::FocusOut:
            if (object->isWindowType()) QMetaObject::invokeMethod(this, &UserHands::look, Qt::QueuedConnection);
            break;
        default:
            break;
    }
    return false;
}

void UserHands::setStepping(bool areStepping) {
    if (std::exchange(areStepping_, areStepping) != areStepping) Q_EMIT steppingChanged();
}

void UserHands::noteKey(const QKeyEvent& key) {
    if (isTyping(key)) {
        typing_.setRemainingTime(pauseInTyping);
        look();
    } else {
        typing_ = QDeadlineTimer();
        // Queued: the key that ends a text arrives there before anything shows itself.
        QMetaObject::invokeMethod(this, &UserHands::look, Qt::QueuedConnection);
    }
}

void UserHands::look() {
    // Whoever has left our windows types elsewhere, if at all.
    const bool isTyping = QGuiApplication::focusWindow() && (isComposing_ || !typing_.hasExpired());
    const bool areBusy = isTyping || QGuiApplication::mouseButtons() != Qt::NoButton;
    if (areBusy != nextLook_.isActive()) areBusy ? nextLook_.start() : nextLook_.stop();
    if (std::exchange(areBusy_, areBusy) != areBusy) Q_EMIT changed();
}
