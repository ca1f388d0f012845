#pragma once

#include <QFileDialog>
#include <QQmlEngine>

/// The desktop's dialog in which the user chooses one file, or several. It stands in front of the window that has the
/// keyboard.
class OpenPanel : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title MEMBER title_)
    Q_PROPERTY(QString prompt MEMBER prompt_)  ///< on the button that takes the file
    Q_PROPERTY(QString folder MEMBER folder_)  ///< in which it begins; the next time, in the one chosen from
    Q_PROPERTY(Place place MEMBER place_)      ///< the same, for one of the user's own folders
    Q_PROPERTY(QString nameFilter MEMBER nameFilter_)
    Q_PROPERTY(bool takesSeveral MEMBER takesSeveral_)

  public:
    enum Place { Anywhere, Pictures, Music };
    Q_ENUM(Place)

    using QObject::QObject;

    Q_INVOKABLE void open();
    /// Closes the one that is open, without a choice: it would keep the keyboard from every window of ours.
    static void dismiss();

  Q_SIGNALS:
    void chosen(const QString& path);
    void chosenSeveral(const QStringList& paths);

  private:
    QString title_, prompt_, folder_, nameFilter_;
    Place place_ = Anywhere;
    bool takesSeveral_ = false;
    std::unique_ptr<QFileDialog> dialog_;
};
