#include "Support/GoodArchives.h"
#include "Support/HeicFile.h"

#include <QFile>

#include <cstdio>
#include <map>

namespace {

/// A clip of a character with one picture, and a still picture.
const std::map<const char*, QByteArray> characterDocuments{
    {"sequence.json", R"({"schemaVersion":1,"id":"orvel-yawn","persona":"orvel","scene":"","trigger":"","sourceFPS":12,
"resources":{"a":{"path":"a/b.webp","sha256":"0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef",
"width":336,"height":504}},
"frames":[{"resource":"a","duration":0.5,"segment":"all","geometry":{"reviewed":true,"notebook":[{"x":0,"y":0},
{"x":1,"y":0.5},{"x":0.25,"y":1}],"badge":[],"badgeGlow":[[{"x":0,"y":0},{"x":1,"y":1}]]}}],
"terminal":{"resource":"a","duration":1,"segment":"end","geometry":{"reviewed":true,"notebook":[],"badge":[]}},
"fallback":{"resource":"a","duration":1,"segment":"end","geometry":{"reviewed":true,"notebook":[],"badge":[]}}})"},
    {"picture.json", R"({"path":"a.webp","sha256":"0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef",
"width":1024,"height":1536,"geometry":{"reviewed":true,"notebook":[{"x":0,"y":0},{"x":1,"y":0.5},{"x":0.25,"y":1}],
"badge":[]}})"},
};

bool write(const QString& folder, const char* name, const QByteArray& content) {
    QFile file(folder + u'/' + QString::fromLatin1(name));
    if (file.open(QIODevice::WriteOnly) && file.write(content) >= 0 && file.flush()) return true;
    std::fprintf(stderr, "%s: %s\n", name, qPrintable(file.errorString()));
    return false;
}

}  // namespace

/// Writes the files from which fuzzing starts into a folder.
int main(int, char** arguments) {
    const QString folder = QString::fromLocal8Bit(arguments[1]);
    for (const auto& [name, archive] : goodArchives()) {
        if (!write(folder, name, archive.bytes())) return 1;
    }
    for (const auto& [name, text] : characterDocuments) {
        if (!write(folder, name, text)) return 1;
    }
    QImage photo(64, 64, QImage::Format_RGB32);
    photo.fill(Qt::red);
    writeHeic(folder + QStringLiteral("/photo.heic"), photo, heif_orientation_rotate_90_cw);
}
