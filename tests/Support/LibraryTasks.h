#pragma once

#include "Core/Models/Bundle/VantleBundleResult.h"
#include "Core/Models/Library/VantleTaskRecord.h"

#include <QFile>

#include <stdexcept>

/// Tasks and bundles for tests of the task library. A number stands for the identity; a bundle's ZIP holds only that.

inline QUuid taskID(uint number) { return {number, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}; }

/// As a build leaves it, outside the library.
inline VantleBundleResult builtBundle(const QString& folder, uint number) {
    const QByteArray content = QByteArray::number(number);
    const QString path = folder + QStringLiteral("/built-%1.zip").arg(number);
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.flush()) {
        throw std::runtime_error(file.errorString().toStdString());
    }
    return {.bundleID = taskID(number), .zipPath = path, .byteSize = content.size()};
}

inline VantleBundleRevisionResult revisedBundle(const QString& folder, uint number, const QString& title) {
    VantleBundleRevisionResult bundle;
    bundle.bundleID = taskID(number);
    bundle.zipPath = builtBundle(folder, number).zipPath;
    bundle.title = title;
    return bundle;
}

/// As the library stores it. The higher the number, the newer the task.
inline VantleTaskRecord taskRecord(uint number) {
    VantleTaskRecord record;
    record.id = taskID(number);
    record.title = QStringLiteral("Task %1").arg(number);
    record.createdAt = Date(std::chrono::hours(number));
    record.zipFileName = VantleTaskRecord::archiveName(record.id);
    return record;
}
