#pragma once

#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/StopCheck.h"

/// What the ZIPs of tasks tell of them, for tasks whose records are lost.
namespace ArchiveRecords {

/// Nothing when the ZIP is damaged or tells no name. Reads only its directory and one small document, and trusts
/// neither. It can't tell who gave the name, nor where the work should land; `revisionNumber` is left to `completed`.
std::optional<VantleTaskRecord> read(const QUuid& taskID, const QString& archivePath, const StopCheck& check = {});
/// For a ZIP that tells nothing, or has not been read yet. `now` dates one that has no date.
VantleTaskRecord madeUp(const QUuid& taskID, const QString& archivePath, Date now);
bool isMadeUp(const VantleTaskRecord& record);
/// True for a record that is made up or was read from the ZIP alone: any other of the same ZIP knows more.
bool isFromArchive(const VantleTaskRecord& record);

/// The records with these in place of those that were made up for the same tasks. Versions are numbered as when they
/// were made, as far as there are earlier ones.
std::vector<VantleTaskRecord> completed(std::vector<VantleTaskRecord> records, std::vector<VantleTaskRecord> found);

}  // namespace ArchiveRecords
