#include "Bundle/TaskAssembly/KnownUnknowns.h"

#include <algorithm>

using namespace Qt::StringLiterals;

void tellOpenQuestions(BundleTaskDocument& task, const std::vector<SemanticTaskCompiler::Candidate::Claim>& questions) {
    const QString prefix = u"ai-unknown-"_s;
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return unknown.id.startsWith(prefix); });
    int number = 0;
    for (const auto& question : questions) {
        const QStringList evidence(question.evidenceRefs.begin(), question.evidenceRefs.end());
        task.knownUnknowns.push_back(
            {.id = prefix + QString::number(++number),
             .detail = question.text,
             .handling = u"Look at the evidence and the current state first; ask the user if the work still depends on "
                         u"it. Evidence: "_s +
                         evidence.join(u", "_s),
             .evidenceRefs = question.evidenceRefs});
    }
}

void reconcileReadiness(BundleTaskDocument& task, const std::set<QString>& told) {
    std::erase_if(task.knownUnknowns, [&](const auto& unknown) { return told.contains(unknown.id); });
    std::erase_if(task.readiness.reasonCodes, [&](const QString& code) { return told.contains(code); });
    const bool isBlocked = std::ranges::any_of(task.knownUnknowns, &BundleTaskDocument::KnownUnknown::blocking);
    const bool isReady = task.readiness.reasonCodes.empty() && !isBlocked;
    task.readiness.status = isReady ? u"ready-to-attempt-task"_s : u"evidence-limited"_s;
}
