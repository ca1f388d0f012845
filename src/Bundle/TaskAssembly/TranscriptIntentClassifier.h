#pragma once

#include "Core/Text/RawValue.h"

#include <set>

/// Why a piece of narration says something about the task, and not only about what is happening on the screen.
enum class TranscriptIntentReason {
    goal,
    request,
    futureDelegation,
    constraint,
    completion,
    delegatedAction,
    procedure,
};
template <>
struct RawValues<TranscriptIntentReason> {
    static constexpr std::array texts{"goal",       "request",          "future-delegation", "constraint",
                                      "completion", "delegated-action", "procedure"};
};

/// Tells instructions from remarks in what the user says while recording, in Chinese and English, by fixed words and
/// patterns.
///
/// Reports of what was just done, remarks about the screen, loose ideas and bare conditions carry no intent:
/// "请把结果发给我" asks for something, "我刚才已经复制了" does not.
namespace TranscriptIntentClassifier {

std::set<TranscriptIntentReason> reasons(const QString& text);

/// True when at least one clause tells the listener to do something, or to leave it.
bool hasExplicitInstruction(const QString& text);

/// True also when the speaker only tells what they do: "I type the total into the sheet". No remark, filler or noise.
bool tellsWhatIsDone(const QString& text);

}  // namespace TranscriptIntentClassifier
