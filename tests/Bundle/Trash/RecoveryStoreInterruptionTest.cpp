#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Files/Folders.h"
#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Uuid.h"
#include "Support/Interruption.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

const QUuid sessionID(u"9F0E1D2C-3B4A-4958-8776-655443322110"_s);

struct Folders {
    explicit Folders(const QString& folder)
        : captures(folder + u"/Captures"_s),
          session(captures + u'/' + uuidText(sessionID)),
          trash(folder + u"/Recovery Trash"_s, folder) {}

    void record() const {
        Files::ensureFolder(session + u"/screens"_s);
        Files::write(session + u"/a.m4a"_s, "sound");
        Files::write(session + u"/screens/1.png"_s, "picture");
    }
    void discard() {
        CaptureSessionResult capture{.descriptor = {.id = sessionID}, .workingDirectory = session};
        capture.audioPath = session + u"/a.m4a"_s;
        capture.assets = {{.id = u"a"_s, .sourcePath = *capture.audioPath, .relativePath = u"a.m4a"_s}};
        trash.archiveCapture(capture, {}, false, captures, u"Orders"_s, now());
    }
    static Date now() { return std::chrono::system_clock::now(); }

    QString captures;
    QString session;
    RecoveryStore trash;
};

/// The recordings among the captures and in the trash, with their files.
QString stateOf(const QString& folder) {
    Folders folders(folder);
    folders.trash.finishArchiving(folders.captures);
    QString state;
    for (const auto& [name, kind] : Files::entries(folders.captures)) {
        if (!isCanonicalUuidText(name)) continue;
        state += u"\nrecorded:"_s;
        for (const auto& [path, kind] : Files::contents(folders.captures + u'/' + name)) state += u' ' + path;
    }
    for (const RecoveryEntrySummary& entry : folders.trash.entries(Folders::now())) {
        state += u"\nin the trash:"_s;
        const auto preview = folders.trash.materializePreview(entry.id, Folders::now());
        for (const RecoveryPreviewItem& item : preview->items()) {
            state += u' ' + item.id + u'=' + QString::fromUtf8(InputFile(item.path).readAll(100));
        }
    }
    return state;
}

}  // namespace

TEST(RecoveryStoreInterruption, DiscardingARecording) {
    expectWholeOrNothing({
        .prepare = [](const QString& folder) { Folders(folder).record(); },
        .run = [](const QString& folder) { Folders(folder).discard(); },
        .state = stateOf,
    });
}

TEST(RecoveryStoreInterruption, RestoringARecording) {
    expectWholeOrNothing({
        .prepare =
            [](const QString& folder) {
                Folders folders(folder);
                folders.record();
                folders.discard();
            },
        .run =
            [](const QString& folder) {
                Folders folders(folder);
                const QUuid entry = folders.trash.entries(Folders::now()).at(0).id;
                folders.trash.restoreCapture(entry, folders.captures, Folders::now());
            },
        .state = stateOf,
    });
}
