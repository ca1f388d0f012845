#include "Bundle/Jobs/StoreFile.h"

#include "Bundle/Trash/RecoveryStoreError.h"
#include "Core/Files/FileError.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"

namespace {

void require(bool isSafe) {
    if (!isSafe) throw RecoveryStoreError(RecoveryStoreError::Kind::unsafePath);
}

}  // namespace

std::optional<QByteArray> StoreFile::read(const QString& path, qint64 maximumBytes) {
    try {
        const InputFile file(path);
        require(Paths::isResolved(path));
        return file.readAll(maximumBytes);
    } catch (const FileError& error) {
        if (error.kind() == FileError::Kind::missing) return std::nullopt;
        require(error.kind() != FileError::Kind::unsafe && error.kind() != FileError::Kind::tooLarge);
        throw;
    }
}

void StoreFile::write(const QString& path, const QByteArray& content, qint64 maximumBytes) {
    require(Paths::isResolved(path) && content.size() <= maximumBytes);
    Files::write(path, content);
}
