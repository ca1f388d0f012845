#include "Bundle/TaskAssembly/LongWork.h"

#include "Bundle/TaskAssembly/ActionWords.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Text/Canonical.h"

#include <algorithm>
#include <map>
#include <set>

using namespace Qt::StringLiterals;

namespace {

using Step = BundleTaskDocument::WorkflowStep;

/// Nobody minds to read so much.
constexpr std::size_t mostSteps = 40, mostActions = 200;
/// In one long step, whose time should still tell when something was done. Rounds of two, three or four end with it.
constexpr std::size_t mostVisits = 48;

/// Buttons and menus do something by their names. All else is what it is done to.
bool isThing(const std::optional<QString>& role) {
    static const std::set<QString> controls{
        u"push button"_s, u"button"_s,       u"toggle button"_s, u"menu"_s,      u"menu item"_s, u"check menu item"_s,
        u"check box"_s,   u"radio button"_s, u"combo box"_s,     u"page tab"_s,  u"entry"_s,     u"text"_s,
        u"spin button"_s, u"slider"_s,       u"tool bar"_s,      u"scroll bar"_s};
    return !role || !controls.contains(*role);
}

/// Takes the names of the things out of it, in their order.
std::vector<QString> takeNames(StepAction& action) {
    if (action.kind == SemanticAction::pressShortcut) return {};  // it is called by its keys
    std::vector<QString> names = action.files.value_or(std::vector<QString>());
    if (action.files) action.files->clear();
    const auto take = [&](std::optional<QString>& name) {
        if (name) names.push_back(std::exchange(*name, QString()));
    };
    for (auto* const element : {&action.element, &action.target}) {
        if (*element && isThing((*element)->role)) take((*element)->name);
    }
    for (auto* const name : {&action.menuOwner, &action.targetWindow, &action.sourceFolder, &action.newFolder}) {
        take(*name);
    }
    return names;
}

bool isScrolling(const StepAction& action) {
    return action.kind == SemanticAction::navigation || action.kind == u"input.scroll";
}

/// What a step does, whatever it does it to. Moving about is no part of that.
struct Outline {
    std::optional<QString> application;
    std::vector<StepAction> actions;  ///< without the names of things
    std::vector<QString> names;       ///< of these things, in their order

    explicit Outline(const Step& step) : application(step.observedApplicationName) {
        for (StepAction action : step.actionDetails.value_or(std::vector<StepAction>())) {
            if (isScrolling(action)) continue;
            for (const QString& name : takeNames(action)) {
                if (names.empty() || names.back() != name) names.push_back(name);  // clicked, and then filled in
            }
            actions.push_back(std::move(action));
        }
    }

    bool isLike(const Outline& other) const {
        return application == other.application && actions == other.actions && names.size() == other.names.size();
    }
};

class Work {
  public:
    explicit Work(const std::vector<Step>& steps) : steps_(steps), outlines_(steps.begin(), steps.end()) {
        for (std::size_t i = 0; i < steps.size(); ++i) {
            const auto first =
                std::ranges::find_if(outlines_, [&](const Outline& one) { return one.isLike(outlines_[i]); });
            models_.push_back(static_cast<std::size_t>(first - outlines_.begin()));
            if (models_[i] != i) repeated_.insert(models_[i]);
        }
    }

    std::vector<Step> told() {
        std::vector<Step> told;
        for (std::size_t first = 0, end = 0; first < steps_.size(); first = end) {
            end = first + 1;
            while (!standsAlone(first) && end < steps_.size() && end - first < mostVisits && !standsAlone(end)) ++end;
            const bool isOnlyVisit = end == first + 1 && models_[first] == first;
            told.push_back(isOnlyVisit ? steps_[first] : joined(first, end));
            told.back().order = std::ssize(told);
            told.back().id = steps_[told.size() - 1].id;  // they count from the first
            numbers_[first] = told.back().order;
        }
        return told;
    }

  private:
    /// What is done again later is told by the number of its step.
    bool standsAlone(std::size_t step) const { return repeated_.contains(step) || steps_[step].visibleStateEvidence; }

    Step joined(std::size_t first, std::size_t end) const {
        Step joined = steps_[first];
        joined.actionDetails.emplace();
        bool isOneWindow = true;
        for (std::size_t i = first; i < end; ++i) isOneWindow &= steps_[i].contextRef == joined.contextRef;
        std::vector<QString> applications;
        for (std::size_t i = first; i < end; ++i) {
            const Step& step = steps_[i];
            if (i > first) add(step, joined);
            const bool isArrival = !isOneWindow && (i == first || steps_[i - 1].contextRef != step.contextRef);
            tell(i, isArrival, *joined.actionDetails);
            if (step.observedApplicationName) applications.push_back(*step.observedApplicationName);
        }
        const std::vector<QString> names = Text::withoutRepeats(applications);
        joined.observedApplicationName = QStringList(names.begin(), names.end()).join(u", "_s);
        if (!isOneWindow) joined.contextRef = joined.observedWindowTitle = std::nullopt;
        joined.actionKinds = Text::withoutRepeats(joined.actionKinds);
        joined.actions = ActionWords::of(*joined.actionDetails);
        return joined;
    }

    /// What no word tells of it.
    static void add(const Step& step, Step& joined) {
        const auto append = [](std::vector<QString>& list, const std::vector<QString>& more) {
            list.insert(list.end(), more.begin(), more.end());
            list = Text::withoutRepeats(list);
        };
        joined.endMs = step.endMs;
        joined.observedActionCount += step.observedActionCount;
        append(joined.actionKinds, step.actionKinds);
        append(joined.sourceActionRefs, step.sourceActionRefs);
        append(joined.targetLocatorRefs, step.targetLocatorRefs);
        append(joined.evidenceAssetRefs, step.evidenceAssetRefs);
        append(*joined.tellingPictureRefs, *step.tellingPictureRefs);
    }

    void tell(std::size_t i, bool isArrival, std::vector<StepAction>& actions) const {
        const Step& step = steps_[i];
        const std::size_t model = models_[i];
        const auto& title = step.observedWindowTitle;
        const StepAction::Element window{u"window"_s, title ? title : step.observedApplicationName};
        if (model == i) {
            if (isArrival) actions.push_back({.kind = u"go-to"_s, .element = window});
            if (step.actionDetails) std::ranges::copy(*step.actionDetails, std::back_inserter(actions));
            return;
        }
        StepAction again{.kind = u"repeat"_s, .repeatedSteps = {{numbers_.at(model)}}};
        if (title != steps_[model].observedWindowTitle) again.element = window;
        if (!outlines_[i].names.empty()) again.names = outlines_[i].names;
        if (actions.empty() || !(actions.back().counts(again) || joinsRound(again, actions.back()))) {
            actions.push_back(std::move(again));
        }
    }

    /// Steps that follow each other are done again as one round.
    static bool joinsRound(const StepAction& again, StepAction& before) {
        const bool isNext = before.repeatedSteps && before.repeatedSteps->back() < again.repeatedSteps->front();
        if (!isNext || before.element || again.element || before.times) return false;
        before.repeatedSteps->push_back(again.repeatedSteps->front());
        if (!again.names) return true;
        if (!before.names) before.names.emplace();
        before.names->insert(before.names->end(), again.names->begin(), again.names->end());
        return true;
    }

    const std::vector<Step>& steps_;
    std::vector<Outline> outlines_;
    std::vector<std::size_t> models_;  ///< for each step the first one that did the same
    std::set<std::size_t> repeated_;   ///< those among them that were done again
    std::map<std::size_t, qint64> numbers_;
};

}  // namespace

bool LongWork::isLong(const std::vector<Step>& steps) {
    std::size_t actions = 0;
    for (const Step& step : steps) actions += step.actionsInWords().size();
    return steps.size() > mostSteps || actions > mostActions;
}

std::vector<std::size_t> LongWork::rounds(const std::vector<StepAction>& done) {
    constexpr std::size_t shortestRound = 3;
    std::vector<std::size_t> beginnings;
    std::vector<std::pair<StepAction, std::size_t>> latest;  // of what was done in this round
    for (std::size_t i = 0; i < done.size(); ++i) {
        StepAction action = done[i];
        if (isScrolling(action) || action.kind == SemanticAction::keyboardInput ||
            action.kind == SemanticAction::pressReturn) {
            continue;  // also within a round, from field to field
        }
        takeNames(action);
        const auto same = std::ranges::find(latest, action, &std::pair<StepAction, std::size_t>::first);
        if (same != latest.end() && i - same->second >= shortestRound) {
            beginnings.push_back(i);
            latest.clear();
        } else if (same != latest.end()) {
            latest.erase(same);
        }
        latest.emplace_back(std::move(action), i);
    }
    return beginnings;
}

std::vector<Step> LongWork::shortened(std::vector<Step> steps) { return isLong(steps) ? Work(steps).told() : steps; }
