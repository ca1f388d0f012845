#pragma once

#include "Core/Files/InputFile.h"

/// Reads the small records of an archive, with one call to the system for those that lie close together.
class ZIPRecordReader {
  public:
    explicit ZIPRecordReader(const InputFile& archive) : archive_(archive) {}

    /// So many bytes and no fewer, or a BundleArchivePreflightError.
    QByteArray read(quint64 offset, quint64 count);

  private:
    const InputFile& archive_;
    QByteArray window_;
    quint64 windowOffset_ = 0;
};
