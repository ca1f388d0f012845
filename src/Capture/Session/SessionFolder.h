#pragma once

#include <QUuid>

/// The folder in which one recording keeps its files. Until keep() it is removed with this object, so that a start
/// that fails leaves nothing behind.
class SessionFolder {
  public:
    /// Makes a new folder in `captureRoot`, and that one too when it is missing, both for the user alone. Throws a
    /// CaptureSessionError.
    explicit SessionFolder(const QString& captureRoot);
    /// Throws FileError when `captureRoot` can't take even the beginning of a recording.
    static void tryOut(const QString& captureRoot);
    SessionFolder(const SessionFolder&) = delete;
    SessionFolder& operator=(const SessionFolder&) = delete;
    ~SessionFolder();

    /// The identity of the recording; the folder is named by it.
    const QUuid& sessionID() const { return sessionID_; }
    const QString& path() const { return path_; }
    void keep() { isKept_ = true; }

  private:
    const QUuid sessionID_;
    const QString captureRoot_;
    const QString path_;
    bool isKept_ = false;
};
