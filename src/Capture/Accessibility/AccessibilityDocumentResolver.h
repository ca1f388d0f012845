#pragma once

#include "Core/Files/FileUrl.h"
#include "Core/Text/WebAddress.h"

#include <deque>
#include <functional>
#include <set>
#include <vector>

/// Finds out which document a window shows, from the web pages in it.
namespace AccessibilityDocumentResolver {

/// What the search needs to know of an element.
struct Metadata {
    bool isWebArea = false;
    bool isExcluded = false;  ///< hidden or a password field: not looked into
    std::optional<QString> urlString;
};

/// The address of an element that is a page of the web or of this computer.
inline std::optional<QString> documentIn(const Metadata& element) {
    if (!element.isWebArea || element.isExcluded || !element.urlString) return std::nullopt;
    const QString file = element.urlString->section(u'#', 0, 0);  // and not the place at which it is open
    return FileUrl::path(file) ? std::optional(file) : Text::webAddress(*element.urlString);
}

/// The one address that the pages below `root` have. Nothing when there are several, and nothing when the tree is
/// larger than the limits or can't be read: an answer from a part of the tree might be the wrong one.
///
/// `metadata` gives nothing for an element that can't be read; `children` gives at most `limit` of them.
template <typename Element>
std::optional<QString> resolve(const Element& root, std::size_t maximumNodes, int maximumDepth,
                               const std::function<std::optional<Metadata>(const Element&)>& metadata,
                               const std::function<std::vector<Element>(const Element&, std::size_t limit)>& children) {
    struct Visit {
        Element element;
        int depth;
    };
    std::deque<Visit> queue{{root, 0}};
    std::size_t queued = 1;
    std::set<QString> addresses;
    for (; !queue.empty(); queue.pop_front()) {
        const auto& [element, depth] = queue.front();
        const auto known = metadata(element);
        if (!known) return std::nullopt;
        if (known->isExcluded) continue;
        if (known->isWebArea) {
            if (auto address = documentIn(*known)) addresses.insert(std::move(*address));
            continue;
        }
        const auto inside = children(element, maximumNodes + 1);
        if (!inside.empty() && depth >= maximumDepth) return std::nullopt;
        queued += inside.size();
        if (queued > maximumNodes) return std::nullopt;
        for (const Element& child : inside) queue.push_back({child, depth + 1});
    }
    return addresses.size() == 1 ? std::optional(*addresses.begin()) : std::nullopt;
}

}  // namespace AccessibilityDocumentResolver
