#pragma once

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Core/Files/VantleFileHash.h"
#include "Support/CraftedArchive.h"

#include <map>

/// The files of a work bundle by their names, to be changed and packed again.
using BundleFiles = std::map<QString, QByteArray>;

inline BundleFiles unpacked(const QString& zipPath) {
    const VantleArchiveIO archive(zipPath);
    BundleFiles files;
    for (const QString& name : archive.entryNames()) files[name] = archive.readEntry(name, 100 << 20);
    return files;
}

inline QByteArray packed(const BundleFiles& files) {
    CraftedArchive archive{.members = {}};
    for (const auto& [name, content] : files) archive.members.emplace_back(name.toUtf8(), content);
    return archive.bytes();
}

/// What checksums.sha256 should say about the other files.
inline QByteArray checksums(const BundleFiles& files) {
    QByteArray lines;
    for (const auto& [name, content] : files) {
        if (name == QStringLiteral("checksums.sha256")) continue;
        lines += VantleFileHash::hexDigest(content).toUtf8() + "  " + name.toUtf8() + '\n';
    }
    return lines;
}
