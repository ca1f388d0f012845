#pragma once

#include <QString>

class Activity;

/// Why an update may not be installed now; empty when nothing is under way that it could disturb.
QString updateBlockingReason(const Activity& activity);
