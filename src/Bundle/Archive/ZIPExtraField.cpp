#include "Bundle/Archive/ZIPExtraField.h"

#include "Bundle/Archive/ZIPRecord.h"

#include <limits>

using namespace ZIPRecord;

namespace {

constexpr quint16 zip64Id = 0x0001;
constexpr quint16 unicodePathId = 0x7075;

struct Block {
    quint16 id;
    QByteArrayView data;
};

std::optional<Block> takeBlock(QByteArrayView& rest) {
    constexpr qsizetype headerSize = 4;
    if (rest.isEmpty()) return std::nullopt;
    if (rest.size() < headerSize) throw malformed("invalid ZIP extra field");
    const auto size = number<quint16>(rest, 2);
    if (rest.size() - headerSize < size) throw malformed("ZIP extra field extends past its entry");
    const Block block{.id = number<quint16>(rest, 0), .data = rest.sliced(headerSize, size)};
    rest = rest.sliced(headerSize + size);
    return block;
}

QByteArrayView zip64Data(QByteArrayView rest) {
    while (const auto block = takeBlock(rest)) {
        if (block->id == zip64Id) return block->data;
    }
    throw malformed("required ZIP64 extra field is missing");
}

}  // namespace

void ZIPExtraField::validateUnicodePath(QByteArrayView primaryName) const {
    constexpr qsizetype nameOffset = 5;
    bool isFound = false;
    QByteArrayView rest = bytes_;
    while (const auto block = takeBlock(rest)) {
        if (block->id != unicodePathId) continue;
        if (isFound || block->data.size() < nameOffset || block->data.front() != 1) {
            throw malformed("ambiguous or unsupported Unicode path extra field");
        }
        if (number<quint32>(block->data, 1) != checksum(primaryName)) {
            throw malformed("Unicode path extra checksum differs from the primary name");
        }
        if (block->data.sliced(nameOffset) != primaryName) {
            throw malformed("Unicode path extra differs from the primary name");
        }
        isFound = true;
    }
}

quint64 ZIPExtraField::wideValue(quint32 field) {
    return field == std::numeric_limits<quint32>::max() ? nextZIP64Number<quint64>() : field;
}

quint32 ZIPExtraField::wideValue(quint16 field) {
    return field == std::numeric_limits<quint16>::max() ? nextZIP64Number<quint32>() : field;
}

template <typename Number>
Number ZIPExtraField::nextZIP64Number() {
    constexpr qsizetype width = sizeof(Number);
    if (!zip64Rest_) zip64Rest_ = zip64Data(bytes_);
    if (zip64Rest_->size() < width) throw malformed("ZIP64 extra field is truncated");
    const auto value = number<Number>(*zip64Rest_, 0);
    zip64Rest_ = zip64Rest_->sliced(width);
    return value;
}
