#include "Bundle/TaskAssembly/Compiler/FirstSchema/EvidenceGaps.h"

#include <algorithm>
#include <array>

namespace SemanticTaskCompiler {

bool isCaptureGap(const Input::Evidence& item) {
    static constexpr std::array<QStringView, 6> words{
        u"evidence gap", u"capture completeness", u"capture-quality", u"采证缺口", u"采集缺口", u"录制证据缺口"};
    const QString content = item.content.toLower();
    return item.kind == u"known-unknown" &&
           std::ranges::any_of(words, [&](QStringView word) { return content.contains(word); });
}

}  // namespace SemanticTaskCompiler
