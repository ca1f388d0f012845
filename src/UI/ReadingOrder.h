#pragma once

#include <QAbstractItemModel>
#include <QQuickItem>

/// Lets screen readers read the rows of a ListView from top to bottom. Without this they get them in the order in which
/// they were made.
class ReadingOrder : public QObject {
    Q_OBJECT
    QML_ELEMENT
    /// The item that holds the rows, each with an `index`
    Q_PROPERTY(QQuickItem* rows MEMBER rows_ WRITE setRows REQUIRED)
    /// Needed when rows can be moved
    Q_PROPERTY(QAbstractItemModel* model MEMBER model_ WRITE setModel)

  public:
    void setRows(QQuickItem* rows);
    void setModel(QAbstractItemModel* model);

  private:
    void askForOrder();
    void order();

    QQuickItem* rows_ = nullptr;
    QAbstractItemModel* model_ = nullptr;
    bool isOrderAwaited_ = false;
};
