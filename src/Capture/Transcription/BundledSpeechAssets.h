#pragma once

#include "Capture/Transcription/BundledSpeechAssetError.h"
#include "Capture/Transcription/SpeechModel.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/RuntimeAssetLocations.h"

#include <map>

/// Finds the speech model on this computer and makes sure that it is the right one, undamaged, before anybody loads it.
///
/// It lies where it was installed to, as the asset "whisper"; without an installed one, in the folder where the user
/// may have put it, or a link to it. For the interface thread.
class BundledSpeechAssets {
  public:
    BundledSpeechAssets(const RuntimeAssetLocations& locations, QString userFolder, SpeechModel model = {});

    /// What the file must be.
    const SpeechModel& model() const { return model_; }

    /// The path of the verified file. Reads all of it anew, which takes a second or more; those who ask meanwhile share
    /// the answer. Throws BundledSpeechAssetError.
    Async<QString> verifiedModelPath();
    /// Whether it would be found, which is remembered until the file changes.
    Async<bool> isReady();
    /// Why the file that is there can't be used, as the latest `isReady` has found it.
    const std::optional<BundledSpeechAssetError>& refusal() const { return refusal_; }

  private:
    QString modelPath() const;
    Async<> verify(QString path);

    const RuntimeAssetLocations& locations_;
    const QString userFolder_;
    const SpeechModel model_;
    std::optional<FileIdentity> readyFile_;
    std::optional<BundledSpeechAssetError> refusal_;
    std::map<QString, std::vector<Promise<QString>>> waiting_;  ///< by the path that is being verified
    AsyncScope work_;
};
