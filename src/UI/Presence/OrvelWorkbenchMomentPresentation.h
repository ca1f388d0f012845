#pragma once

#include <QQmlEngine>

namespace WorkbenchBubble {
Q_NAMESPACE
QML_ELEMENT
enum class Tint { Blue, Red, Orange, Green };
Q_ENUM_NS(Tint)
/// What a click on the bubble opens.
enum class Action { None, OpenNewTaskNaming, OpenRequiredSetup };
Q_ENUM_NS(Action)
}  // namespace WorkbenchBubble

/// How the character looks at a moment, and what it says in its speech bubble.
struct OrvelWorkbenchMomentPresentation {
    Q_GADGET
    Q_PROPERTY(QStringList assetCandidates MEMBER assetCandidates)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(QString symbol MEMBER symbol)
    Q_PROPERTY(WorkbenchBubble::Tint tint MEMBER tint)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(WorkbenchBubble::Action action MEMBER action)
    Q_PROPERTY(QString accessibilityLabel MEMBER accessibilityLabel)

  public:
    QString title;
    QString message;
    QString symbol;
    WorkbenchBubble::Tint tint{};
    QStringList assetCandidates;  ///< the first one that exists is shown
    QString accessibilityLabel;
    WorkbenchBubble::Action action{};
    double progress = -1;  ///< from 0 to 1; -1 without one

    bool operator==(const OrvelWorkbenchMomentPresentation&) const = default;
};
