#include "UI/ReadingOrder.h"

#include <algorithm>

void ReadingOrder::setRows(QQuickItem* rows) {
    rows_ = rows;
    connect(rows, &QQuickItem::childrenChanged, this, &ReadingOrder::askForOrder);
    askForOrder();
}

void ReadingOrder::setModel(QAbstractItemModel* model) {
    model_ = model;
    connect(model, &QAbstractItemModel::rowsMoved, this, &ReadingOrder::askForOrder);
}

void ReadingOrder::askForOrder() {
    if (std::exchange(isOrderAwaited_, true)) return;
    QMetaObject::invokeMethod(this, &ReadingOrder::order, Qt::QueuedConnection);
}

void ReadingOrder::order() {
    isOrderAwaited_ = false;
    QList<QQuickItem*> items = rows_->childItems();
    items.removeIf([](const QQuickItem* item) { return !item->property("index").isValid(); });
    const auto place = [](const QQuickItem* item) { return item->property("index").toInt(); };
    if (std::ranges::is_sorted(items, {}, place)) return;
    std::ranges::stable_sort(items, {}, place);
    for (int i = 1; i < items.size(); ++i) items[i]->stackAfter(items[i - 1]);
}
