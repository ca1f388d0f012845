#include "Bundle/Inspection/VantleBundleIntegrity.h"
#include "Support/BundleFiles.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QString checksumsName = u"checksums.sha256"_s;

class VantleBundleIntegrityTest : public testing::Test {
  protected:
    QString failureOf(const BundleFiles& files) const {
        const VantleArchiveIO archive(folder.write("a.zip", packed(files)));
        return failureTextOf(
            [&] { EXPECT_EQ(VantleBundleIntegrity::verifyChecksums(archive), VantleBundleIntegrityStatus::verified); });
    }

    const TemporaryFolder folder;
};

AssetRecord asset(const QString& id, const QString& path, AssetRecord::Status status = AssetRecord::Status::present) {
    return {.id = id, .relativePath = path, .sha256 = QString(64, u'A'), .status = status};
}

}  // namespace

TEST_F(VantleBundleIntegrityTest, NamesTheFirstFileThatChanged) {
    BundleFiles files;
    for (const QString& name : {u"TASK.md"_s, u"assets/audio/说明 \"1\".m4a"_s, u"assets/empty"_s, u"b"_s, u"é"_s}) {
        files[name] = QByteArray(name == u"b" ? 3 << 20 : 5, 'x');
    }
    files[checksumsName] = checksums(files);
    EXPECT_EQ(failureOf(files), QString());

    // From the last to the first, so that all files behind the named one are changed as well.
    for (auto file = files.rbegin(); file != files.rend(); ++file) {
        if (file->first == checksumsName) continue;
        file->second.back() = 'y';
        EXPECT_EQ(failureOf(files), u"The bundle entry failed its SHA-256 check: "_s + file->first);
    }

    files.erase(checksumsName);
    const VantleArchiveIO archive(folder.write("a.zip", packed(files)));
    EXPECT_EQ(VantleBundleIntegrity::verifyChecksums(archive), VantleBundleIntegrityStatus::notDeclared);
}

TEST_F(VantleBundleIntegrityTest, TakesOnlyChecksumsOfExactlyTheFiles) {
    BundleFiles files;
    files[u"a"_s] = "1";
    files[u"\"b\" "_s] = "2";
    const QByteArrayList lines = checksums(files).split('\n');
    const QByteArray& b = lines[0];
    const QByteArray& a = lines[1];
    const QByteArray digest = a.first(64);
    const QString malformed = u"Malformed checksum line"_s;
    const QString malformedOrDuplicate = u"Malformed or duplicate checksum line"_s;

    const std::pair<QByteArray, QString> cases[] = {
        {a + '\n' + b, {}},
        {"\n\n" + digest.toUpper() + "  a\n\n" + b + '\n', {}},
        {a + '\n' + b + "\n\xFF", u"checksums.sha256 is not UTF-8"_s},
        {digest + "  ", malformed},
        {a + "\n \n" + b, malformed},
        {digest + " *a\n" + b, malformedOrDuplicate},
        {digest + " a \n" + b, malformedOrDuplicate},
        {'g' + a.sliced(1) + '\n' + b, malformedOrDuplicate},
        {"\uFEFF" + a + '\n' + b, malformedOrDuplicate},
        {a + '\n' + b + '\n' + a, malformedOrDuplicate},
        {a, uR"(entry mismatch; missing=["\"b\" "], unexpected=[])"_s},
        {digest + "   a\n" + b, uR"(entry mismatch; missing=["a"], unexpected=[" a"])"_s},
        {a + "\r\n" + b, u"entry mismatch; missing=[\"a\"], unexpected=[\"a\r\"]"_s},
        {digest + "  z\\\n" + digest + "  checksums.sha256\n" + a + '\n' + b,
         uR"(entry mismatch; missing=[], unexpected=["checksums.sha256", "z\\"])"_s},
    };
    for (const auto& [checksums, detail] : cases) {
        files[checksumsName] = checksums;
        const QString failure = detail.isEmpty() ? detail : u"The checksum inventory is invalid: "_s + detail;
        EXPECT_EQ(failureOf(files), failure) << checksums.toStdString();
    }
}

TEST_F(VantleBundleIntegrityTest, EveryEvidenceFileNeedsItsRow) {
    using Status = AssetRecord::Status;
    BundleFiles files;
    for (const QString& name : {u"TASK.md"_s, u"assets/ax/1"_s, u"assets/clipboard/é"_s}) files[name] = "1";
    const VantleArchiveIO archive(folder.write("a.zip", packed(files)));
    const AssetRecord first = asset(u"1"_s, u"assets/ax/1"_s);
    const AssetRecord second = asset(u"2"_s, u"assets/clipboard/e\u0301"_s);

    AssetRecord negative = second;
    negative.byteSize = -1;
    AssetRecord withoutDigest = second;
    withoutDigest.sha256.back() = u'g';
    const QString badNumbers = u"Invalid work bundle: Present asset 2 has invalid byte-size or SHA-256 metadata."_s;
    struct Case {
        std::vector<AssetRecord> assets;
        QString failure;
    };
    std::vector<Case> cases{
        {{first, second, asset(u"3"_s, u"assets/audio/a"_s, Status::missing)}, {}},
        {{first, asset(u"1"_s, u"/"_s)}, u"The asset inventory contains a duplicate id: 1"_s},
        {{asset({}, u"assets/ax/1"_s)}, u"The asset inventory contains a duplicate id: "_s},
        {{second, asset(u"3"_s, u"assets/clipboard/é"_s)},
         u"The asset inventory contains a duplicate relative path: assets/clipboard/é"_s},
        {{asset(u"1"_s, u"assets/ax/1"_s, Status::representedByAlias)},
         u"The asset inventory status represented-by-alias is inconsistent with ZIP entry assets/ax/1."_s},
        {{asset(u"1"_s, u"assets/ax/2"_s)},
         u"The asset inventory status present is inconsistent with ZIP entry assets/ax/2."_s},
        {{first, negative}, badNumbers},
        {{first, withoutDigest}, badNumbers},
        {{},
         u"Invalid work bundle: Asset entry inventory mismatch; "
         "undeclared=[\"assets/ax/1\", \"assets/clipboard/é\"], missing=[]"_s},
    };
    for (const QString& path : {u"assets\\ax\\1"_s, u"/assets/ax/1"_s, u"assets/ax/../1"_s, u"assets/ax//1"_s,
                                u"assets/audio/"_s, u"assets/other/1"_s, u"assets/ax/a\tb"_s, u""_s}) {
        cases.push_back({{asset(u"1"_s, path)}, u"The asset inventory contains an unsafe relative path: "_s + path});
    }
    for (const auto& [assets, failure] : cases) {
        EXPECT_EQ(failureTextOf([&] { VantleBundleIntegrity::validateAssetInventory(assets, archive); }), failure);
    }
}
