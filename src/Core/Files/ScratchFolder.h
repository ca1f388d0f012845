#pragma once

#include <QString>

/// A new folder for temporary work, gone with everything in it when this object is, unless it was kept.
class ScratchFolder {
  public:
    /// Creates the folder, and the missing ones above it. Throws FileError, `exists` when the name is taken.
    explicit ScratchFolder(const QString& path);
    ScratchFolder(const ScratchFolder&) = delete;
    ScratchFolder& operator=(const ScratchFolder&) = delete;
    ~ScratchFolder();

    const QString& path() const { return path_; }

    /// Gives the finished folder its final name in one step. Throws FileError, `exists` when the name is taken.
    void keepAs(const QString& path);

  private:
    QString path_;
};
