#include "Core/Files/ScratchFolder.h"

#include "Core/Error.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"

ScratchFolder::ScratchFolder(const QString& path) : path_(Paths::clean(path)) {
    const QString parent = Paths::parent(path_);
    if (!Files::exists(parent)) Files::ensureFolder(parent);
    Files::createFolder(path_);
}

ScratchFolder::~ScratchFolder() {
    if (!path_.isEmpty()) {
        ignoringErrors([this] { Files::removeFolder(path_, Paths::parent(path_)); });
    }
}

void ScratchFolder::keepAs(const QString& path) {
    Files::move(path_, path);
    path_.clear();
}
