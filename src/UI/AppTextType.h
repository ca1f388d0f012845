#pragma once

#include <QQmlEngine>

/// The texts of AppText in QML:
///
///     AppText.bilingual("已保存“%1”", "Saved “%1”", [title])
class AppTextType final : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(AppText)
    QML_SINGLETON
    Q_PROPERTY(QString recordingCountdownCaption READ recordingCountdownCaption CONSTANT)

  public:
    Q_INVOKABLE QString bilingual(const QString& chinese, const QString& english, const QStringList& values = {}) const;
    /// "03:07"
    Q_INVOKABLE static QString minutesAndSeconds(qint64 milliseconds);
    static QString recordingCountdownCaption();
};
