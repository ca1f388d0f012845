#include "Capture/Accessibility/AccessibilityDocumentResolver.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// A part of an imagined window.
struct Part {
    std::optional<AccessibilityDocumentResolver::Metadata> metadata = AccessibilityDocumentResolver::Metadata();
    std::vector<Part> children;
};

Part page(const QString& address, bool isHidden = false) {
    return {.metadata = {{.isWebArea = true, .isExcluded = isHidden, .urlString = address}}};
}

/// A page that lies at this depth below the part.
Part nested(int depth, const Part& innermost) {
    return depth == 0 ? innermost : Part{.children = {nested(depth - 1, innermost)}};
}

std::optional<QString> documentOf(const Part& window) {
    return AccessibilityDocumentResolver::resolve<Part>(
        window, 128, 8, [](const Part& part) { return part.metadata; },
        [](const Part& part, std::size_t limit) {
            auto children = part.children;
            if (children.size() > limit) children.resize(limit);
            return children;
        });
}

}  // namespace

TEST(AccessibilityDocumentResolver, AnswersOnlyWhenItIsSure) {
    const QString a = u"https://example.com/a"_s;
    const QString file = u"file:///home/me/my%20page.html"_s;
    const Part pageA = page(a);
    const Part unreadable{.metadata = std::nullopt};
    Part hidden = nested(1, page(u"https://example.com/b"_s));
    hidden.metadata->isExcluded = true;
    const struct {
        const char* what;
        std::vector<Part> window;
        std::optional<QString> document;
    } cases[] = {
        {"one page", {pageA}, a},
        {"a local page", {page(file)}, file},
        {"a place in it", {page(file + u"#page=3"_s)}, file},
        {"one page twice", {pageA, nested(3, pageA)}, a},
        {"two pages", {pageA, page(u"https://example.com/b"_s)}, std::nullopt},
        {"a page behind another", {pageA, page(u"https://example.com/b"_s, true), hidden}, a},
        {"a page that is none", {pageA, page(u"about:blank"_s), page(u"http:///x"_s)}, a},
        {"no page", {Part()}, std::nullopt},
        {"something unreadable", {pageA, unreadable}, std::nullopt},
        {"a page at the greatest depth", {nested(7, pageA)}, a},
        {"a deeper tree", {pageA, nested(8, Part())}, std::nullopt},
        {"the greatest number of parts", std::vector(127, pageA), a},
        {"one more", std::vector(128, pageA), std::nullopt},
    };
    for (const auto& one : cases) EXPECT_EQ(documentOf({.children = one.window}), one.document) << one.what;
}
