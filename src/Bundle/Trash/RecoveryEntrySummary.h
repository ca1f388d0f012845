#pragma once

#include "Core/Text/RawValue.h"
#include "Core/Time/Date.h"

#include <QUuid>

enum class RecoveryEntryKind {
    discardedRecording,  ///< thrown away before it became a task
    deletedWorkBundle,   ///< a task of the library
};

template <>
struct RawValues<RecoveryEntryKind> {
    static constexpr std::array texts{"discardedRecording", "deletedWorkBundle"};
};

/// One row of the trash as the user sees it.
struct RecoveryEntrySummary {
    QUuid id;
    RecoveryEntryKind kind{};
    QString title;
    Date discardedAt;
    Date expiresAt;
    Date originalCreatedAt;
    qint64 byteSize = 0;
    qint64 durationMs = 0;

    bool operator==(const RecoveryEntrySummary&) const = default;
};
