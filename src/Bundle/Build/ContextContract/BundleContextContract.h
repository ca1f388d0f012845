#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"

/// Where the work in a recording happened and what the user did there.
struct BundleContextContract {
    std::vector<BundleTargetLocator> targetLocators;    ///< in the order of time
    std::vector<BundleSemanticAction> semanticActions;  ///< in the order of time
    std::vector<QString> failures;                      ///< what is wrong with the evidence
};
