#pragma once

#include "Core/Models/Bundle/BundleTaskDocument.h"

#include <QStringList>

namespace SemanticTaskCompiler {

/// One to three pieces of narration that were spoken as one sentence.
struct TranscriptUtterance {
    std::vector<BundleTaskDocument::IntentEvidence> items;

    QString text() const;
    QString ref() const;
    QStringList sourceRefs() const;
};

/// Joins a condition to what it asks for, and a request to its cut-off end, where the speaker went on at once.
std::vector<TranscriptUtterance> transcriptUtterances(const std::vector<BundleTaskDocument::IntentEvidence>& narration);

/// A selection reason that names the piece of narration before this one.
inline const QString previousSegmentReason = QStringLiteral("previous-final-segment:");

/// "undetermined" when nothing is left of it.
QString normalizedLocaleIdentifier(const QString& identifier);

}  // namespace SemanticTaskCompiler
