#include "AssetBundle.h"
#include "Bundle/Editing/VantleBundleRevisionWriter.h"
#include "Bundle/Inspection/VantleBundleInspector.h"

#include <cstdio>

/// Given a folder, makes a bundle there and prints its path. Given a bundle in it, too, renames that and prints how
/// many microseconds it took and where the revision lies.
int main(int count, char** arguments) {
    const QString folder = QString::fromLocal8Bit(arguments[1]);
    if (count == 2) {
        std::puts(qPrintable(buildAssetBundle(folder)));
        return 0;
    }
    const QString path = folder + u'/' + QString::fromLocal8Bit(arguments[2]);
    VantleBundleDraft draft(std::make_shared<VantleBundleInspection>(VantleBundleInspector(folder).inspect(path)));
    draft.setTitle(QStringLiteral("Other name"));
    const SystemClock clock;
    const auto start = clock.monotonic();
    const QString revision =
        VantleBundleRevisionWriter(clock, folder).write(draft, folder + QStringLiteral("/staging")).zipPath;
    const auto duration = std::chrono::duration_cast<std::chrono::microseconds>(clock.monotonic() - start);
    std::printf("%lld %s\n", static_cast<long long>(duration.count()), qPrintable(revision));
}
