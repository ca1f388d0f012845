#pragma once

#include "Core/Error.h"

/// The trash or a store of unfinished work refuses an operation. The materials concerned are never changed by it.
class RecoveryStoreError final : public Error {
  public:
    enum class Kind {
        unsafePath,       ///< a path leaves its folder, or leads through a link
        unavailable,      ///< an entry or one of its files is missing
        invalidManifest,  ///< the entry's record is damaged or of another version
        changedEvidence,  ///< a file is not the one that was recorded
        alreadyExists,
        expired,
        busy,  ///< the entry is in use
    };

    explicit RecoveryStoreError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};
