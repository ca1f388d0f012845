#pragma once

#include "Core/Text/RawValue.h"

#include <QStringList>

/// The character in whose voice the application speaks. `orvel` is there from the start, the artwork of `irvessa`
/// is downloaded when wanted.
enum class AppPersona { orvel, irvessa };
template <>
struct RawValues<AppPersona> {
    static constexpr std::array texts{"orvel", "irvessa"};
};

/// The mood of a speech bubble; it decides the emoji that the second character adds.
enum class AppPersonaSpeechMood { friendly, working, celebrating, encouraging, serious };

/// The character's name in the language of the interface.
QString localizedName(AppPersona persona);
/// The name on the character's badge: both names in Chinese, the English one alone in English.
QString localizedBadgeName(AppPersona persona);

/// The character's own variant of an artwork asset.
QString assetName(AppPersona persona, const QString& resolving);
/// The artwork that must be there before the character can be chosen, sorted.
QStringList requiredRuntimeAssetNames(AppPersona persona);

/// What the character says, with an emoji for the mood where the character uses them and the speech has none yet.
QString decoratingSpeech(AppPersona persona, const QString& speech, AppPersonaSpeechMood mood);
