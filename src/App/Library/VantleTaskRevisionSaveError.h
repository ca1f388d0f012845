#pragma once

#include "Core/Error.h"

#include <QUuid>

/// A changed work bundle was not saved, and nothing was written.
class VantleTaskRevisionSaveError final : public Error {
  public:
    enum class Kind { sourceIdentityMismatch, libraryMutationBusy };

    static VantleTaskRevisionSaveError sourceIdentityMismatch(const QUuid& expected, const QUuid& actual);
    static VantleTaskRevisionSaveError libraryMutationBusy();

    Kind kind() const { return kind_; }

  private:
    VantleTaskRevisionSaveError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
