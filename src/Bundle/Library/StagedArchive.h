#pragma once

#include "Core/StopCheck.h"

#include <QString>
#include <QtGlobal>

/// A copy of a work bundle's ZIP on its way into the task library. First it lies in the library folder under a hidden
/// name; unless it is kept in the end, it goes away with this object.
///
/// Making it takes the longer the larger the ZIP is, so do that in the background. The copy is then on the disk for
/// good, and its owner may only read it. Everything else takes no time.
class StagedArchive {
  public:
    /// Throws FileError and what `check` throws. The source stays as it is.
    StagedArchive(const QString& source, const QString& libraryDirectory, const StopCheck& check = {});
    ~StagedArchive() { discard(); }
    Q_DISABLE_COPY_MOVE(StagedArchive)

    /// Where it lies now.
    const QString& path() const { return path_; }
    const QString& sha256() const { return sha256_; }

    /// Gives it its name in the library. Throws FileError, `exists` when the name is taken.
    void installAs(const QString& path);
    /// From now on it belongs to the library.
    void keep() { path_.clear(); }
    void discard() noexcept;

  private:
    explicit StagedArchive(QString path) : path_(std::move(path)) {}

    QString path_;
    QString sha256_;
};
