#pragma once

#include "App/Library/UnsavedChanges.h"

/// What is kept from an earlier visit to the page of a task.
struct EarlierChanges {
    std::optional<UnsavedWork> work;  ///< nothing when it can't be read
    QString description;              ///< for the user; empty when there is nothing

    EarlierChanges() = default;
    EarlierChanges(AsyncResult<std::optional<UnsavedWork>> found, const QString& title);
};
