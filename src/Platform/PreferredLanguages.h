#pragma once

#include <QStringList>

/// The languages that the user wants to read, as "zh-CN" or "en", the favourite one first; empty when none is set.
QStringList preferredLanguages();
