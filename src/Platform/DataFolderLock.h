#pragma once

#include "Core/Error.h"
#include "Core/Files/FileDescriptor.h"

/// Another process of the application uses the data folder.
class DataFolderInUseError final : public Error {
  public:
    DataFolderInUseError();
};

/// Keeps the data folder for this process: two of them never work on one task library or one trash.
///
/// Make it at the start, before anything that reads or writes there. It ends with this object or, however that comes,
/// with the process; nothing has to be cleaned up. What a killed process was writing directly in the folder is removed.
class DataFolderLock {
  public:
    /// Throws DataFolderInUseError at once when another process has it, and FileError.
    explicit DataFolderLock(const QString& dataFolder);

  private:
    FileDescriptor file_;
};
