#pragma once

#include "Core/Text/ForeignText.h"
#include "Platform/AccessibleElement.h"

/// A tab that lies at some place, as its program tells of it.
struct OpenTab {
    AccessibleElement row;  ///< in which it stands
    int count = 0;          ///< of all tabs there
    ForeignText name;
    bool isAtEnd = false;  ///< where tabs have the button that closes them

    bool operator==(const OpenTab&) const = default;
};
