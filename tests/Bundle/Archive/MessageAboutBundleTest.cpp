#include "Bundle/Archive/MessageAboutBundle.h"
#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Core/Files/InputFile.h"
#include "Support/Demonstration.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <random>

using namespace Qt::StringLiterals;

TEST(MessageAboutBundle, IsTheSamePlainSentenceWhereverTheFileIsDamaged) {
    const SystemClock clock;
    const TemporaryFolder folder;
    Demonstration recording(folder, u"Log in"_s, u"en_GB"_s);
    recording.lookAt({.application = u"Firefox"_s, .bundleIdentifier = u"firefox-esr"_s, .title = u"Log in"_s});
    const VantleBundleResult built = VantleBundleBuilder(clock, folder.path()).build(recording.finish());
    const QByteArray whole = InputFile(built.zipPath).readAll(1'000'000);
    const qsizetype directory = whole.indexOf("PK\x01\x02");
    ASSERT_GT(directory, 0);

    std::mt19937 random(1);  // NOLINT(cert-msc32-c,cert-msc51-cpp): the same damages each time
    int damages = 0;
    for (int time = 0; time < 300; ++time) {
        QByteArray damaged = whole;
        const qsizetype start = time % 2 == 0 ? 0 : directory;
        const auto place = start + static_cast<qsizetype>(random() % static_cast<quint64>(whole.size() - start));
        damaged[place] = static_cast<char>(random());
        try {
            VantleBundleInspector(folder.path()).inspect(folder.write("damaged.zip", damaged));
        } catch (const std::exception&) {
            ++damages;
            EXPECT_EQ(messageAboutBundle(u"Log in"_s, std::current_exception()),
                      u"Its file is damaged. Put an undamaged copy in its place, or record the task again.")
                << "byte " << place;
        }
    }
    EXPECT_GT(damages, 200);
}

TEST(MessageAboutBundle, TellsNothingOfTheInsidesOfAStrangeBundle) {
    using Failure = VantleBundleInspectionError;
    for (const Failure& failure :
         {Failure::invalidBundle(u"undeclared=[\"assets/notes.md\"], missing=[]"_s),
          Failure::duplicateAssetID(u"audio"_s), Failure::invalidAssetRelativePath(u"assets/../notes.md"_s)}) {
        EXPECT_EQ(messageAboutBundle(u"Log in"_s, std::make_exception_ptr(failure)),
                  u"It was not made by this app, or has been changed since. Ask whoever gave it to you for another "
                  "copy, or record the task again.");
    }
}
