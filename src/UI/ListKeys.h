#pragma once

#include <QDeadlineTimer>
#include <QQmlEngine>

/// Where keys lead to in a list, the same in all lists: arrows, pages, both ends, and the beginning of a name.
class ListKeys : public QObject {
    Q_OBJECT
    QML_ELEMENT
    /// In milliseconds; whoever has paused for longer begins another name.
    Q_PROPERTY(int pauseInTyping MEMBER pauseInTyping_)

  public:
    /// How many rows further down the key leads in a list of so many, of which `seen` are seen at once; 0 for other
    /// keys. It may lead beyond the list.
    Q_INVOKABLE static int distance(int key, int count, int seen);
    /// The next row whose name begins with what was typed, `current` when there is none, and -1 when nothing was typed.
    /// One letter, pressed again and again, goes through all that begin with it.
    Q_INVOKABLE int find(const QString& typed, int modifiers, const QStringList& names, int current);

  private:
    int pauseInTyping_ = 1000;
    QDeadlineTimer pause_;
    QString beginning_;
};
