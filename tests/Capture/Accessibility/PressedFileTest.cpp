#include "Capture/Accessibility/PressedFile.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(PressedFile, IsFoundInTheFolderThatItWasDraggedInto) {
    const TemporaryFolder letters;
    const auto pressed = [&] {
        const QString path = letters.write(u"Letter.pdf", "for Anna");
        return PressedFile{path, Files::identity(path)};
    };
    letters.write(u"Archive/Letter.pdf", "for Anna");
    letters.makeFolder(u"Done");

    const PressedFile moved = pressed();
    EXPECT_EQ(moved.newFolder(), std::nullopt) << "it was dropped where it lay";
    QFile::rename(moved.path, letters.path(u"Done/Letter.pdf"));
    EXPECT_EQ(moved.newFolder(), letters.path(u"Done"));

    const PressedFile deleted = pressed();
    QFile::remove(deleted.path);
    EXPECT_EQ(deleted.newFolder(), std::nullopt) << "others of the same name lie beside it";
}
