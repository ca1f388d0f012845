#pragma once

#include <QByteArrayView>
#include <QFileDevice>
#include <QStringList>

/// In bytes; a larger one is neither downloaded nor installed.
inline constexpr qint64 largestPackage = 1LL << 30;

/// The end of brivanta-install-update, as its exit code.
enum class PackageInstallation {
    installed,
    failed,
    notSigned,  ///< nobody has looked at the package
};

/// Copies a package into a folder of its own below `folder`, which only this user can change, and runs the installer
/// with the copy as its last argument if the owner of the key has signed that copy. Waits for it and removes the copy.
PackageInstallation installSignedPackage(QFileDevice& package, QByteArrayView signature, QByteArrayView publicKey,
                                         const QString& folder, QStringList installer);
