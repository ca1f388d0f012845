#pragma once

#include <QString>

/// An action of a recorded step in the user's words: 'activate "B4" (table cell)' is 'Click “B4”'. It takes apart what
/// Bundle/TaskAssembly/ActionWords has put into words; RecordedActionTest takes actions through both.
QString recordedActionText(const QString& recorded);
