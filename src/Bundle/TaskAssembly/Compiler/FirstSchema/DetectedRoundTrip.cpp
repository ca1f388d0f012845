#include "Bundle/TaskAssembly/Compiler/FirstSchema/DetectedRoundTrip.h"

#include "Core/Models/Session/SemanticAction.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Step = BundleTaskDocument::WorkflowStep;

QString applicationName(const Step& step) {
    return Text::trimmed(step.observedApplicationName ? *step.observedApplicationName
                                                      : step.observedWindowTitle.value_or(QString()));
}

QString identity(const Step& step) { return applicationName(step).toLower(); }

bool hasAction(const Step& step, QStringView kind) {
    return std::ranges::any_of(step.actionKinds,
                               [&](const QString& action) { return SemanticAction::isOfKind(action.toLower(), kind); });
}

}  // namespace

std::optional<DetectedRoundTrip> detectedRoundTrip(std::vector<Step> workflow) {
    std::ranges::stable_sort(workflow, {}, &Step::order);
    for (auto source = workflow.begin(); source != workflow.end(); ++source) {
        const QString origin = identity(*source);
        if (origin.isEmpty() || !hasAction(*source, u"copy")) continue;
        const auto analysis = std::find_if(source + 1, workflow.end(), [&](const Step& step) {
            const QString other = identity(step);
            return !other.isEmpty() && other != origin && hasAction(step, u"paste") && hasAction(step, u"copy");
        });
        if (analysis == workflow.end()) continue;
        // What comes back after a later analysis also comes back after the first one.
        const auto returned = std::find_if(analysis + 1, workflow.end(), [&](const Step& step) {
            return identity(step) == origin && hasAction(step, u"paste");
        });
        if (returned == workflow.end()) continue;
        const auto ref = [](const Step& step) { return u"task.json#workflow:"_s + step.id; };
        return DetectedRoundTrip{{ref(*source), ref(*analysis), ref(*returned)}, applicationName(*source)};
    }
    return std::nullopt;
}

}  // namespace SemanticTaskCompiler
