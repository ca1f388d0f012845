#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QMimeData>

/// A program that copies something and keeps it for others to paste: Copier TYPE CONTENT [TYPE CONTENT]…
/// A content that begins with "@" is that of a file.
int main(int argc, char** argv) {
    const QGuiApplication application(argc, argv);
    auto* const content = new QMimeData;
    for (int i = 1; i + 1 < argc; i += 2) {
        QByteArray bytes(argv[i + 1]);
        if (bytes.startsWith('@')) {
            QFile file(QString::fromLocal8Bit(bytes.sliced(1)));
            if (!file.open(QIODevice::ReadOnly)) return 1;
            bytes = file.readAll();
        }
        content->setData(QString::fromLocal8Bit(argv[i]), bytes);
    }
    QGuiApplication::clipboard()->setMimeData(content);
    return QGuiApplication::exec();
}
