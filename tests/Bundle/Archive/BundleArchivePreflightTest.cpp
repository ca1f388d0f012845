#include "Bundle/Archive/BundleArchivePreflight.h"
#include "Support/CraftedArchive.h"
#include "Support/FailureText.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

using namespace Qt::StringLiterals;
using Member = CraftedArchive::Member;
using Producer = BundleArchivePreflight::ProducerEntry;

Member declaring(const QByteArray& name, quint32 bytes) {
    Member member(name, "x");
    member.local.uncompressedBytes = member.central.uncompressedBytes = bytes;
    return member;
}

Member linkTo(const QByteArray& name, const QByteArray& target) {
    Member member(name, target);
    member.attributes = 0120777U << 16;
    return member;
}

}  // namespace

TEST(BundleArchivePreflight, RefusesNamesThatLeaveTheFolderOrMeetInIt) {
    const auto refusal = [](const std::vector<QString>& paths) {
        std::vector<Producer> entries(paths.size());
        std::ranges::transform(paths, entries.begin(), [](const QString& path) { return Producer{path, 1}; });
        return failureTextOf([&] { BundleArchivePreflight().validateProducerEntries(entries, 0); });
    };
    for (const QString& path : {u""_s, u"C:/x"_s, u"c:x"_s, u"/tmp/x"_s, u"a\\b"_s, u"a\tb"_s, u"a\x7F"_s, u"a//b"_s,
                                u"a/"_s, u"./a"_s, u"a/../b"_s, u".."_s, QStringLiteral("a") + QChar::Null}) {
        EXPECT_EQ(refusal({path}), u"Generated bundle archive contains an unsafe entry path: "_s + path);
    }
    EXPECT_EQ(refusal({u"1:x"_s, u"assets/截图 (1).png"_s, u"..."_s, u"a b/-c"_s, u"assets.txt"_s}), QString());

    const QString collision = u"Generated bundle archive contains conflicting extraction paths: "_s;
    EXPECT_EQ(refusal({u"Report.md"_s, u"report.md"_s}), collision + u"Report.md, report.md"_s);
    EXPECT_EQ(refusal({u"Straße"_s, u"STRASSE"_s}), collision + u"Straße, STRASSE"_s);
    EXPECT_EQ(refusal({u"Docs/a.txt"_s, u"docs.txt"_s, u"docs"_s}), collision + u"docs, Docs/a.txt"_s);
    // Composed and decomposed, it is the same name.
    EXPECT_EQ(refusal({u"é"_s, u"e\u0301"_s}), u"Bundle builder supplied a duplicate expected entry path: e\u0301"_s);
}

TEST(BundleArchivePreflight, CountsWhatIsToBeWritten) {
    const BundleArchivePreflight preflight;
    const auto refusal = [&](std::size_t count, quint64 bytes, quint64 additional) {
        std::vector<Producer> entries;
        while (entries.size() < count) entries.push_back({QString::number(entries.size()), bytes});
        return failureTextOf([&] { preflight.validateProducerEntries(entries, additional); });
    };
    EXPECT_EQ(refusal(9'987, 1, 13), QString());
    EXPECT_EQ(refusal(9'988, 1, 13), u"Generated bundle archive has too many entries: 10001 exceeds 10000"_s);
    EXPECT_EQ(refusal(2, 1, ~quint64{0}),
              u"Generated bundle archive has too many entries: 18446744073709551615 exceeds 10000"_s);
    EXPECT_EQ(refusal(4, 500'000'000, 0), QString());
    EXPECT_EQ(refusal(5, 500'000'000, 0),
              u"Generated bundle declares 2500000000 total uncompressed bytes, exceeding 2147483648"_s);
    EXPECT_EQ(refusal(1, 536'870'913, 0),
              u"Generated bundle entry 0 declares 536870913 uncompressed bytes, exceeding 536870912"_s);
}

TEST(BundleArchivePreflight, ComparesAnArchiveWithWhatWasToBeWritten) {
    const TemporaryFolder folder;
    const QString path = folder.write("a.zip", CraftedArchive().bytes());
    const auto refusal = [&](const std::vector<QString>& expected) {
        return failureTextOf([&] { BundleArchivePreflight().validate(path, expected); });
    };
    EXPECT_EQ(refusal({u"b.txt"_s, u"a.txt"_s}), QString());
    EXPECT_EQ(refusal({u"z'\""_s, u"b.txt"_s, u"c"_s}),
              u"Generated bundle entries do not match the staged inventory; missing=[\"c\", \"z\\'\\\"\"], "_s +
                  u"unexpected=[\"a.txt\"]"_s);
    EXPECT_EQ(refusal({u"assets/../x"_s}), u"Bundle builder supplied an invalid expected entry path: assets/../x"_s);
    EXPECT_EQ(refusal({u"a.txt"_s, u"a.txt"_s}), u"Bundle builder supplied a duplicate expected entry path: a.txt"_s);

    const QString link = folder.makeLink("link.zip", path);
    EXPECT_EQ(failureTextOf([&] { BundleArchivePreflight().validate(link, {}); }),
              u"Generated bundle archive is not a regular file: "_s + link);
    EXPECT_EQ(failureTextOf([&] { BundleArchivePreflight().validate(folder.path("missing"), {}); }),
              u"Unable to read generated bundle archive: "_s + folder.path("missing"));
    const quint64 size = CraftedArchive().bytes().size();
    EXPECT_EQ(failureTextOf([&] { BundleArchivePreflight({.maximumArchiveBytes = size - 1}).validate(path, {}); }),
              u"Generated bundle archive is too large: %1 bytes exceeds %2 bytes"_s.arg(size).arg(size - 1));
    EXPECT_NO_THROW(BundleArchivePreflight({.maximumArchiveBytes = size}).validate(path, {u"a.txt"_s, u"b.txt"_s}));
}

TEST(BundleArchivePreflight, RefusesMembersThatWouldDoHarm) {
    const auto refusal = [](const std::vector<Member>& members) {
        const TemporaryFolder folder;
        const InputFile archive = folder.write("a.zip", CraftedArchive{.members = members}.bytes());
        return failureTextOf([&] { BundleArchivePreflight().validatedEntries(archive); });
    };
    EXPECT_EQ(refusal({{"../a", ""}}), u"Bundle builder supplied an invalid expected entry path: ../a"_s);
    EXPECT_EQ(refusal({{"a", ""}, {"a", ""}}), u"Bundle builder supplied a duplicate expected entry path: a"_s);
    EXPECT_EQ(refusal({{"a", ""}, {"A/b", ""}}),
              u"Generated bundle archive contains conflicting extraction paths: a, A/b"_s);
    EXPECT_EQ(refusal({linkTo("a", "/etc/passwd")}), u"Generated bundle archive contains a symbolic link: a"_s);
    EXPECT_EQ(refusal({declaring("a", 536'870'913)}),
              u"Generated bundle entry a declares 536870913 uncompressed bytes, exceeding 536870912"_s);
    EXPECT_EQ(refusal({declaring("a", 1 << 29), declaring("b", 1 << 29), declaring("c", 1 << 29),
                       declaring("d", 1 << 29), declaring("e", 1)}),
              u"Generated bundle declares 2147483649 total uncompressed bytes, exceeding 2147483648"_s);
}

TEST(BundleArchivePreflight, EndsWhenTheCallerSaysSo) {
    struct Deadline {};
    const TemporaryFolder folder;
    const QString path = folder.write("a.zip", CraftedArchive().bytes());
    int asked = 0;
    const auto third = [&] {
        if (++asked == 3) throw Deadline();
    };
    EXPECT_THROW(BundleArchivePreflight().validate(path, {u"a.txt"_s, u"b.txt"_s}, third), Deadline);
}
