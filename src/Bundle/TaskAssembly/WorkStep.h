#pragma once

class QString;

/// Whether a clause, in small letters, names a step of office work, in Chinese or English: what is done with what, or
/// where something belongs. "I type the total into the sheet" does, "the download is slow" does not.
bool namesWorkStep(const QString& clause);
