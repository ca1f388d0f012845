#pragma once

#include <QJSValue>
#include <QQmlEngine>

/// The texts of AppText in QML:
///
///     AppText.bilingual("已保存“%1”", "Saved “%1”", [title])
class AppTextType final : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(AppText)
    QML_SINGLETON
    /// A function in a property, so that every text made with it is made again when the names in it change.
    Q_PROPERTY(QJSValue bilingual READ bilingual NOTIFY changed)
    /// For sizes: the same in English is longer.
    Q_PROPERTY(bool usesChinese READ usesChinese CONSTANT)
    Q_PROPERTY(QString recordingCountdownCaption READ recordingCountdownCaption CONSTANT)

  public:
    explicit AppTextType(QJSEngine& engine);
    static AppTextType* create(QQmlEngine*, QJSEngine* engine) { return new AppTextType(*engine); }

    const QJSValue& bilingual() const { return bilingual_; }
    static bool usesChinese();
    /// "3:07"
    Q_INVOKABLE static QString formatDuration(qint64 milliseconds);
    static QString recordingCountdownCaption();

  Q_SIGNALS:
    void changed();

  private:
    QJSValue bilingual_;
};
