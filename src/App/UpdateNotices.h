#pragma once

#include <QString>

class Activity;
class Notices;

/// What the user reads of updates besides the banner that offers them.

/// Why an update may not be installed now; empty when nothing is under way that it could disturb.
QString updateBlockingReason(const Activity& activity);

/// For who quits meanwhile.
void tellThatUpdateIsBeingInstalled(Notices& notices);
/// For who goes on working.
void tellThatUpdateIsInstalled(Notices& notices);
void tellThatUpdateFailed(Notices& notices, const std::exception_ptr& error);
