#pragma once

#include <QString>

#include <vector>

/// Names as failures list them: ["a", "b"]. Each of the `escaped` characters in a name gets a backslash.
QString listedNames(const std::vector<QString>& names, QStringView escaped);
