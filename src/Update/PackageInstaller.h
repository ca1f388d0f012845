#pragma once

#include "Core/Async/Async.h"

#include <QString>

/// Lets the system install a package file over what is there, with its own question for the administrator's password.
/// Returns when that is done; throws an Error when it was refused or failed, and then nothing has changed.
///
/// The helper program brivanta-install-update does it as root. It takes a copy of the file, and checks the signature of
/// that copy again: the file itself lies where the user's other programs can exchange it.
Async<> installPackage(QString path, QByteArray signature);
