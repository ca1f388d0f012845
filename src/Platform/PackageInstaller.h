#pragma once

#include "Core/Async/Async.h"

#include <QString>

/// Lets the system install a package file over what is there, with its own question for the administrator's password.
/// Returns when that is done; throws an Error when it was refused or failed, and then nothing has changed.
Async<> installPackage(QString path);
