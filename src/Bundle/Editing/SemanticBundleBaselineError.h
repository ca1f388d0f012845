#pragma once

#include "Core/Error.h"

/// The draft of a language model was not written into a work bundle. The bundle is as it was.
class SemanticBundleBaselineError final : public Error {
  public:
    enum class Kind {
        verificationMismatch,     ///< the new bundle is not what was written
        unreadableTask,           ///< the bundle does not hold what a draft has to rest on
        rejectedCandidate,        ///< the draft does not fit this bundle
        inconsistentCompilation,  ///< its texts are not those of its statements
    };

    explicit SemanticBundleBaselineError(Kind kind, const QString& detail = {});

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};
