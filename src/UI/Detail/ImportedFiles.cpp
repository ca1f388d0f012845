#include "UI/Detail/ImportedFiles.h"

#include "Bundle/Editing/HeicPhoto.h"
#include "Bundle/Editing/SupplementStaging.h"
#include "Bundle/Editing/VantleBundleRevisionError.h"
#include "Core/Files/Copy.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Text/AppText.h"
#include "Core/Uuid.h"
#include "Platform/Media/SealAudioFile.h"

#include <QFileInfo>
#include <QImageReader>

namespace {

/// More than anybody could look at: such a picture is refused before it is decoded.
bool isHugePicture(const QString& path) {
    const QSize size = HeicPhoto::isIn(path) ? HeicPhoto(path).size() : QImageReader(path).size();
    return qint64(size.width()) * size.height() * 4 >= qint64(QImageReader::allocationLimit()) * 1024 * 1024;
}

/// It is there, but can't be read now.
bool isWithheld(const QString& path) {
    try {
        InputFile file(path);
        return false;
    } catch (const FileError& error) {
        return error.kind() == FileError::Kind::system;
    }
}

}  // namespace

ImportedFiles ImportedFiles::copied(const QStringList& paths, VantleBundleSupplementKind kind, const QString& folder,
                                    Date now, const StopCheck& check) {
    ImportedFiles files;
    for (const QString& path : paths) {
        check();
        UnsavedFile file{.kind = kind, .addedAt = now};
        const bool isPhoto = kind == VantleBundleSupplementKind::screenshot && HeicPhoto::isIn(path);
        const QByteArray jpeg = isPhoto ? HeicPhoto(path).jpeg() : QByteArray();
        if (jpeg.isEmpty() && !files.isUsable(file, path)) continue;
        const QString place = uuidText(QUuid::createUuid());
        const QString fileName =
            jpeg.isEmpty() ? Paths::fileName(path) : QFileInfo(path).completeBaseName() + QStringLiteral(".jpg");
        const QString name = Paths::shortenedFileName(Paths::safeFileName(fileName));
        const QString copy = folder + u'/' + place + u'/' + name;
        try {
            Files::ensureFolder(folder + u'/' + place);
            if (jpeg.isEmpty()) {
                Files::copy(path, copy, check);
            } else {
                Files::writeNew(copy, jpeg);
            }
            file.path = place + u'/' + name;
            files.usable.push_back(file);
        } catch (const CancelledError&) {
            throw;
        } catch (const Error&) {
            files.unkept.push_back(messageAbout(Paths::fileName(path), std::current_exception()));
        }
    }
    return files;
}

ImportedFiles ImportedFiles::found(const std::vector<UnsavedFile>& all, const QString& folder, const StopCheck& check) {
    ImportedFiles files;
    for (UnsavedFile file : all) {
        check();
        const QString path = folder + u'/' + file.path;
        const bool isUnfinished = std::exchange(file.isUnfinished, false);
        if (isUnfinished) ignoringErrors([&] { file.isUnfinished = !sealAudioFileIfPossible(path, check); });
        if (file.isUnfinished) ignoringErrors([&] { file.durationMs = checkSupplement(file.kind, path); });
        // What is left out here is removed: that is not for a file which the disk only withholds.
        if (file.isUnfinished || isWithheld(path) || files.isUsable(file, path)) {
            files.usable.push_back(file);
        } else if (isUnfinished) {
            files.damaged.removeOne(Paths::fileName(path));
            files.unkept.push_back(AppText::bilingual(u"中断的加录无法恢复。",
                                                      u"The note that was being recorded could not be recovered."));
        }
    }
    return files;
}

bool ImportedFiles::isUsable(UnsavedFile& file, const QString& path) {
    const QString name = Paths::fileName(path);
    try {
        file.durationMs = checkSupplement(file.kind, path);
        return true;
    } catch (const VantleBundleRevisionError& error) {
        if (!Files::isFile(path)) {
            missing++;
        } else if (error.kind() == VantleBundleRevisionError::Kind::supplementTooLarge || isHugePicture(path)) {
            tooLarge.push_back(name);
        } else {
            damaged.push_back(name);
        }
    } catch (const Error&) {
        missing++;
    }
    return false;
}

QString ImportedFiles::complaint() const {
    QStringList sentences = unkept;
    if (missing > 0) {
        sentences.push_back(AppText::bilingual(
            u"%1 个文件无法加入草稿，请确认文件仍在本机且可读。",
            missing == 1 ? u"%1 file could not be added. Confirm it is still on this Mac and readable."
                         : u"%1 files could not be added. Confirm they are still on this Mac and readable.",
            {missing}));
    }
    if (!damaged.isEmpty()) {
        sentences.push_back(AppText::bilingual(u"没有加入，因为文件已损坏或格式不受支持：%1",
                                               u"Not added, because damaged or of a kind that is not supported: %1",
                                               {damaged.join(AppText::bilingual(u"、", u", "))}));
    }
    if (!tooLarge.isEmpty()) {
        sentences.push_back(AppText::bilingual(u"没有加入，因为文件太大：%1", u"Not added, because too large: %1",
                                               {tooLarge.join(AppText::bilingual(u"、", u", "))}));
    }
    return sentences.join(u'\n');
}
