#pragma once

#include <QString>

class JsonMembers;

/// How much one read of another program may cost, and how much of it is kept. Documents hold the policy beside what
/// was read, so that their readers know where it was cut.
struct AccessibilityReadPolicy {
    QString identifier;
    qint64 version = 1;
    qint64 messageTimeoutMs = 0;    ///< for one question
    qint64 operationTimeoutMs = 0;  ///< for the whole read
    qint64 maximumDepth = 0;        ///< of the tree below the element that was asked for, which has depth 0
    qint64 maximumNodeCount = 0;
    qint64 maximumChildrenPerNode = 0;
    qint64 maximumActionsPerNode = 0;
    qint64 maximumStringLength = 0;  ///< in characters as a person counts them

    /// For reads of which no document is kept: an element that has a label is asked for nothing more.
    bool endsWithLabel = false;

    static const AccessibilityReadPolicy current;        ///< for recordings
    static const AccessibilityReadPolicy click;          ///< for the element under a click, without what lies in it
    static const AccessibilityReadPolicy field;          ///< for what has the keyboard: only its name
    static const AccessibilityReadPolicy agentDelivery;  ///< for looking whether an agent has got its task

    bool operator==(const AccessibilityReadPolicy&) const = default;
    void describe(JsonMembers& json);
};
