#include "Style/ScreenReader.h"

#include "Core/Text/AppText.h"

#include <QAccessibleObject>
#include <QCoreApplication>
#include <QTimer>

#include <deque>

using namespace std::chrono_literals;

namespace {

/// A message that stands nowhere on the screen. Screen readers read one out as soon as it appears.
class SpokenNews final : public QAccessibleObject {
  public:
    using QAccessibleObject::QAccessibleObject;

    QAccessibleInterface* parent() const override {
        return QAccessible::queryAccessibleInterface(QCoreApplication::instance());
    }
    QAccessibleInterface* child(int /*index*/) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(const QAccessibleInterface* /*child*/) const override { return -1; }
    QString text(QAccessible::Text kind) const override {
        return kind == QAccessible::Name ? object()->objectName() : QString();
    }
    QAccessible::Role role() const override { return QAccessible::Notification; }
    QAccessible::State state() const override { return {}; }
};

/// The reader asks for the text only when it has heard of the message, so each one stays a while.
void appear(const QString& text) {
    static std::deque<QObject*> messages;
    constexpr std::size_t keptMessages = 10;
    if (messages.size() == keptMessages) {
        delete messages.front();
        messages.pop_front();
    }
    auto* const message = messages.emplace_back(new QObject(QCoreApplication::instance()));
    message->setObjectName(text);
    auto* const news = new SpokenNews(message);
    QAccessible::registerAccessibleInterface(news);
    QAccessibleEvent appearance(news, QAccessible::ObjectShow);
    QAccessible::updateAccessibility(&appearance);
}

/// What is still to be said
struct Waiting {
    QStringList texts;
    int listeners = 0;
    QTimer end;

    Waiting() {
        // Readers fall silent when the keyboard goes elsewhere, as it often does when something has happened.
        end.setInterval(200ms);
        end.setSingleShot(true);
        QObject::connect(&end, &QTimer::timeout, [this] {
            if (listeners > 0) return;
            for (const QString& text : std::exchange(texts, {})) appear(text);
        });
    }
};

Waiting& waiting() {
    static auto* const waiting = new Waiting;
    return *waiting;
}

}  // namespace

QString ScreenReader::nameOf(const QString& text, bool isEnabled, const QString& subject) {
    const QString name = subject.isEmpty() ? text : AppText::bilingual(u"%1，%2", u"%1, %2", {text, subject});
    return isEnabled || name.isEmpty() ? name : AppText::bilingual(u"%1（不可用）", u"%1 (unavailable)", {name});
}

QString ScreenReader::placeOf(int index, int count) {
    return AppText::bilingual(u"第 %1 项，共 %2 项", u"%1 of %2", {index + 1, count});
}

QString ScreenReader::sentences(const QStringList& texts) {
    static const QString ends = QStringLiteral("。！？….!?");
    QStringList sentences;
    for (const QString& text : texts) {
        if (text.isEmpty()) continue;
        sentences.append(ends.contains(text.back()) ? text : AppText::bilingual(u"%1。", u"%1.", {text}));
    }
    return sentences.join(AppText::bilingual(u"", u" "));
}

void ScreenReader::follow(QObject* item) {
    QAccessibleEvent focus(item, QAccessible::Focus);
    QAccessible::updateAccessibility(&focus);
}

void ScreenReader::say(const QString& text) {
    if (text.isEmpty() || !QAccessible::isActive()) return;
    waiting().texts.append(text);
    waiting().end.start();
}

void ScreenReader::holdBack(bool isListening) {
    waiting().listeners += isListening ? 1 : -1;
    waiting().end.start();
}

void ScreenReader::endSpeech() {
    QAccessible::installUpdateHandler([](QAccessibleEvent* /*event*/) {});
}
