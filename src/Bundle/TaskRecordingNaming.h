#pragma once

#include "Core/Models/Bundle/BundleTimelineEntry.h"
#include "Core/Models/Session/SessionDescriptor.h"
#include "Core/Text/Canonical.h"

/// Names the sound recordings inside a work bundle after its task, so that a person or an agent who opens the ZIP sees
/// "Expense report recording.m4a" and no identifier.
///
/// The caller says whether a name is Chinese or English: inside a bundle that is the language of the recording,
/// whatever the interface speaks now.
namespace TaskRecordingNaming {

enum class Role {
    original,       ///< made with the task
    supplementary,  ///< a narration note added later
};

struct Recording {
    QString id;            ///< of the asset
    QString relativePath;  ///< only the extension is used
    std::optional<qint64> capturedAtMs;
    Role role = Role::original;
};

/// Nothing for an asset that is no sound recording.
std::optional<Role> recordingRole(const QString& assetKind, const std::optional<QString>& provenance);

/// The file name of a task's recording; `ordinal` counts from 1 and shows from 2 on.
QString fileName(const QString& taskTitle, const QString& sourceFileName, int ordinal, Role role, bool usesChinese);

/// Paths by an id or by another path. It does not matter whether accents in a key are stored composed or decomposed.
using Paths = std::map<QString, QString, Text::Less>;

/// A path for each recording, by its id: numbered in the order in which they were made, and different from each other
/// and from the reserved paths even where letter case and accents don't count.
Paths relativePaths(const QString& taskTitle, std::vector<Recording> recordings,
                    const std::vector<QString>& reservedPaths, bool usesChinese);

/// The value with new paths in place of the old ones. Only whole texts are replaced, no keys and no parts of a text.
JSONValue rewritingPaths(JSONValue value, const Paths& newPathsByOld);

/// Where a new narration note starts on the time line of a bundle, in milliseconds: after everything that is there.
qint64 supplementaryStartOffset(const SessionDescriptor& session, const std::vector<BundleTimelineEntry>& timeline);

}  // namespace TaskRecordingNaming
