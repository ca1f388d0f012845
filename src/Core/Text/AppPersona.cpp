#include "Core/Text/AppPersona.h"

#include "Core/Text/AppText.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace {

// U_EMOJI holds for the digits, "#" and "*" too, so that speech with a number in it stays as it is.
bool isEmojiLike(char32_t codePoint) { return u_hasBinaryProperty(static_cast<UChar32>(codePoint), UCHAR_EMOJI); }

/// What each mood adds, in the order of the moods.
constexpr std::array<QStringView, 5> decorations{u" ✨", u" 📝", u" ✅✨", u" 🌟", u""};

}  // namespace

QString localizedName(AppPersona persona) {
    const bool isOrvel = persona == AppPersona::orvel;
    return isOrvel ? AppText::verbatimBilingual(u"岚序", u"Pemble") : AppText::verbatimBilingual(u"苓舟", u"Irvessa");
}

QString localizedBadgeName(AppPersona persona) {
    const bool isOrvel = persona == AppPersona::orvel;
    return isOrvel ? AppText::verbatimBilingual(u"岚序 / Pemble", u"Pemble")
                   : AppText::verbatimBilingual(u"苓舟 / Irvessa", u"Irvessa");
}

QString assetName(AppPersona persona, const QString& resolving) {
    if (persona == AppPersona::orvel || !resolving.startsWith(u"Orvel")) return resolving;
    if (resolving == u"OrvelIntroductionPosterV5") return QStringLiteral("IrvessaIntroductionPosterV1");
    if (resolving == u"OrvelNotebookWritingV2") return QStringLiteral("IrvessaNotebookWritingV1");
    return QStringLiteral("Irvessa") + resolving.sliced(5);
}

QStringList requiredRuntimeAssetNames(AppPersona persona) {
    QStringList names;
    for (const char* base : {"OrvelCompanion",
                             "OrvelMotion_breathing",
                             "OrvelMotion_blankStare",
                             "OrvelMotion_adjustBadge",
                             "OrvelMotion_inspectFolder",
                             "OrvelMotion_yawn",
                             "OrvelMotion_sleepy",
                             "OrvelMotion_wake",
                             "OrvelMotion_preparing",
                             "OrvelNotebookOpening",
                             "OrvelNotebookWritingV2",
                             "OrvelMotion_organizing",
                             "OrvelMotion_permissionWait",
                             "OrvelMotion_completed",
                             "OrvelMotion_failed",
                             "OrvelRecordingBadgeBase",
                             "OrvelFirstMeetingPointing",
                             "OrvelMotion_settingsPermissions",
                             "OrvelMotion_settingsGeneral",
                             "OrvelMotion_settingsAgent",
                             "OrvelMotion_settingsUpdates",
                             "OrvelMotion_settingsTrash",
                             "OrvelIntroductionPosterV5"}) {
        names += assetName(persona, QString::fromUtf8(base));
    }
    if (persona == AppPersona::irvessa) names += QStringLiteral("IrvessaRuntimeAppIcon");
    std::ranges::sort(names);
    return names;
}

QString decoratingSpeech(AppPersona persona, const QString& speech, AppPersonaSpeechMood mood) {
    if (persona == AppPersona::orvel || std::ranges::any_of(speech.toUcs4(), isEmojiLike)) return speech;
    return QString(speech).append(decorations.at(static_cast<std::size_t>(mood)));
}
