#pragma once

#include "Core/Error.h"

/// The speech model can't be used.
class BundledSpeechAssetError final : public Error {
  public:
    enum class Kind {
        modelSizeMismatch,
        modelMissing,
        modelNotRegularFile,
        modelUnreadable,
        modelHashMismatch,
        modelChangedDuringValidation,
    };

    /// For every kind but `modelSizeMismatch`.
    explicit BundledSpeechAssetError(Kind kind);
    static BundledSpeechAssetError sizeMismatch(qint64 expected, qint64 actual);

    Kind kind() const { return kind_; }

  private:
    BundledSpeechAssetError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
