#include "Bundle/Inspection/MediaInventory.h"
#include "Support/BundleFiles.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"
#include "Support/WavFile.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Status = AssetRecord::Status;
using Duration = VantleBundleMediaDuration;

class MediaInventoryTest : public testing::Test {
  protected:
    void add(const QString& id, const QString& kind, const QString& mimeType, std::optional<qint64> capturedAtMs = {},
             const QByteArray& content = "x") {
        const QString path = u"assets/"_s + id;
        files[path] = content;
        bundle.assetRecords.push_back({.id = id,
                                       .kind = kind,
                                       .relativePath = path,
                                       .mimeType = mimeType,
                                       .byteSize = content.size(),
                                       .capturedAtMs = capturedAtMs});
    }

    std::vector<VantleBundleMediaItem> items(const std::map<QString, QString>& provenance = {}) const {
        const VantleArchiveIO archive(folder.write("a.zip", packed(files)));
        const auto items = MediaInventory::makeMediaItems(bundle, provenance, archive, temporary);
        EXPECT_THAT(QDir(temporary).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot), IsEmpty());
        return items;
    }

    const TemporaryFolder folder;
    const QString temporary = folder.makeFolder(u"temporary");
    BundleFiles files;
    VantleBundleInspection bundle;
};

std::vector<QString> idsOf(const std::vector<VantleBundleMediaItem>& items) {
    std::vector<QString> ids;
    std::ranges::transform(items, std::back_inserter(ids), &VantleBundleMediaItem::id);
    return ids;
}

}  // namespace

TEST_F(MediaInventoryTest, ListsSoundThenScreenshotsByTime) {
    add(u"undated"_s, u"keyframe"_s, u"application/octet-stream"_s);
    add(u"b"_s, u"x"_s, u"IMAGE/PNG"_s, 5);
    add(u"a"_s, u"Screen.annotation"_s, u"text/plain"_s, 5);
    add(u"first"_s, u"user.screenshot"_s, u""_s, 0);
    add(u"file"_s, u"clipboard.file-reference"_s, u"application/pdf"_s, 0);
    add(u"note"_s, u"microphone"_s, u"application/octet-stream"_s, 9);
    add(u"narration"_s, u"clipboard.file"_s, u"audio/mp4"_s, 8);
    EXPECT_THAT(idsOf(items()), ElementsAre(u"narration"_s, u"note"_s, u"first"_s, u"a"_s, u"b"_s, u"undated"_s));
}

TEST_F(MediaInventoryTest, TellsWhichScreenshotsAreNeeded) {
    using Requirement = VantleBundleEvidenceRequirement;
    add(u"1"_s, u"screen.canonical-frame"_s, u"image/png"_s);
    add(u"2"_s, u"screen.canonical-frame"_s, u"image/png"_s);
    EXPECT_EQ(items()[0].requirement, Requirement::unknown);

    bundle.visualEvidencePlan = {
        .frameManifestEntries = {{.assetID = u"1"_s, .tier = AgentVisualEvidenceTier::action}, {.assetID = u"2"_s}}};
    const std::vector<VantleBundleMediaItem> found = items({{u"2"_s, u"user-supplement"_s}});
    EXPECT_EQ(found[0].requirement, Requirement::optional);
    EXPECT_EQ(found[0].provenance, std::nullopt);
    EXPECT_EQ(found[1].requirement, Requirement::required);
    EXPECT_EQ(found[1].provenance, u"user-supplement"_s);
}

TEST_F(MediaInventoryTest, AnEmptyPictureIsMissing) {
    add(u"1"_s, u"screen.canonical-frame"_s, u"image/png"_s);
    add(u"2"_s, u"screen.canonical-frame"_s, u"image/png"_s, {}, "");
    bundle.assetRecords.push_back(bundle.assetRecords[1]);
    bundle.assetRecords[2].id = u"3"_s;
    bundle.assetRecords[2].status = Status::omittedFromAgentView;
    const std::vector<VantleBundleMediaItem> found = items();
    EXPECT_EQ(found[0].status, Status::present);
    EXPECT_EQ(found[1].status, Status::missing);
    EXPECT_EQ(found[2].status, Status::omittedFromAgentView);
}

TEST_F(MediaInventoryTest, MeasuresSound) {
    for (const int samples : {12'345, 5, 0}) {
        add(QString::number(bundle.assetRecords.size()), u"audio.original"_s, u"audio/wav"_s, {}, wavFile(samples));
    }
    add(u"3"_s, u"audio.original"_s, u"audio/mp4"_s, {}, "no sound");
    // A list of other files, which the library would open.
    add(u"4"_s, u"audio.original"_s, u"audio/mp4"_s, {},
        "#EXTM3U\n#EXT-X-TARGETDURATION:1\n#EXTINF:1,\nfile:///secret.mp3\n");
    add(u"5"_s, u"audio.original"_s, u"audio/mp4"_s);
    files.erase(u"assets/5"_s);

    const auto measured = [](qint64 milliseconds) {
        return Duration{.kind = Duration::Kind::measured, .milliseconds = milliseconds};
    };
    const std::vector<VantleBundleMediaItem> found = items();
    EXPECT_EQ(found[0].duration, measured(1235));
    EXPECT_EQ(found[1].duration, measured(1));
    EXPECT_EQ(found[2].duration, measured(0));
    EXPECT_EQ(found[3].duration.reason, u"Invalid data found when processing input"_s);
    EXPECT_EQ(found[4].duration.reason, u"Invalid argument"_s);
    EXPECT_EQ(found[5].duration.reason, u"Audio bytes are not present in this archive."_s);

    --bundle.assetRecords[1].byteSize;
    EXPECT_EQ(failureTextOf([&] { items(); }), u"The bundle entry assets/1 exceeds the 53-byte inspection limit."_s);
}
