#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

/// The file in which a store keeps what must survive a restart. A link, at its place or on the way there, and more
/// bytes than the store reads again are refused with the RecoveryStoreError `unsafePath`. Other failures are
/// FileErrors.
namespace StoreFile {

/// Nothing when there is no file.
std::optional<QByteArray> read(const QString& path, qint64 maximumBytes);
/// Replaces the whole content in one step.
void write(const QString& path, const QByteArray& content, qint64 maximumBytes);

}  // namespace StoreFile
