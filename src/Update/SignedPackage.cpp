#include "Update/SignedPackage.h"

#include "Update/Ed25519.h"

#include <QProcess>
#include <QTemporaryDir>

namespace {

bool copy(QFileDevice& from, QFile& to) {
    constexpr qint64 pieceBytes = 1 << 20;
    while (to.size() <= largestPackage) {
        const QByteArray piece = from.read(pieceBytes);
        if (piece.isEmpty()) return from.error() == QFileDevice::NoError;
        if (to.write(piece) != piece.size()) return false;
    }
    return false;
}

bool isSigned(QFile& file, QByteArrayView signature, QByteArrayView publicKey) {
    const uchar* const content = file.map(0, file.size());
    return content && isSignedWithEd25519({content, file.size()}, signature, publicKey);
}

}  // namespace

PackageInstallation installSignedPackage(QFileDevice& package, QByteArrayView signature, QByteArrayView publicKey,
                                         const QString& folder, QStringList installer) {
    using enum PackageInstallation;
    const QTemporaryDir own(folder + QStringLiteral("/brivanta-update-XXXXXX"));
    QFile file(own.filePath(QStringLiteral("brivanta.deb")));
    if (!own.isValid() || !file.open(QIODevice::ReadWrite | QIODevice::NewOnly) || !copy(package, file) ||
        !file.flush()) {
        return failed;
    }
    if (!isSigned(file, signature, publicKey)) return notSigned;
    const QString program = installer.takeFirst();
    return QProcess::execute(program, installer << file.fileName()) == 0 ? installed : failed;
}
