#include "AssetBundle.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Inspection/VantleBundleMaterializationSession.h"
#include "Core/Async/Background.h"

#include <cstdio>

/// Given a folder and files in it, opens each file as a work bundle, as the page does that shows it, and prints the
/// name of each file in it. Given only a folder, makes a bundle there.
int main(int count, char** arguments) {
    const QString folder = QString::fromLocal8Bit(arguments[1]);
    if (count == 2) std::puts(qPrintable(buildAssetBundle(folder)));
    for (int i = 2; i < count; ++i) {
        const QString path = folder + u'/' + QString::fromLocal8Bit(arguments[i]);
        const VantleBundleMaterializationSession bundle(VantleBundleInspector(folder).inspect(path));
        bundle.requireInspectedArchive();
        for (const QString& name : bundle.inspection().archiveEntries) std::puts(qPrintable(name));
    }
    return endBackgroundWork(0);
}
