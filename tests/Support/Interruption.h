#pragma once

#include <QString>

#include <functional>

/// Work on files that must be done whole or not at all, whatever ends it. The functions are given a folder, and each
/// call runs in a process of its own.
struct InterruptedWork {
    /// Makes what is there before.
    std::function<void(const QString&)> prepare;
    /// May fail.
    std::function<void(const QString&)> run;
    /// What the user finds after the next start. It is the same text for the same state, wherever the folder lies.
    std::function<QString(const QString&)> state;
    /// Part of the path of files that no other process looks at: killing the process there shows nothing more.
    QString temporary = {};
};

/// Does the work again and again, and each time ends its process at another of its file operations, or lets the disk be
/// full from there on. Expects that the state afterwards is the one before the work or the one after it.
///
/// The product knows nothing of it: strace does the harm. The processes are copies of the test's own, which must not
/// have started any threads yet.
void expectWholeOrNothing(const InterruptedWork& work);

/// The same for work that can be finished after every interruption: `state` does that, and gives the same text each
/// time.
void expectAlwaysFinished(const InterruptedWork& work);
