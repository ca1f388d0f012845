#pragma once

#include <QString>

/// An action of a recorded step in the user's words: 'activate "B4" (table cell)' is 'Click “B4”'.
QString recordedActionText(const QString& recorded);
