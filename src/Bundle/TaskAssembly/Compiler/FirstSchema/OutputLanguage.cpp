#include "Bundle/TaskAssembly/Compiler/FirstSchema/OutputLanguage.h"

#include "Core/Text/CodePoints.h"
#include "Core/Text/Regex.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace SemanticTaskCompiler {
namespace {

using Evidence = std::vector<Input::Evidence>;

Evidence withKind(const Evidence& evidence, QStringView part) {
    Evidence found;
    std::ranges::copy_if(evidence, std::back_inserter(found),
                         [&](const Input::Evidence& item) { return item.kind.contains(part); });
    return found;
}

QString contents(const Evidence& evidence) {
    QStringList texts;
    for (const Input::Evidence& item : evidence) texts.push_back(item.content);
    return texts.join(u' ');
}

/// Ideographs and letters of a text.
struct Letters {
    qsizetype ideographs = 0;
    qsizetype ascii = 0;
    qsizetype all = 0;

    explicit Letters(const QString& text) {
        for (char32_t codePoint : text.toUcs4()) {
            if (!Text::isLetter(codePoint)) continue;
            ++all;
            if (codePoint < 0x80) ++ascii;
            if (Text::isIdeograph(codePoint)) ++ideographs;
        }
    }
};

QString withoutProductNames(const QString& text) {
    static const Regex names(
        u"(?i)(?<![A-Za-z0-9])(?:DeepSeek|ChatGPT|WPS AI|Claude|Codex|Cursor|WPS|AI)(?![A-Za-z0-9])");
    return names.replaceIn(text, u"");
}

bool isAllowedProductOnlyLabel(const QString& text) {
    static const QStringList labels{u"AI"_s,      u"WPS"_s,    u"WPS AI"_s, u"DeepSeek"_s,
                                    u"ChatGPT"_s, u"Claude"_s, u"Codex"_s,  u"Cursor"_s};
    return labels.contains(Text::trimmed(text));
}

/// Words of two letters and more that belong to no longer word of another script.
qsizetype englishWords(const QString& text) {
    static const Regex word(u"(?<![\\p{L}\\p{M}])[A-Za-z]{2,}+(?![\\p{L}\\p{M}])");
    return static_cast<qsizetype>(word.countIn(text, static_cast<std::size_t>(text.size())));
}

}  // namespace

OutputLanguage primaryOutputLanguage(const Input& input) {
    const Evidence transcript = withKind(input.evidence, u"transcript");
    const Evidence intent = withKind(transcript, u"role=intent-bearing");
    const Evidence& pool = intent.empty() ? transcript : intent;

    int chinese = 0;
    int others = 0;
    for (const Input::Evidence& item : pool) {
        const QString kind = item.kind.toLower();
        if (kind.contains(u"locale=zh")) {
            ++chinese;
        } else if (kind.contains(u"locale=") && !kind.contains(u"locale=undetermined")) {
            ++others;
        }
    }
    if (chinese != others) return chinese > others ? OutputLanguage::simplifiedChinese : OutputLanguage::english;

    const QString spoken = contents(pool);
    const Letters letters(spoken.isEmpty() ? contents(input.evidence) : spoken);
    return letters.all == 0 || 2 * letters.ideographs < letters.all ? OutputLanguage::english
                                                                    : OutputLanguage::simplifiedChinese;
}

void validateSimplifiedChineseProjection(const Candidate& candidate, Issues& issues) {
    const auto add = [&](const QString& path, const QString& detail) {
        issues.push_back({Issue::Code::languageMismatch, path, detail});
    };
    QStringList texts;
    for (const auto& [path, text] : userVisibleValues(candidate)) {
        texts.push_back(text);
        if (isAllowedProductOnlyLabel(text)) continue;
        const Letters letters(withoutProductNames(text));
        if (letters.ideographs == 0) {
            add(path, u"Chinese transcript evidence requires this user-visible field to use Simplified Chinese."_s);
        } else if (letters.ascii > std::max<qsizetype>(4, 2 * letters.ideographs)) {
            add(path,
                u"This individual field drifts into English; product names are allowed, but the explanatory text must "
                u"remain predominantly Simplified Chinese."_s);
        }
    }
    const QString draft = withoutProductNames(texts.join(u'\n'));
    if (Letters(draft).ideographs < std::max<qsizetype>(8, 2 * englishWords(draft))) {
        add(u"$"_s,
            u"Chinese transcript evidence requires a predominantly Simplified Chinese draft, not English text with "
            u"token Chinese fragments."_s);
    }
}

}  // namespace SemanticTaskCompiler
