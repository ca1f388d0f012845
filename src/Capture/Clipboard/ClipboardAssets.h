#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"
#include "Core/Time/Clock.h"

#include <functional>
#include <stop_token>

/// Turns what the user copied into files in the folder assets/clipboard of one recording.
///
/// Nothing here fails: what can't be kept gives no asset, and a copied file that can't be embedded is described
/// instead.
class ClipboardAssets {
  public:
    /// Copies a file to a name that nothing has yet, whole or not at all. Called in the background.
    using FileCopier = std::function<void(const QString& from, const QString& to, const std::stop_token& stop)>;
    static void copyRegularFile(const QString& from, const QString& to, const std::stop_token& stop);

    /// Throws FileError when the folder can't be made.
    ClipboardAssets(Clock& clock, QString sessionFolder, FileCopier copier = copyRegularFile);

    struct Text {
        CapturedAsset asset;
        std::vector<RiskFinding> risks;
    };

    /// `change` is the number of the change, by which its files are named.
    Async<std::optional<Text>> captureText(qint64 change, QString text) const;
    Async<std::optional<CapturedAsset>> captureImage(qint64 change, QByteArray png) const;
    /// `position` counts the files of one change from 0. Takes a few seconds at most.
    Async<std::optional<CapturedAsset>> captureFile(qint64 change, qint64 position, QString path) const;

  private:
    CapturedAsset makeAsset(const QString& id, const QString& kind, const QString& nameEnding,
                            const QString& mimeType) const;

    Clock& clock_;
    QString sessionFolder_;
    FileCopier copier_;
};
