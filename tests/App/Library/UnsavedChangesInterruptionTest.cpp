#include "App/Library/UnsavedChanges.h"
#include "Support/Interruption.h"
#include "Support/LibraryTasks.h"
#include "Support/RunAsync.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

std::function<void(const QString&)> typing(const QString& text) {
    return [text](const QString& folder) {
        SystemClock clock;
        UnsavedChanges(clock, folder + u"/unsaved"_s).keep(taskID(1), {.taskInstruction = text});
    };
}

QString kept(const QString& folder) {
    SystemClock clock;
    UnsavedChanges changes(clock, folder + u"/unsaved"_s);
    const auto work = runAsync(changes.find(taskID(1)));
    return work ? work->taskInstruction.value_or(u"?"_s) : QString();
}

}  // namespace

TEST(UnsavedChangesInterruption, TheLastTextOrTheOneBeforeIsThere) {
    expectWholeOrNothing({.prepare = typing(u"one"_s), .run = typing(u"one two"_s), .state = kept});
}

TEST(UnsavedChangesInterruption, WhatIsSavedIsGoneOrWhole) {
    const auto save = [](const QString& folder) {
        SystemClock clock;
        UnsavedChanges(clock, folder + u"/unsaved"_s).forget(taskID(1));
    };
    expectWholeOrNothing({.prepare = typing(u"one"_s), .run = save, .state = kept});
}
