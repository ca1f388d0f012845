#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Editing/VantleBundleRevisionWriter.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Library/TaskLibraryStore.h"
#include "Core/Files/Folders.h"
#include "Support/Interruption.h"
#include "Support/RunAsync.h"
#include "Support/WavFile.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// A library that a process has just opened, and its private folder for temporary files.
struct Library {
    explicit Library(const QString& folder)
        : store(clock, folder + u"/Task Library"_s), temporary(folder + u"/temporary"_s) {
        Files::ensureFolder(temporary);
    }

    VantleBundleInspection inspect(const VantleTaskRecord& task) const {
        return VantleBundleInspector(temporary).inspect(*store.zipPath(task.id));
    }

    SystemClock clock;
    TaskLibraryStore store;
    QString temporary;
};

void makeTask(const QString& folder) {
    Library library(folder);
    const QString sound = folder + u"/narration.wav"_s;
    Files::writeNew(sound, wavFile(100));
    const VantleBundleBuildRequest request{.title = u"Old"_s,
                                           .assets = {{.id = u"audio-original"_s,
                                                       .kind = u"audio.original"_s,
                                                       .sourcePath = sound,
                                                       .relativePath = u"assets/audio/original.wav"_s,
                                                       .mimeType = u"audio/wav"_s}}};
    const VantleBundleResult bundle = VantleBundleBuilder(library.clock, library.temporary).build(request);
    runAsync(library.store.saveBuiltBundle(bundle, u"Old"_s, VantleTaskTitleOrigin::userProvided, {}));
}

void revise(const QString& folder) {
    Library library(folder);
    const VantleTaskRecord task = library.store.records().at(0);
    VantleBundleDraft draft(std::make_shared<VantleBundleInspection>(library.inspect(task)));
    draft.setTitle(u"New"_s);
    draft.importSupplement(VantleBundleSupplementKind::audio, folder + u"/narration.wav"_s, library.clock.now());
    const VantleBundleRevisionResult revision =
        VantleBundleRevisionWriter(library.clock, library.temporary).write(draft, library.temporary + u"/staging"_s);
    runAsync(library.store.saveDerivedBundle(revision, task.id, {}));
}

/// Every task can be read, whatever happened.
QString tasksIn(const QString& folder) {
    const Library library(folder);
    QString state;
    for (const VantleTaskRecord& task : library.store.records()) {
        const VantleBundleInspection bundle = library.inspect(task);
        state += u"%1: %2 with %3\n"_s.arg(task.title, bundle.manifest.title).arg(bundle.presentAudioCount());
    }
    return state;
}

}  // namespace

TEST(RevisionInterruption, TheOldTaskStaysAndTheNewOneIsWhole) {
    expectWholeOrNothing({.prepare = makeTask, .run = revise, .state = tasksIn, .temporary = u"/temporary/"_s});
}
