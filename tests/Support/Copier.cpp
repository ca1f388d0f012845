#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QMimeData>

#include <csignal>

namespace {

class HangingContent final : public QMimeData {
    QVariant retrieveData(const QString& type, QMetaType preferredType) const override {
        std::raise(SIGSTOP);
        return QMimeData::retrieveData(type, preferredType);
    }
};

}  // namespace

/// A program that copies something and keeps it for others to paste: Copier [--hang] [--twice] TYPE CONTENT [TYPE
/// CONTENT]…
/// With "--twice" it takes the clipboard twice for one copy, as office programs do.
/// A content that begins with "@" is that of a file.
int main(int argc, char** argv) {
    const QGuiApplication application(argc, argv);
    QStringList arguments = QGuiApplication::arguments().sliced(1);
    const bool hangs = arguments.removeOne(QStringLiteral("--hang"));
    if (arguments.removeOne(QStringLiteral("--twice"))) QGuiApplication::clipboard()->setMimeData(new QMimeData);
    auto* const content = hangs ? new HangingContent : new QMimeData;
    for (int i = 0; i + 1 < arguments.size(); i += 2) {
        QByteArray bytes = arguments[i + 1].toUtf8();
        if (bytes.startsWith('@')) {
            QFile file(arguments[i + 1].sliced(1));
            if (!file.open(QIODevice::ReadOnly)) return 1;
            bytes = file.readAll();
        }
        content->setData(arguments[i], bytes);
    }
    QGuiApplication::clipboard()->setMimeData(content);
    return QGuiApplication::exec();
}
