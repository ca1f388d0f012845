#pragma once

#include <QAbstractListModel>
#include <QQmlEngine>
#include <QUuid>

#include <functional>

/// A list for a ListView, which keeps its place in it: from one state to the next, the view is told which rows came,
/// went, moved or look different. The delegate gets what a row shows as its property `row`.
class RowList : public QAbstractListModel {
    Q_OBJECT
    QML_ANONYMOUS

  public:
    struct Row {
        QUuid id;
        QVariant content;
    };

    /// Every id stands once.
    void show(const std::vector<Row>& rows);
    const std::vector<Row>& rows() const { return rows_; }
    /// Lets `change` alter what each row shows, which returns whether it did.
    void update(const std::function<bool(Row&)>& change);
    /// -1 when there is no such row.
    int indexOf(const QUuid& id) const;

    int rowCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

  private:
    void removeMissing(const std::vector<Row>& rows);
    void put(int index, const Row& row);

    std::vector<Row> rows_;
};
