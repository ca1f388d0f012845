#pragma once

#include "Core/Error.h"

/// The parts of the application that are downloaded can't be had or can't be used. These messages exist in Chinese
/// only.
class RuntimeAssetError final : public Error {
  public:
    enum class Kind {
        invalidCatalog,     ///< the list of what is to be downloaded makes no sense
        unsafePath,         ///< a link leads out of the folder for these parts
        corrupt,            ///< a file is not the expected one
        insufficientSpace,  ///< on the disk
        server,             ///< nothing usable was sent
        unavailable,        ///< speech recognition is not ready yet
    };

    explicit RuntimeAssetError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};
