#pragma once

#include <QIcon>
#include <QQuickPaintedItem>

/// The picture of another program, by the name in the desktop's icon theme or the path that its desktop entry gives.
class ApplicationIcon : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY nameChanged)
    /// False when there is nothing to show.
    Q_PROPERTY(bool exists READ exists NOTIFY nameChanged)

  public:
    explicit ApplicationIcon(QQuickItem* parent = nullptr);

    const QString& name() const { return name_; }
    void setName(const QString& name);
    bool exists() const { return !icon_.isNull(); }

    void paint(QPainter* painter) override;

  Q_SIGNALS:
    void nameChanged();

  private:
    QString name_;
    QIcon icon_;
};
