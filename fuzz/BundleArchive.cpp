#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Core/Files/Folders.h"
#include "Support/GoodArchives.h"
#include "Support/TemporaryFolder.h"

#include <fuzzer/FuzzedDataProvider.h>

namespace {

using Header = CraftedArchive::Header;

/// Made of pieces that lead out of a folder, are the same somewhere, or mean
/// something to a program.
QByteArray name(FuzzedDataProvider& input) {
    QByteArray name;
    do {
        name += input.PickValueInArray({"a", "A", "b", "\u00E9", "e\u0301", "\u00DF", "ss", "\u4EFB", "/", "/", ".",
                                        "..", "\\", ":", "-", "*", "\n", "\xFF"});
    } while (name.size() < 50 && input.ConsumeBool());
    return name;
}

CraftedArchive::Member member(FuzzedDataProvider& input) {
    const auto size = input.ConsumeIntegralInRange<qsizetype>(0, 1'000);
    CraftedArchive::Member member(name(input), QByteArray(size, input.ConsumeIntegral<char>()));
    if (size > 0 && input.ConsumeBool()) member.compress();

    const auto number = input.ConsumeIntegral<quint16>();
    switch (input.ConsumeIntegralInRange(0, 9)) {
        case 0:
            member.attributes = quint32{number} << 16;
            break;
        case 1:
            member.offsetChange = -qint64{number};
            break;
        case 2:
            member.changeHeaders([&](Header& header) { header.flags = number; });
            break;
        case 3:
            member.changeHeaders([&](Header& header) { header.method = number; });
            break;
        case 4:
            member.changeHeaders([&](Header& header) { header.compressedBytes = number; });
            break;
        case 5:
            member.changeHeaders([&](Header& header) { header.uncompressedBytes = number; });
            break;
        case 6:
            if (!member.data.isEmpty()) member.data[number % member.data.size()] = '!';
            break;
        default:
            break;
    }
    return member;
}

}  // namespace

/// Makes an archive whose members are odd, hostile or damaged. It is refused,
/// or unpacks into its folder whole.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    static const TemporaryFolder folder;
    FuzzedDataProvider input(bytes, size);
    CraftedArchive crafted{.members = {}};
    while (input.remaining_bytes() > 0 && crafted.members.size() < 5) crafted.members.push_back(member(input));
    folder.write("archive", crafted.bytes());

    const QString unpacked = folder.path("unpacked");
    try {
        const VantleArchiveIO archive(folder.path("archive"));
        archive.extractArchive(archive.entryNames(), unpacked);
        std::size_t files = 0;
        for (const FolderEntry& entry : Files::contents(unpacked)) files += entry.kind == FileKind::file ? 1 : 0;
        if (files != crafted.members.size()) std::abort();
        Files::removeFolder(unpacked, folder.path());
    } catch (const BundleArchivePreflightError&) {  // NOLINT(bugprone-empty-catch): it may refuse
    } catch (const VantleBundleInspectionError&) {  // NOLINT(bugprone-empty-catch)
    }
    if (Files::exists(unpacked)) std::abort();
    return 0;
}
