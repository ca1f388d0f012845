#include "Update/SignedPackage.h"
#include "Update/UpdateConfiguration.h"

#include <QFile>

#include <cstdio>

/// Installs a newer version of the application: brivanta-install-update SIGNATURE <PACKAGE
///
/// Runs as root, for a user who has given the administrator's password for it. The package comes as an open file, so
/// that nothing is read that the user may not read. The signature is in Base64. Ends with a PackageInstallation.
int main(int argc, char** argv) {
    const UpdateConfiguration configuration = UpdateConfiguration::ofThisBuild();
    QFile package;
    if (argc != 2 || !configuration.isSecure() || !package.open(stdin, QIODevice::ReadOnly)) {
        return static_cast<int>(PackageInstallation::failed);
    }
    qputenv("DEBIAN_FRONTEND", "noninteractive");
    return static_cast<int>(installSignedPackage(
        package, QByteArray::fromBase64(argv[1]), configuration.publicKeyBytes(), QStringLiteral("/var/tmp"),
        // Another package operation may go on, such as the system's own updates.
        {QStringLiteral("/usr/bin/apt-get"), QStringLiteral("-o"), QStringLiteral("DPkg::Lock::Timeout=600"),
         // Nobody is there to answer questions about changed configuration files.
         QStringLiteral("-o"), QStringLiteral("Dpkg::Options::=--force-confdef"), QStringLiteral("-o"),
         QStringLiteral("Dpkg::Options::=--force-confold"), QStringLiteral("install"), QStringLiteral("--yes")}));
}
