#pragma once

#include <QString>

/// The language in which the user is expected to explain the work: "zh-CN" or "en-US", as the interface.
QString preferredSpeechLocale();
