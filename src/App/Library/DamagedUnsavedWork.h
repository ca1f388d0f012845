#pragma once

#include "App/Library/UnsavedChanges.h"

/// What is still there of unsaved changes whose record is damaged: the texts as far as they can be read, and the files
/// that lie beside it in `folder`. Which screenshots were removed is lost.
UnsavedWork damagedUnsavedWork(const QByteArray& record, const QString& folder);
