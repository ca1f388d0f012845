#pragma once

#include <QString>

/// Where this build looks for updates, and which version it is: settings of the build.
struct UpdateConfiguration {
    QString feedURL;
    QString publicKey;  ///< Ed25519, in Base64
    QString version;    ///< as people read it: "1.4"
    QString build;      ///< counts the packages of one version

    static UpdateConfiguration ofThisBuild();

    /// Whether updates can be had, from the one address of a feed and signed by a known key.
    bool isSecure() const;
    QByteArray publicKeyBytes() const;
    /// As feeds number versions: "1.4.57".
    QString machineVersion() const { return version + u'.' + build; }
};
