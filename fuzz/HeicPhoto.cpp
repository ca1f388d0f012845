#include "Bundle/Editing/HeicPhoto.h"

#include "Support/TemporaryFolder.h"

/// Reads any bytes as the photo of an iPhone. What is accepted is as large as it said before.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    static const TemporaryFolder folder;
    const HeicPhoto photo(folder.write("photo", QByteArray::fromRawData(bytes, static_cast<qsizetype>(size))));
    const QImage picture = photo.read();
    if (!picture.isNull() && picture.size() != photo.size()) std::abort();
    return 0;
}
