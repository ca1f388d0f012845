#include "Support/GoodArchives.h"

#include <QFile>

#include <cstdio>

/// Writes the archives from which fuzzing starts into a folder.
int main(int, char** arguments) {
    for (const auto& [name, archive] : goodArchives()) {
        QFile file(QString::fromLocal8Bit(arguments[1]) + u'/' + QString::fromLatin1(name));
        if (!file.open(QIODevice::WriteOnly) || file.write(archive.bytes()) < 0 || !file.flush()) {
            std::fprintf(stderr, "%s: %s\n", name, qPrintable(file.errorString()));
            return 1;
        }
    }
}
