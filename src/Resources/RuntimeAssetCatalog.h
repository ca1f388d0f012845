#pragma once

#include "Core/Json/JsonRecord.h"

/// A part of the application that is downloaded after it was installed.
struct RuntimeAsset {
    struct File {
        QString path;  ///< from the asset's folder on
        qint64 bytes = 0;
        QString sha256;

        bool operator==(const File&) const = default;
        void describe(JsonMembers& json);
    };

    QString id;
    QString url;
    qint64 bytes = 0;  ///< of the download
    QString sha256;    ///< of the download
    QString kind;      ///< "file" when the download is the asset's only file, "zip" when it holds them
    std::vector<File> files;

    bool operator==(const RuntimeAsset&) const = default;
    void describe(JsonMembers& json);
};

/// Says where the downloadable parts lie and what exactly they are: the speech model, "whisper", and the artwork of the
/// second character, "irvessa". scripts/make-asset-catalog writes it for a release.
struct RuntimeAssetCatalog {
    qint64 schemaVersion = 1;
    std::vector<RuntimeAsset> assets;

    /// The catalog that lies beside the program, read anew. Throws FileError or JsonError when it can't be read and
    /// RuntimeAssetError `invalidCatalog` when it breaks a rule.
    static RuntimeAssetCatalog bundled();

    /// Throws RuntimeAssetError `invalidCatalog` unless everything comes from `host` by HTTPS and stays in its folder.
    void validate(const QString& host) const;

    /// Null when it lists no such asset.
    const RuntimeAsset* find(QStringView id) const;

    bool operator==(const RuntimeAssetCatalog&) const = default;
    void describe(JsonMembers& json);
};
