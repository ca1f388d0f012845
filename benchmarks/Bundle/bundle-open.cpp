#include "AssetBundle.h"
#include "Bundle/Inspection/VantleBundleInspector.h"

#include <cstdio>

/// Given a folder and files in it, opens each file as a work bundle and prints its hash. Given only a folder, makes a
/// bundle there.
int main(int count, char** arguments) {
    const QString folder = QString::fromLocal8Bit(arguments[1]);
    if (count == 2) std::puts(qPrintable(buildAssetBundle(folder)));
    for (int i = 2; i < count; ++i) {
        const QString path = folder + u'/' + QString::fromLocal8Bit(arguments[i]);
        std::puts(qPrintable(VantleBundleInspector(folder).inspect(path).archiveSHA256));
    }
}
