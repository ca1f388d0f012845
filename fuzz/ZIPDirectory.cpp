#include "Bundle/Archive/BundleArchivePreflightError.h"
#include "Bundle/Archive/ZIPCentralDirectoryParser.h"
#include "Support/TemporaryFolder.h"

/// Reads the member list of any bytes. What is accepted lies inside the archive.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    static const TemporaryFolder folder;
    const InputFile archive = folder.write("archive", QByteArray::fromRawData(bytes, static_cast<qsizetype>(size)));
    try {
        for (const auto& entry : ZIPCentralDirectoryParser(archive).readDirectory(100)) {
            if (entry.dataOffset > size || entry.compressedBytes > size - entry.dataOffset) std::abort();
        }
    } catch (const BundleArchivePreflightError&) {  // NOLINT(bugprone-empty-catch): it may refuse
    }
    return 0;
}
