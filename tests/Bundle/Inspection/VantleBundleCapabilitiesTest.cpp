#include "Bundle/Inspection/VantleBundleInspection.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

using Capability = VantleBundleCapability;
using Kind = VantleBundleCapabilityUnavailableReason::Kind;

VantleBundleInspection editableBundle() {
    return {.archiveEntries = {u"manifest.json"_s, u"TASK.md"_s, u"timeline.jsonl"_s, u"transcript.jsonl"_s,
                               u"assets.jsonl"_s},
            .formatMajorVersion = 6,
            .taskMarkdown = u"Do it."_s,
            .assetRecords = {{.kind = u"Screen.Annotation"_s, .status = AssetRecord::Status::missing}},
            .isTaskTold = true,
            .integrityStatus = VantleBundleIntegrityStatus::verified};
}

}  // namespace

TEST(VantleBundleCapabilities, TheFirstObstacleForbidsEditing) {
    struct Case {
        std::function<void(VantleBundleInspection&)> spoil;
        Kind kind;
        QString detail;
    };
    // Each obstacle is added to those above it.
    const Case cases[] = {
        {[](auto& bundle) {
             for (const QString& path : {u"assets/ax/2"_s, u"assets/ax/1"_s}) {
                 bundle.assetRecords.push_back({.relativePath = path});
             }
         },
         Kind::incompleteAssetInventory, u"assets/ax/1"_s},
        {[](auto& bundle) { bundle.taskMarkdown = u" \n"_s; }, Kind::missingRequiredEntry, u"TASK.md"_s},
        {[](auto& bundle) { bundle.archiveEntries.pop_back(); }, Kind::missingRequiredEntry, u"assets.jsonl"_s},
        {[](auto& bundle) { bundle.archiveEntries = {u"assets.jsonl"_s}; }, Kind::missingRequiredEntry,
         u"manifest.json"_s},
        {[](auto& bundle) { bundle.integrityStatus = VantleBundleIntegrityStatus::notDeclared; },
         Kind::integrityNotDeclared,
         {}},
        {[](auto& bundle) { bundle.formatMajorVersion = 7; }, Kind::unsupportedFormatVersion, u"7"_s},
        {[](auto& bundle) { bundle.formatMajorVersion = 0; }, Kind::unsupportedFormatVersion, u"0"_s},
        {[](auto& bundle) { bundle.formatMajorVersion.reset(); }, Kind::unsupportedFormatVersion, u"unknown"_s},
    };
    VantleBundleInspection bundle = editableBundle();
    for (const auto& [spoil, kind, detail] : cases) {
        spoil(bundle);
        const VantleBundleCapabilityAvailability forbidden{{{kind, detail}}};
        const VantleBundleCapabilities expected{{
            {Capability::inspectContent, {}},
            {Capability::extractOriginalMedia, {}},
            {Capability::createThumbnail, {}},
            {Capability::createRevision, forbidden},
            {Capability::removeScreenshot, forbidden},
            {Capability::addSupplement, forbidden},
            {Capability::editUserTask, forbidden},
            {Capability::editWorkflow, forbidden},
        }};
        EXPECT_EQ(VantleBundleCapabilities::of(bundle), expected) << detail.toStdString();
    }
}

TEST(VantleBundleCapabilities, OnlyScreenshotsCanBeRemoved) {
    VantleBundleInspection bundle = editableBundle();
    EXPECT_TRUE(VantleBundleCapabilities::of(bundle)[Capability::removeScreenshot].isAvailable());

    bundle.assetRecords[0].kind = u"audio.original"_s;
    const VantleBundleCapabilities capabilities = VantleBundleCapabilities::of(bundle);
    EXPECT_EQ(capabilities[Capability::removeScreenshot].unavailableReason->kind, Kind::noScreenshotInventory);
    EXPECT_TRUE(capabilities[Capability::createRevision].isAvailable());
    EXPECT_EQ(VantleBundleCapabilities()[Capability::createRevision].unavailableReason->detail,
              u"capability metadata"_s);
}
