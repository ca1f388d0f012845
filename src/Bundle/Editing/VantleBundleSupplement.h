#pragma once

#include "Core/Models/Transcription/SpokenText.h"
#include "Core/Text/RawValue.h"
#include "Core/Time/Date.h"

enum class VantleBundleSupplementKind { screenshot, audio };

/// A file that the user adds to a work bundle. It stays where it is, and is looked at only when the revision is
/// written.
struct VantleBundleSupplement {
    QString id;  ///< of the asset that it becomes
    VantleBundleSupplementKind kind{};
    QString sourcePath;
    QString originalFileName;
    Date importedAt;
    bool mayBeFromLoudspeakers = false;    ///< other programs played sound while the user recorded it
    bool isUnfinished = false;             ///< a recording that may have to be sealed before it is used
    std::optional<SpokenText> transcript;  ///< of sound
    std::optional<qint64> durationMs;      ///< the same, when it is known

    bool operator==(const VantleBundleSupplement&) const = default;
};

template <>
struct RawValues<VantleBundleSupplementKind> {
    static constexpr std::array texts{"screenshot", "audio"};
};
