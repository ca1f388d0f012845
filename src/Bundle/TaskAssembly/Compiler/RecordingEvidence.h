#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"
#include "Core/Models/Semantic/SemanticTaskInput.h"
#include "Core/Text/Canonical.h"

#include <map>

/// What a language model is told of the places and actions in a recording; the narration comes beside it.
///
/// Each thing that did something is told once. A work bundle has two records of a click and three of a copied text, and
/// each place again whenever the user came back to it.
namespace RecordingEvidence {

/// The beginnings of copied texts that may be sent, by the assets that hold them.
using CopiedTexts = std::map<QString, QString, Text::Less>;

inline constexpr qsizetype copiedCharacters = 500;

std::vector<SemanticTaskCompiler::Input::Evidence> of(const BundleContextDocument& recording,
                                                      const CopiedTexts& copiedTexts);

}  // namespace RecordingEvidence
