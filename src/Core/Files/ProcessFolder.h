#pragma once

#include "Core/Files/FileDescriptor.h"

#include <QString>

/// The folder for all temporary work of this process, open to its user alone.
///
/// It is removed with everything in it at the end of the process. What a killed process left behind goes when the
/// next one makes its own; folders of living processes are locked and stay.
class ProcessFolder {
  public:
    /// `base` holds one such folder for each process and nothing else; it is made when missing.
    ///
    /// Never throws: the disk may be full, and the user wants to make room. A ScratchFolder makes what is missing when
    /// it is needed.
    explicit ProcessFolder(const QString& base);
    ProcessFolder(const ProcessFolder&) = delete;
    ProcessFolder& operator=(const ProcessFolder&) = delete;
    ~ProcessFolder();

    const QString& path() const { return path_; }

  private:
    void prepare(const QString& base);

    QString path_;
    FileDescriptor lock_;
};
