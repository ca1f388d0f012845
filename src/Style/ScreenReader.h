#pragma once

#include <QQmlEngine>

/// What Qt Quick doesn't tell a screen reader by itself.
class ScreenReader final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

  public:
    /// The name of a control, which also says what it belongs to, if that must be told, and when it can't be used: Qt
    /// Quick has no state for that.
    Q_INVOKABLE static QString nameOf(const QString& text, bool isEnabled, const QString& subject = {});
    /// Where something stands in a list: "3 of 12". Qt Quick knows only the rows that are seen.
    Q_INVOKABLE static QString placeOf(int index, int count);
    /// One text of several that stand apart on the screen: each gets the full stop of its language if it has no end.
    Q_INVOKABLE static QString sentences(const QStringList& texts);
    /// Says that the keyboard is at this item now. Qt Quick does so itself, but not for a menu.
    Q_INVOKABLE static void follow(QObject* item);

    /// Has news read out, wherever the user is: it needs no window of ours. Nothing happens without a screen reader.
    Q_INVOKABLE static void say(const QString& text);
    /// While a recording listens, which would hear it, news waits. Each recording says when it begins and ends.
    static void holdBack(bool isListening);

    /// From here on nobody is told anything. To be called before the windows are destroyed: Qt Quick also tells of
    /// controls that are half gone, and crashes when a screen reader then asks what they are.
    static void endSpeech();
};
