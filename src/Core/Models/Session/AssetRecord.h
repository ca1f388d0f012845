#pragma once

#include "Core/Text/RawValue.h"

#include <QUuid>

#include <vector>

class JsonMembers;

/// One evidence file of a work bundle, or the reason why the bundle has none.
struct AssetRecord {
    enum class Status {
        present,  ///< the only status with a file in the bundle
        missing,
        corrupt,
        representedByAlias,  ///< `representativeAssetID` stands for it
        omittedFromAgentView,
    };

    QString id;
    QString kind;          ///< a dotted name, such as "audio.original"
    QString relativePath;  ///< inside the bundle, with "/"
    QString mimeType;
    qint64 byteSize = 0;
    QString sha256;  ///< lower-case hexadecimal; empty without a file
    std::optional<qint64> capturedAtMs;
    std::optional<QUuid> sourceEventID;
    std::vector<QString> derivedFrom;  ///< assets this one was made from, as a crop from a screenshot
    Status status{};
    std::vector<QString> riskFindingRefs;
    std::optional<QString> representativeAssetID;
    std::optional<bool> representationPreservesVisualState;

    /// A power failure can leave a picture without a byte. It counts as missing.
    static bool isEmptyPicture(const QString& mimeType, qint64 byteSize);

    bool operator==(const AssetRecord&) const = default;
    void describe(JsonMembers& json);
};

template <>
struct RawValues<AssetRecord::Status> {
    static constexpr std::array texts{"present", "missing", "corrupt", "represented-by-alias",
                                      "omitted-from-agent-view"};
};
