#pragma once

/// How much a language model may answer about a recording. Its request names these limits, since some providers get no
/// schema with them, and a longer answer is refused whole.
namespace RecordingLimits {

inline constexpr int inputs = 12;
inline constexpr int steps = 24;
inline constexpr int completionCriteria = 12;
inline constexpr int unknowns = 8;
inline constexpr int textLength = 2000;  ///< in code points, for each text

}  // namespace RecordingLimits
