#pragma once

#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Time/Date.h"

#include <optional>

/// Writes a ZIP archive, one member after the other.
///
/// Texts are compressed. Everything else, such as pictures and sound, is stored: it would not get smaller. Names are
/// UTF-8 and times are UTC, whatever the locale and the time zone. Sizes and checksums stand before the data, so that
/// programs can read the archive as a stream, too. Memory does not grow with the files.
class ZIPWriter {
  public:
    /// Finishing the output file, after finish(), is left to its owner. Members get the date of their files if no other
    /// is given.
    explicit ZIPWriter(OutputFile& archive, std::optional<Date> date = {}) : archive_(archive), date_(date) {}

    /// Throws FileError and what `check` throws. The archive is of no use then.
    void add(const QString& name, const InputFile& file, const StopCheck& check = {});
    /// Call it once, after the last member.
    void finish();

  private:
    void write(QByteArrayView bytes);
    /// Refuses archives beyond 4 GiB or 65,534 members, for which the records have no room.
    template <typename Number>
    Number fitting(qint64 number) const;

    OutputFile& archive_;
    std::optional<Date> date_;
    qint64 size_ = 0;
    qint64 memberCount_ = 0;
    QByteArray directory_;  ///< follows the last member
};
