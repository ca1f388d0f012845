#pragma once

#include "Core/Models/Jobs/BackgroundWorkJob.h"

/// How far a background job is, in the words that the user reads beside it.
QString title(const BackgroundWorkJob& job);
