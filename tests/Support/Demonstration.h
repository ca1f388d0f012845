#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Support/TemporaryFolder.h"

/// A recording as the collectors leave it: files in a session folder, and the records that describe them.
///
/// Each function lets one thing happen, two seconds after the last. The same calls give the same recording.
class Demonstration {
  public:
    struct Window {
        QString application;
        QString bundleIdentifier;
        QString title;
        std::optional<QString> url;
        std::optional<QString> documentPath;
    };

    /// The files lie in "session" inside the folder.
    Demonstration(const TemporaryFolder& folder, const QString& title, const QString& localeIdentifier);

    void lookAt(const Window& window);
    void say(const QString& text);
    void click();
    void copy(const QString& text);
    /// A key combination with a name, such as "paste" or "save".
    void press(const QString& action);
    /// Sets a marker at a place on the screen.
    void mark();

    VantleBundleBuildRequest finish();

  private:
    SessionEvent& record(CaptureChannel source, const QString& type, JSONValue::Object payload = {});
    /// Adds the action's name, place and picture.
    void recordAction(SemanticAction action);
    /// Returns the id of the new asset.
    QString addAsset(const QString& id, const QString& kind, const QString& path, const QString& mimeType,
                     const QByteArray& content);
    QString takePicture();
    QUuid newID();

    const TemporaryFolder& folder_;
    VantleBundleBuildRequest request_;
    qint64 now_ = 0;
    int idCount_ = 0;
};
