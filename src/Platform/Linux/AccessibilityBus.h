#pragma once

#include "Platform/AccessibilityError.h"
#include "Platform/AccessibleElements.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDeadlineTimer>

#include <chrono>
#include <vector>

/// Puts questions to the programs on the accessibility bus and waits for the answers, but never for long.
///
/// The library that others use for this has one time limit for the whole process and serves only one thread.
class AccessibilityBus {
  public:
    /// Waits `answerLimit` for one answer of a program; when `deadline` has passed, every question throws `outOfTime`.
    /// Throws AccessibilityError when programs must not be asked.
    AccessibilityBus(std::chrono::milliseconds answerLimit, QDeadlineTimer deadline);
    /// Of the connection that all objects of this class share.
    static QString connectionName() { return QStringLiteral("accessibility"); }

    /// The first value of the answer. Throws AccessibilityError.
    QVariant ask(const AccessibleElement& element, const QString& interface, const QString& question,
                 const QVariantList& arguments = {}) const;
    QVariant property(const AccessibleElement& element, const QString& interface, const QString& name) const;
    struct Question {
        AccessibleElement element;
        QString interface;
        QString name;
        QVariantList arguments{};
    };
    /// Puts them all at once; an answer that does not come is invalid. A program that is drawing may let each question
    /// wait for a whole picture, but then answers all that have come meanwhile.
    std::vector<QVariant> askAll(const std::vector<Question>& questions) const;

    /// The programs that describe their windows.
    std::vector<AccessibleElement> programs() const;
    std::vector<AccessibleElement> children(const AccessibleElement& element) const;
    enum class Relation : uint {
        labelFor = 1,
        labelledBy = 2,
        embeds = 13,  ///< a browser's window, the page that is on
    };
    /// What the element says that it belongs to in this way.
    std::vector<AccessibleElement> related(const AccessibleElement& element, Relation wanted) const;
    /// What it is made with, such as "gtk" or "Qt".
    std::optional<QString> toolkitOf(const QString& program) const;
    /// Who really answers there.
    qint32 processOf(const QString& program) const;

  private:
    QDBusMessage call(const QDBusConnection& bus, const QDBusMessage& question, std::chrono::milliseconds limit) const;
    std::vector<QDBusMessage> callAll(const QDBusConnection& bus, const std::vector<QDBusMessage>& questions,
                                      std::chrono::milliseconds limit) const;
    QDBusConnection connect() const;

    const std::chrono::milliseconds answerLimit_;
    const QDeadlineTimer deadline_;
    const QDBusConnection bus_;
};

/// What can be read from an answer when it has these types; nothing for any other. Reading other types ends the
/// process.
std::optional<QDBusArgument> argumentIn(const QVariant& answer, const QString& signature);

/// A reference to an element, as programs write it into their answers; nothing for one that leads nowhere.
std::optional<AccessibleElement> elementIn(const QVariant& answer);
std::vector<AccessibleElement> elementsIn(const QVariant& answer);

/// Calls the function, for what may be missing in a program. Only the end of all time is passed on.
template <typename Function>
auto ifAnswered(Function function) -> std::optional<decltype(function())> {
    try {
        return function();
    } catch (const AccessibilityError& error) {
        if (error.kind() == AccessibilityError::Kind::outOfTime) throw;
        return std::nullopt;
    }
}
