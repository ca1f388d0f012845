#pragma once

#include "Core/Json/JsonRecord.h"
#include "Platform/Settings.h"

/// The names that the user has given and that their tasks don't have yet, oldest first. They are on the disk, so that
/// neither quitting nor a crash takes one. For the interface thread.
class NewTaskNames {
  public:
    struct Name {
        QUuid taskID;
        QString text;

        void describe(JsonMembers& json);
    };

    explicit NewTaskNames(Settings& settings);

    const std::vector<Name>& all() const { return names_; }
    /// Null when there is none for the task.
    const QString* find(const QUuid& taskID) const;

    /// Takes the place of an earlier one for the same task. Throws FileError when it can't be stored.
    void add(const QUuid& taskID, const QString& text);
    /// The name is meant for this version of the task now.
    void hand(const QUuid& taskID, const QUuid& newTaskID);
    void forget(const QUuid& taskID);

  private:
    void store(const std::vector<Name>& names);

    Settings& settings_;
    std::vector<Name> names_;
};
