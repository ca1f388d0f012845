#include "Bundle/TaskAssembly/StepPictures.h"

#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Bundle/TaskAssembly/StepActions.h"
#include "Bundle/VisualEvidence/AgentVisualEvidenceAsset.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

/// A page or a drawing says nothing of what was clicked on it, and a sign like "⋮" or "✕" may stand in each row of a
/// list.
bool tellsWhich(const SemanticActions::Element& element) {
    static const std::set<QString> surfaces{u"web page"_s, u"drawing area"_s, u"panel"_s};
    const QString name = element.name.value_or(QString());
    return !surfaces.contains(element.role.value_or(QString())) &&
           std::ranges::any_of(name, [](QChar sign) { return sign.isLetterOrNumber(); });
}

/// What was typed, and on what something without a telling name was done, is seen in pictures alone.
bool isToldByPictures(const BundleSemanticAction& action) {
    if (action.kind == SemanticAction::keyboardInput || action.kind == SemanticAction::selectText) return true;
    if (StepActions::isToldAsClosing(action)) return false;
    const auto isNameless = [](const SemanticActions::Element& element) {
        return !tellsWhich(element) && !(element.role && SemanticAction::onlyMovesCursor(*element.role));
    };
    const bool isPointed =
        valueIn(action.attributes, SemanticAction::inputEvent).string() || action.kind == SemanticAction::pressDelete;
    return isPointed &&
           (isNameless(SemanticActions::elementOf(action.attributes)) || StepActions::isInMenuOfNamelessOne(action) ||
            (SemanticAction::isDragging(action.kind) && isNameless(SemanticActions::dropTargetOf(action.attributes))));
}

/// Whoever only clicks from one field of a form into the next, or chooses in it, leaves in sight what was typed before:
/// the last picture shows all of it. Other keys may scroll the form.
bool staysInForm(const BundleSemanticAction& action, const BundleSemanticAction* before) {
    static const std::set<QString> fields{u"entry"_s, u"text"_s, u"combo box"_s, u"check box"_s, u"radio button"_s};
    const auto element = SemanticActions::elementOf(action.attributes);
    const bool isChosenInBox =
        element.isItem() && before && SemanticActions::elementOf(before->attributes).role == u"combo box";
    return isChosenInBox || fields.contains(element.role.value_or(QString()));
}

/// Where something is dropped, what was dragged there is still marked. The picture of the press adds nothing.
std::vector<QString> picturesOf(const BundleSemanticAction& action, const std::vector<BundleSemanticAction>& actions) {
    if (!SemanticAction::isDragging(action.kind)) return action.evidenceAssetRefs;
    const QString* const ref = valueIn(action.attributes, SemanticAction::inputEvent).string();
    const auto press = std::ranges::find(actions, ref ? uuidFromText(*ref).value_or(QUuid()) : QUuid(),
                                         &BundleSemanticAction::sourceEventID);
    std::vector<QString> pictures = action.evidenceAssetRefs;
    if (press != actions.end()) {
        std::erase_if(pictures, [&](const QString& one) { return std::ranges::count(press->evidenceAssetRefs, one); });
    }
    return pictures.empty() ? action.evidenceAssetRefs : pictures;
}

std::optional<qint64> screenOf(const BundleSemanticAction& action) {
    const JSONValue* const number = valueIn(action.attributes, u"point"_s).member(u"displayID"_s);
    return number ? number->wholeNumber() : std::nullopt;
}

/// Each screen has a picture of its own. The others show nothing of what was done. What was typed went to the window in
/// which the user also clicked.
std::vector<QString> ofItsScreen(std::vector<QString> pictures, const BundleSemanticAction& action,
                                 const std::vector<BundleSemanticAction>& actions) {
    const auto isClickThere = [&](const BundleSemanticAction& other) {
        return other.contextRef == action.contextRef && screenOf(other);
    };
    auto screen = screenOf(action);
    const auto click = screen ? actions.end() : std::ranges::find_if(actions, isClickThere);
    if (click != actions.end()) screen = screenOf(*click);
    const auto isElsewhere = [&](const QString& picture) {
        const auto shown = AgentVisualEvidenceAsset::inferredDisplayID(picture);
        return shown && qint64{*shown} != screen;
    };
    if (screen && !std::ranges::all_of(pictures, isElsewhere)) std::erase_if(pictures, isElsewhere);
    return pictures;
}

}  // namespace

void StepPictures::follow(const BundleSemanticAction& action, const BundleSemanticAction* before) {
    if (action.kind == SemanticAction::keyboardInput) {
        std::erase(shown_, typing_);
        typing_ = &action;
    } else if (!staysInForm(action, before)) {
        typing_ = nullptr;
    }
    if (valueIn(action.attributes, SemanticAction::mayChoose) == JSONValue(true)) {
        hasChosen_ = true;
    } else if (!action.evidenceAssetRefs.empty() && std::exchange(hasChosen_, false)) {
        shown_.push_back(&action);
    }
}

void StepPictures::addTold(const BundleSemanticAction& action) {
    if (isToldByPictures(action)) shown_.push_back(&action);
}

std::vector<QString> StepPictures::names(const std::vector<BundleSemanticAction>& actions) const {
    std::vector<QString> names;
    for (const BundleSemanticAction* action : shown_) {
        const std::vector<QString> pictures = ofItsScreen(picturesOf(*action, actions), *action, actions);
        names.insert(names.end(), pictures.begin(), pictures.end());
    }
    return Text::withoutRepeats(names);
}
