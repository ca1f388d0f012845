#pragma once

#include "Core/StopCheck.h"

#include <QString>
#include <QtGlobal>

/// A copy of a work bundle's ZIP that lies in the library folder under a hidden name, until it gets its place there.
///
/// Making it takes the longer the larger the ZIP is, so do it in the background: the copy is then on the disk for good,
/// and only its owner may read it. Giving it its place takes no time. What was not installed goes away with this
/// object.
class StagedArchive {
  public:
    /// Throws FileError and what `check` throws. The source stays as it is.
    StagedArchive(const QString& source, const QString& libraryDirectory, const StopCheck& check = {});
    ~StagedArchive();
    Q_DISABLE_COPY_MOVE(StagedArchive)

    const QString& path() const { return path_; }

    /// Gives it its name in the library. Throws FileError, `exists` when the name is taken.
    void installAs(const QString& path);

  private:
    QString path_;
};
