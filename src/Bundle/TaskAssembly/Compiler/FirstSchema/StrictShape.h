#pragma once

#include "Core/Json/JSONValue.h"

#include <exception>

namespace SemanticTaskCompiler {

/// Where an answer first departs from the form of a candidate, and how.
struct StrictShapeError final : std::exception {
    QString path;  ///< "$.workflow[2].order"
    QString detail;

    StrictShapeError(QString where, QString what) : path(std::move(where)), detail(std::move(what)) {}
};

/// Requires exactly the keys of a candidate, each with a value of its type. Throws StrictShapeError.
void validateStrictShape(const JSONValue& answer);

}  // namespace SemanticTaskCompiler
