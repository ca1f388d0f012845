#include "UI/RowList.h"

#include <algorithm>
#include <set>

void RowList::show(const std::vector<Row>& rows) {
    if (rows_.empty()) {
        beginResetModel();
        rows_ = rows;
        endResetModel();
        return;
    }
    removeMissing(rows);
    for (int index = 0; index < int(rows.size()); ++index) put(index, rows[std::size_t(index)]);
}

void RowList::removeMissing(const std::vector<Row>& rows) {
    std::set<QUuid> ids;
    for (const Row& row : rows) ids.insert(row.id);
    for (int index = int(rows_.size()) - 1; index >= 0; --index) {
        if (ids.contains(rows_[std::size_t(index)].id)) continue;
        beginRemoveRows({}, index, index);
        rows_.erase(rows_.begin() + index);
        endRemoveRows();
    }
}

/// All rows before this one have their place already.
void RowList::put(int index, const Row& row) {
    const bool isThere = index < int(rows_.size()) && rows_[std::size_t(index)].id == row.id;
    const int old = isThere ? index : indexOf(row.id);
    if (old < 0) {
        beginInsertRows({}, index, index);
        rows_.insert(rows_.begin() + index, row);
        endInsertRows();
        return;
    }
    if (old != index) {
        beginMoveRows({}, old, old, {}, index);
        std::rotate(rows_.begin() + index, rows_.begin() + old, rows_.begin() + old + 1);
        endMoveRows();
    }
    QVariant& content = rows_[std::size_t(index)].content;
    if (content == row.content) return;
    content = row.content;
    Q_EMIT dataChanged(createIndex(index, 0), createIndex(index, 0));
}

void RowList::update(const std::function<bool(Row&)>& change) {
    // Told of many rows one by one, a view takes long.
    const int end = rowCount();
    int first = end;
    for (int index = 0; index <= end; ++index) {
        if (index < end && change(rows_[std::size_t(index)])) {
            first = std::min(first, index);
        } else if (first < index) {
            Q_EMIT dataChanged(createIndex(std::exchange(first, end), 0), createIndex(index - 1, 0));
        }
    }
}

int RowList::indexOf(const QUuid& id) const {
    const auto row = std::ranges::find(rows_, id, &Row::id);
    return row == rows_.end() ? -1 : int(row - rows_.begin());
}

int RowList::rowCount(const QModelIndex& parent) const { return parent.isValid() ? 0 : int(rows_.size()); }

QVariant RowList::data(const QModelIndex& index, int) const { return rows_.at(std::size_t(index.row())).content; }

QHash<int, QByteArray> RowList::roleNames() const { return {{Qt::DisplayRole, "row"}}; }
