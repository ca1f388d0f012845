#include "App/Library/NewTaskNames.h"

#include "Core/Error.h"

#include <algorithm>

namespace {

const QString key = QStringLiteral("brivanta.taskLibrary.newNames.v1");

struct SavedNames {
    std::vector<NewTaskNames::Name> names;

    void describe(JsonMembers& json) { json.member("names", names); }
};

std::vector<NewTaskNames::Name> savedNames(const Settings& settings) {
    const auto saved = settings.value<QByteArray>(key);
    if (!saved) return {};
    try {
        return fromJson<SavedNames>(*saved).names;
    } catch (const JsonError&) {
        return {};
    }
}

}  // namespace

void NewTaskNames::Name::describe(JsonMembers& json) {
    json.member("taskID", taskID);
    json.title("text", text);
}

NewTaskNames::NewTaskNames(Settings& settings) : settings_(settings), names_(savedNames(settings)) {}

const QString* NewTaskNames::find(const QUuid& taskID) const {
    const auto name = std::ranges::find(names_, taskID, &Name::taskID);
    return name == names_.end() ? nullptr : &name->text;
}

void NewTaskNames::add(const QUuid& taskID, const QString& text) {
    std::vector<Name> names = names_;
    std::erase_if(names, [&](const Name& name) { return name.taskID == taskID; });
    names.push_back({taskID, text});
    store(names);
    names_ = std::move(names);
}

void NewTaskNames::hand(const QUuid& taskID, const QUuid& newTaskID) {
    const auto name = std::ranges::find(names_, taskID, &Name::taskID);
    if (name == names_.end()) return;
    name->taskID = newTaskID;
    ignoringErrors([this] { store(names_); });
}

void NewTaskNames::forget(const QUuid& taskID) {
    if (std::erase_if(names_, [&](const Name& name) { return name.taskID == taskID; }) == 0) return;
    ignoringErrors([this] { store(names_); });
}

void NewTaskNames::store(const std::vector<Name>& names) { settings_.set(key, writeJson(toJson(SavedNames{names}))); }
