#pragma once

#include "Core/Text/AppPersona.h"

#include <QString>

#include <concepts>
#include <functional>
#include <vector>

/// The texts that a person reads. Every one has a Chinese and an English form, names the first character, and may
/// name another system's keys and parts; what is shown is in the language of the interface, with the names of the
/// chosen character and this system's words.
///
/// Values go in last, in place of %1 to %9, so that a title with "%1" or a character's name in it stays as it is:
///
///     AppText::bilingual(u"已保存“%1”", u"Saved “%1”", {title})
///
/// Stored documents and requests to other programs never pass through here. Any thread may ask for texts.
namespace AppText {

/// Where the texts get the user's languages and this system's words. Each function is asked for every text, from any
/// thread, so that a change shows in the next one.
struct Sources {
    /// The user's languages, the preferred one first; only that one counts.
    std::function<QStringList()> preferredLanguages = [] { return QStringList(); };
    /// A text with this system's words for keys and parts.
    std::function<QString(QStringView)> systemWords = [](QStringView text) { return text.toString(); };
};

/// Called once by `main`, before other threads start. Until then all texts are English, as they are written.
void readFrom(Sources sources);

/// From now on all texts name this character. The texts are told, and ask nobody: the settings, too, need texts when
/// they can't be stored.
void speakAs(AppPersona persona);

/// A text or a whole number that goes into a text.
struct Value {
    QString text;
    Value(QString value) : text(std::move(value)) {}
    Value(std::integral auto number) : text(QString::number(number)) {}
};
using Values = std::vector<Value>;

QString bilingual(QStringView chinese, QStringView english, const Values& values = {});
/// Without the exchange of the characters' names.
QString verbatimBilingual(QStringView chinese, QStringView english, const Values& values = {});
/// For the messages that exist in one language only.
QString inSystemWords(QStringView text, const Values& values = {});

/// The user's first language as a tag such as "en-GB"; empty when none is known.
QString preferredLanguage();
/// True when the interface is Chinese, false when it is English.
bool usesChinese();
AppPersona currentPersona();
/// The text with this character's names in place of the first one's.
QString namingPersona(AppPersona persona, QString text);

QString orvelRecording();
/// What a screen reader says for the recording badge.
QString orvelRecordingBadgeAccessibilityText(const QString& elapsed, bool showsStopAction, AppPersona persona,
                                             bool inChinese);

/// These keep the language and the names of their first use.
const QString& ready();
const QString& start();
const QString& stop();
const QString& recording();
const QString& packaging();
const QString& recordingCountdownCaption();
const QString& permissionNeeded();

}  // namespace AppText
