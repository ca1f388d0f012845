#include "Core/Text/Secrets.h"

#include "Core/Text/Regex.h"

#include <QHash>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Secrets::Kind;

/// How many digits and letters the account numbers (IBAN) of each country have.
const QHash<QString, qsizetype>& accountNumberLengths() {
    static const QHash<QString, qsizetype> lengths = [] {
        const QString countries =
            u"NO15 BE16 DK18 FI18 FO18 GL18 NL18 MK19 SI19 AT20 BA20 EE20 KZ20 LT20 LU20 XK20 CH21 HR21 LI21 LV21 "
            "BG22 BH22 CR22 DE22 GB22 GE22 IE22 ME22 RS22 AE23 GI23 IL23 IQ23 TL23 AD24 CZ24 ES24 MD24 PK24 RO24 "
            "SA24 SE24 SK24 TN24 VG24 PT25 IS26 TR26 FR27 GR27 IT27 MC27 MR27 SM27 AL28 AZ28 BY28 CY28 DO28 GT28 "
            "HU28 LB28 PL28 SV28 BR29 EG29 PS29 QA29 UA29 JO30 KW30 MU30 MT31 SC31 LC32"_s;
        QHash<QString, qsizetype> all;
        for (const QString& country : countries.split(u' ')) all[country.first(2)] = country.sliced(2).toInt();
        return all;
    }();
    return lengths;
}

bool isAsciiAlphanumeric(QChar unit) { return unit < u'\u0080' && unit.isLetterOrNumber(); }

/// The length of the account number that begins here, with the blanks in it; 0 when its check digits are wrong.
qsizetype accountNumberLength(QStringView text, qsizetype) {
    const qsizetype length = accountNumberLengths().value(text.first(2).toString());
    QString number;
    qsizetype end = 0;
    for (; end < text.size() && number.size() < length; ++end) {
        if (isAsciiAlphanumeric(text[end])) {
            number += text[end].toUpper();
        } else if (!text[end].isSpace()) {
            break;
        }
    }
    if (length == 0 || number.size() < length || (end < text.size() && isAsciiAlphanumeric(text[end]))) return 0;
    int remainder = 0;
    for (const QChar unit : number.sliced(4) + number.first(4)) {
        const int value = unit.isDigit() ? unit.digitValue() : unit.unicode() - u'A' + 10;
        remainder = (remainder * (value > 9 ? 100 : 10) + value) % 97;
    }
    return remainder == 1 ? end : 0;
}

/// The length of the number of a payment card, whose last digit follows from the others; 0 when it is wrong.
qsizetype cardNumberLength(QStringView text, qsizetype length) {
    int sum = 0;
    bool isDoubled = false;
    for (qsizetype i = length - 1; i >= 0; --i) {
        if (!text[i].isDigit()) continue;
        const int value = text[i].digitValue() * (isDoubled ? 2 : 1);
        sum += value > 9 ? value - 9 : value;
        isDoubled = !isDoubled;
    }
    return sum % 10 == 0 ? length : 0;
}

struct Pattern {
    Kind kind;
    Regex expression;
    /// Of the secret at the beginning of a text, of which so much matched; 0 when it is none after all.
    qsizetype (*lengthIn)(QStringView text, qsizetype matched) = nullptr;
    std::size_t group = 0;  ///< that is the secret, where the expression says what stands before it
};

/// All of them take time and memory in proportion to the text, also where it has no blanks. That is why they say
/// `x{4}x*` for `x{4,}`, of which ICU remembers each step, and look no more than a few characters ahead.
const std::vector<Pattern>& patterns() {
    static const std::vector<Pattern> patterns{
        {Kind::privateKey,
         Regex(u"-----BEGIN (?:[A-Z0-9]{2,10} ){0,3}PRIVATE KEY(?: BLOCK)?-----|PuTTY-User-Key-File-\\d")},
        {Kind::apiKey, Regex(uR"((?x) \b(?:
            sk-[A-Za-z0-9_-]{16}[A-Za-z0-9_-]* | gh[pousr]_[A-Za-z0-9]{20}[A-Za-z0-9]* | A[KS]IA[0-9A-Z]{16}
            | github_pat_\w{20}\w* | gl(?:pat|dt|rt|ft|ptt|cbt|soat|agent)-[A-Za-z0-9_-]{20}[A-Za-z0-9_-]*
            | AIza[A-Za-z0-9_-]{35}[A-Za-z0-9_-]*
            | [rs]k_(?:live|test)_[A-Za-z0-9]{16}[A-Za-z0-9]* | whsec_[A-Za-z0-9]{16}[A-Za-z0-9]*
            | xox[a-z]-[A-Za-z0-9-]{10}[A-Za-z0-9-]* | xapp-[A-Za-z0-9-]{10}[A-Za-z0-9-]*
            | ya29\.[A-Za-z0-9_-]{20}[A-Za-z0-9_-]* | npm_[A-Za-z0-9]{36} | hf_[A-Za-z0-9]{30}[A-Za-z0-9]*
            | SG\.[A-Za-z0-9_-]{22}\.[A-Za-z0-9_-]{43} | AGE-SECRET-KEY-1[0-9A-Z]{20}[0-9A-Z]*
            | eyJ[A-Za-z0-9_-]{16}[A-Za-z0-9_.-]*
            | (?i:bearer|authorization:\s*basic)\s+
              (?=[A-Za-z0-9._~+/-]{0,40}\d)[A-Za-z0-9._~+/-]{16}[A-Za-z0-9._~+/-]*
            )\b)")},
        // In an address, each value ends where the next one begins.
        {Kind::assignment, Regex(uR"((?x) [?&\#;](?:
            (?:[\w.-]*(?:token|secret|passw(?:or)?d|signature|sess(?:ion)?(?:_?id)?)
              |(?:[\w.-]*[_.-])?(?:auth|sid|sig|pwd|pass|otp|jwt))=[^&\#\s]{4}
            |(?:[\w.-]*[_.-])?(?:key|code|ticket|credential)=[^&\#\s]{16}
            )[^&\#\s]*)",
                                 Qt::CaseInsensitive)},
        {Kind::password, Regex(u"://[^\\s/?#:@]*:[^\\s/?#@]+(?=@)")},
        // What a command gets as an option
        {Kind::password, Regex(uR"((?x) \b(?:
            (?:mysql|mariadb)[\w-]{0,16}\s(?:[^\n|;&]{0,200}?\s)?-p(?!\d+:)
            |sshpass\s(?:-\w\s)?-p\s{0,4}
            |curl\s(?:[^\n|;]{0,200}?\s)?(?:-u|--user)[\s=]{0,4}(?:[^\s:'"]{1,99}:|(?=['"][^\s:'"]{0,99}:))
            )(?!\$)(?=\S{0,3}\w)('[^'\n]*'?|"[^"\n]*"?|[^\s'"]\S*))"),
         nullptr, 1},
        // Without a colon, the next word must look like one.
        {Kind::password, Regex(uR"((?x)
            (?:pass(?:word|wd|wort|phrase|code)|pwd|kennwort|mot\ de\ passe|contraseña|senha|wachtwoord|пароль
              |密码|密碼|口令|パスワード|비밀번호)(?:
                ["'”]?\s*[:=：]\s*(?:"[^"\n]{4}[^"\n]*"|'[^'\n]{4}[^'\n]*'|[^\s,;]{4}[^\s,;]*)
                |\s*(?:is|ist|lautet|是|为|為)\s*(?=[!-~]{0,40}\d)[!-~]{4}[!-~]*
                |[\x20\xA0\t]+(?=[!-~]{0,40}\d)(?=[!-~]{0,40}[A-Z])[!-~]{6}[!-~]*)
            |\b(?:pass|pw)\s*[:=]\s*(?=[!-~]{0,40}\d)(?=[!-~]{0,40}[A-Z])[!-~]{6}[!-~]*
            )",
                               Qt::CaseInsensitive)},
        {Kind::password, Regex(uR"((?x) (?:
            \b(?:PIN|TAN|OTP)["']?\s*[:=：] | \bCV[CV]2?\s*[:=：]? | 验证码\s*[:：是为]?
            | (?:[Vv]erification|[Ss]ecurity)\ [Cc]ode\s*(?:is|:)
            | \b[Yy]our\ (?!post|zip|ZIP|verif|secur)(?:\w{1,20}\ )?code\ is
            )\s*\d{3,8}\b
            | \b\d{4,8}\ is\ your\ (?:\w{1,20}\ ){0,2}(?:code|PIN|password)\b)")},
        {Kind::assignment, Regex(uR"((?x) (?:
            \b(?:api[\s_-]?key|secret|password|token|passwort|kennwort)
            |(?:key|secret|token)(?=["']?\s*[:=：])
             (?<=(?:access|api|auth|bearer|client|encryption|private|refresh|secret|service|session)
                 [\s_-]?(?:key|secret|token))
            |session[\s_-]?id
            )["']?\s*[:=：]\s*[^\s]{8}[^\s]*)",
                                 Qt::CaseInsensitive)},
        {Kind::accountNumber, Regex(u"(?<![A-Za-z0-9])[A-Z]{2}\\d{2}(?=(?:[ \\u00A0]?[A-Z0-9]){11})"),
         accountNumberLength},
        {Kind::accountNumber, Regex(uR"((?x) (?<!\d)(?:
            (?:[3-6]\d{3}|2[2-7]\d{2})([\x20\xA0-]?)\d{4}\1\d{4}\1\d{4}(?:\1\d{3})?
            |3[47]\d{2}([\x20\xA0-]?)\d{6}\2\d{5}
            )(?!\d))"),
         cardNumberLength},
        // The identity number of a citizen of China, with the date of birth in it
        {Kind::accountNumber, Regex(u"(?<!\\d)[1-9]\\d{5}(?:19|20)\\d{2}(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\\d|3[01])"
                                    "\\d{3}[\\dXx](?![0-9A-Za-z])")},
    };
    return patterns;
}

/// Capitals, small letters, digits and signs in one word, but no address or path. Scripts without capitals put no
/// blanks around it.
const Regex& mixedWord() {
    static const Regex word(
        uR"((?x) (?<![^\s\p{Lo}])
        (?=[^\s/\p{Lo}]{0,63}\p{Lu}) (?=[^\s/\p{Lo}]{0,63}\p{Ll})
        (?=[^\s/\p{Lo}]{0,63}\d) (?=[^\s/\p{Lo}]{0,63}[!$%^&*?~])
        [^\s/\p{Lo}]{8,64} (?![^\s\p{Lo}]))");
    return word;
}

const QString mark = u"[…]"_s;

std::vector<RegexMatch::Range> placesOf(const Pattern& pattern, const QString& text) {
    std::vector<RegexMatch::Range> places;
    for (const RegexMatch& match : pattern.expression.allIn(text)) {
        auto [start, end] = match.range(pattern.group);
        if (pattern.lengthIn) end = start + pattern.lengthIn(QStringView(text).sliced(start), end - start);
        if (end > start) places.push_back({start, end});
    }
    return places;
}

}  // namespace

std::size_t Secrets::countIn(const QString& text, Kind kind, std::size_t most) {
    std::size_t count = 0;
    for (const Pattern& pattern : patterns()) {
        if (pattern.kind != kind || count >= most) continue;
        count += pattern.lengthIn ? placesOf(pattern, text).size() : pattern.expression.countIn(text, most - count);
    }
    return std::min(count, most);
}

bool Secrets::isIn(const QString& text) {
    try {
        return std::ranges::any_of(patterns(), [&](const Pattern& pattern) {
            return pattern.lengthIn ? !placesOf(pattern, text).empty() : pattern.expression.isIn(text);
        });
    } catch (const RegexError&) {
        return true;
    }
}

bool Secrets::isIn(const QString& text, Kind kind) {
    try {
        return countIn(text, kind, 1) > 0;
    } catch (const RegexError&) {
        return true;
    }
}

QString Secrets::hidden(const QString& text) {
    QString result = text;
    try {
        for (const Pattern& pattern : patterns()) {
            const auto places = placesOf(pattern, result);
            for (auto place = places.rbegin(); place != places.rend(); ++place) {
                // What follows the head of a private key is the key.
                const qsizetype end = pattern.kind == Kind::privateKey ? result.size() : place->end;
                result.replace(place->start, end - place->start, mark);
            }
        }
    } catch (const RegexError&) {
        return mark;
    }
    return result;
}

QString Secrets::hiddenWithGuesses(const QString& text) {
    try {
        return mixedWord().replaceIn(hidden(text), mark);
    } catch (const RegexError&) {
        return mark;
    }
}
