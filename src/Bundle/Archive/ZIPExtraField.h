#pragma once

#include <QByteArrayView>

#include <optional>

/// The extra field of a ZIP header: blocks with what has no room in the fields before it.
///
/// It keeps a view of the bytes. Every function throws BundleArchivePreflightError where they are malformed.
class ZIPExtraField {
  public:
    explicit ZIPExtraField(QByteArrayView bytes) : bytes_(bytes) {}

    /// A second name may stand here, in place of the header's. Programs that honour it must not see another name than
    /// those that don't, so it has to repeat the first.
    void validateUnicodePath(QByteArrayView primaryName) const;

    /// The value behind a field of the header: the field itself, or the next number from here when all its bits are
    /// set. The numbers here have no names. Ask for them in their order: uncompressed size, compressed size, offset of
    /// the local header, disk.
    quint64 wideValue(quint32 field);
    quint32 wideValue(quint16 field);

  private:
    template <typename Number>
    Number nextZIP64Number();

    QByteArrayView bytes_;
    std::optional<QByteArrayView> zip64Rest_;
};
