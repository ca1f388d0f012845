#include "UI/Detail/SecretsNotice.h"

#include "Core/Files/Paths.h"
#include "Core/Text/AppText.h"
#include "Core/Text/Canonical.h"
#include "Core/Text/Characters.h"
#include "Core/Text/Secrets.h"
#include "Core/Text/ValueTexts.h"
#include "Core/Text/VisibleText.h"

#include <algorithm>
#include <map>

using namespace Qt::StringLiterals;

namespace {

struct Kinds {
    bool hasKey = false;
    bool hasNumber = false;
};

/// By the asset in which they are; what was said has none.
std::map<QString, Kinds, Text::Less> secretsIn(const std::vector<RiskFinding>& findings) {
    std::map<QString, Kinds, Text::Less> secrets;
    for (const RiskFinding& finding : findings) {
        if (finding.severity == RiskFinding::Severity::notice) continue;
        Kinds& kinds = secrets[finding.assetID.value_or(QString())];
        (finding.category.contains("number"_L1) ? kinds.hasNumber : kinds.hasKey) = true;
    }
    return secrets;
}

/// The name that a copied file had; empty for anything else.
QString copiedFileName(const AssetRecord& asset) {
    constexpr qsizetype longest = 40;
    const QString start = asset.id + u'-';
    QString name = Paths::fileName(asset.relativePath);
    if (asset.kind != "clipboard.file"_L1 || !name.startsWith(start)) return {};
    name = Secrets::hidden(Text::visible(name.sliced(start.size())).simplified());
    return Text::hasMoreCharactersThan(name, longest) ? Text::firstCharacters(name, longest) + u'…' : name;
}

QString placeOf(const AssetRecord& asset, const std::vector<BundleTimelineEntry>& timeline) {
    const QString fileName = copiedFileName(asset);
    if (!fileName.isEmpty()) return AppText::bilingual(u"文件“%1”", u"the file “%1”", {fileName});

    const auto moment = std::ranges::find_if(
        timeline, [&](const auto& entry) { return std::ranges::count(entry.event.assetRefs, asset.id) > 0; });
    if (moment == timeline.end()) return AppText::bilingual(u"录制的材料", u"the recorded material");
    const QString time = AppText::formatDuration(moment->event.offsetMs);
    return asset.kind == "clipboard.text"_L1
               ? AppText::bilingual(u"%1 复制的文字", u"the text copied at %1", {time})
               : AppText::bilingual(u"%1 录制的材料", u"the material recorded at %1", {time});
}

/// Names two: whoever looks there knows what the others are about.
QString joined(const QStringList& places) {
    if (places.size() == 1) return places[0];
    if (places.size() == 2) return AppText::bilingual(u"%1和%2", u"%1 and %2", {places[0], places[1]});
    return AppText::bilingual(u"%1、%2等 %3 处", u"%3 places, such as %1 and %2",
                              {places[0], places[1], places.size()});
}

QString titleFor(Kinds kinds) {
    if (!kinds.hasNumber) {
        return AppText::bilingual(u"工作包里可能有密码或密钥", u"This bundle may contain a password or key");
    }
    return kinds.hasKey ? AppText::bilingual(u"工作包里可能有密码，以及银行卡号或证件号",
                                             u"This bundle may contain a password and a card or ID number")
                        : AppText::bilingual(u"工作包里可能有银行卡号、账号或证件号",
                                             u"This bundle may contain a card, account or ID number");
}

}  // namespace

SecretsNotice SecretsNotice::of(const VantleBundleInspection& bundle) {
    const auto secrets = secretsIn(bundle.manifest.riskFindings);
    Kinds kinds;
    QStringList places;
    const auto add = [&](const Kinds& found, const QString& place) {
        kinds = {kinds.hasKey || found.hasKey, kinds.hasNumber || found.hasNumber};
        if (!places.contains(place)) places.append(place);
    };
    for (const AssetRecord& asset : bundle.assetRecords) {
        const auto found = secrets.find(asset.id);
        const bool isThere = found != secrets.end() && asset.status == AssetRecord::Status::present;
        if (isThere) add(found->second, placeOf(asset, bundle.timeline));
    }
    if (const auto spoken = secrets.find(QString()); spoken != secrets.end()) {
        add(spoken->second, AppText::bilingual(u"你的讲解", u"your narration"));
    }
    if (places.isEmpty()) return {};
    return {.title = titleFor(kinds),
            .message = AppText::bilingual(
                u"位置：%1。请只把工作包交给可以知道这些内容的 AI，或重新录制并避开它们。",
                u"Found in %1. Hand the bundle only to an AI that may know this, or record again and leave it out.",
                {joined(places)})};
}
