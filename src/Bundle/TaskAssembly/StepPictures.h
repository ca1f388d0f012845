#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"

/// The pictures that a step names: those that show what no word tells. It gets the step's actions one after another.
class StepPictures {
  public:
    /// What was typed, and what was chosen with arrow keys, is seen in later pictures. `before` is the action before
    /// it, or null.
    void follow(const BundleSemanticAction& action, const BundleSemanticAction* before);

    /// For what the step tells in words, as far as these leave something open.
    void addTold(const BundleSemanticAction& action);

    /// In their order, by the ids of their assets. `actions` are all of the recording.
    std::vector<QString> names(const std::vector<BundleSemanticAction>& actions) const;

  private:
    std::vector<const BundleSemanticAction*> shown_;
    const BundleSemanticAction* typing_ = nullptr;  ///< whose text is still in sight
    bool hasChosen_ = false;                        ///< with an arrow key: only the next picture may tell what
};
