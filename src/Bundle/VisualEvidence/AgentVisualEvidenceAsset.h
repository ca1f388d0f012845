#pragma once

#include <QUuid>

#include <optional>

class JsonMembers;

/// One screenshot as the visual evidence planner gets it.
struct AgentVisualEvidenceAsset {
    QString id;
    QString kind;
    QString mimeType;
    qint64 byteSize = 0;
    std::optional<qint64> capturedAtMs;
    std::optional<QUuid> sourceEventID;
    std::optional<QString> contextRef;
    std::optional<quint32> displayID;
    std::optional<QString> stableVisualStateID;  ///< the same for frames that show the same

    /// True for files of this kind and type that show the screen. Text that was read from it does not, and a picture
    /// that the user copied is material of the work: no screenshot can stand for it.
    static bool isVisual(const QString& kind, const QString& mimeType);
    /// The number after the last "display-" of an asset id, when the id ends with it.
    static std::optional<quint32> inferredDisplayID(const QString& assetID);

    bool operator==(const AgentVisualEvidenceAsset&) const = default;
    void describe(JsonMembers& json);
};
