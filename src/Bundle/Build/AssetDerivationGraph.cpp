#include "Bundle/Build/AssetDerivationGraph.h"

#include "Core/Text/Canonical.h"

#include <QStringList>

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

/// From each asset to those it was made from, all of them known.
using Graph = std::map<QString, std::vector<QString>, Text::Less>;

/// One asset on the way from an asset to its sources.
struct Step {
    QString asset;
    std::size_t nextSource = 0;
};

QString cycleText(const std::vector<Step>& path, const QString& first) {
    QStringList assets;
    const auto start = std::ranges::find_if(path, [&](const Step& step) { return Text::sameText(step.asset, first); });
    for (const Step& step : std::ranges::subrange(start, path.end())) assets.append(step.asset);
    return (assets << first).join(u" -> ");
}

/// Walks without recursion: a chain of sources may be as long as the list of assets.
std::vector<QString> cyclesIn(const Graph& graph) {
    std::vector<QString> cycles;
    std::set<QString, Text::Less> met;
    std::set<QString, Text::Less> onPath;
    for (const auto& [start, ignored] : graph) {
        std::vector<Step> path;
        const auto enter = [&](const QString& asset) {
            if (!met.insert(asset).second) return;
            onPath.insert(asset);
            path.push_back({asset});
        };
        enter(start);
        while (!path.empty()) {
            Step& last = path.back();
            const std::vector<QString>& sources = graph.at(last.asset);
            if (last.nextSource == sources.size()) {
                onPath.erase(last.asset);
                path.pop_back();
                continue;
            }
            const QString& source = sources[last.nextSource++];
            if (onPath.contains(source)) {
                cycles.push_back(cycleText(path, source));
            } else {
                enter(source);
            }
        }
    }
    return cycles;
}

}  // namespace

std::vector<QString> validateAssetDerivationGraph(const std::vector<BundleAssetSource>& assets) {
    Graph graph;
    for (const BundleAssetSource& asset : assets) graph[asset.id];

    std::vector<QString> failures;
    for (const BundleAssetSource& asset : assets) {
        const std::set<QString, Text::Less> sources(asset.derivedFrom.begin(), asset.derivedFrom.end());
        if (sources.contains(asset.id)) {
            failures.push_back(u"Asset %1 has an invalid derivedFrom self reference"_s.arg(asset.id));
        }
        std::ranges::copy_if(sources, std::back_inserter(graph[asset.id]), [&](const QString& source) {
            return graph.contains(source) && !Text::sameText(source, asset.id);
        });
    }
    for (const QString& cycle : cyclesIn(graph)) failures.push_back(u"Asset derivedFrom cycle detected: "_s + cycle);
    return failures;
}
