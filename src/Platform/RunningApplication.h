#pragma once

#include <QString>

#include <optional>

/// A program that has windows on the desktop.
///
/// Whether it may be observed must not rest on the identifier alone: a program without a desktop entry has none, and
/// the class of a window is what its program likes to say. The executable is what really runs: for an interpreter, its
/// script.
struct RunningApplication {
    qint32 processIdentifier = 0;             ///< 0 for a program on another machine
    std::optional<QString> bundleIdentifier;  ///< id of its desktop entry; "app.brivanta.mac" for this application
    QString localizedName;
    QString executable;  ///< absolute path; the bare name where the program hides its path; empty when unknown
    QString windowClass;
    bool isFileManager = false;  ///< there to look through folders
    bool isGuess = false;        ///< which application of a suite it is, is known only of its other windows

    bool operator==(const RunningApplication&) const = default;
};
