#include "UI/Detail/ImportedFiles.h"

#include "Bundle/Editing/SupplementStaging.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"
#include "Core/Text/AppText.h"

ImportedFiles::ImportedFiles(const QStringList& paths, VantleBundleSupplementKind kind) {
    for (const QString& path : paths) {
        try {
            checkSupplement(kind, path);
            usable.push_back(path);
        } catch (const Error&) {
            if (Files::isFile(path)) {
                damaged.push_back(Paths::fileName(path));
            } else {
                missing++;
            }
        }
    }
}

QString ImportedFiles::complaint() const {
    QStringList sentences;
    if (missing > 0) {
        sentences.push_back(AppText::bilingual(
            u"%1 个文件无法加入草稿，请确认文件仍在本机且可读。",
            missing == 1 ? u"1 file could not be added. Confirm it is still on this Mac and readable."
                         : u"%1 files could not be added. Confirm they are still on this Mac and readable.",
            {missing}));
    }
    if (!damaged.isEmpty()) {
        sentences.push_back(AppText::bilingual(u"没有加入，因为文件已损坏或格式不受支持：%1",
                                               u"Not added, because damaged or of a kind that is not supported: %1",
                                               {damaged.join(u", ")}));
    }
    return sentences.join(u'\n');
}
