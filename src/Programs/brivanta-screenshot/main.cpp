#include "Capture/ManualScreenshot/ScreenshotCaptureProcess.h"
#include "Capture/ManualScreenshot/ScreenshotWindow.h"
#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Capture/Screen/Png.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/PreferredLanguages.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QTextStream>

using namespace ScreenshotCaptureProcess;

/// Lets the user take a picture of a window or an area: brivanta-screenshot -i -o -x -t png FILE
///
/// Prints the title of each window that is chosen by keyboard, for those who can't see it, and ends with an ExitCode.
int main(int argc, char** argv) {
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");  // the pixels of the desktop are what is chosen here
    const QGuiApplication application(argc, argv);
    AppText::readFrom({.preferredLanguages = preferredLanguages});

    QCommandLineParser arguments;
    arguments.addOptions({{QStringLiteral("i"), QStringLiteral("Let the user choose what to take.")},
                          {QStringLiteral("o"), QStringLiteral("Take windows without their shadow.")},
                          {QStringLiteral("x"), QStringLiteral("Make no sound.")},
                          {QStringLiteral("t"), QStringLiteral("The kind of file."), QStringLiteral("png")}});
    arguments.addPositionalArgument(QStringLiteral("file"), QStringLiteral("Where to write the picture."));
    if (!arguments.parse(application.arguments()) || arguments.positionalArguments().size() != 1 ||
        arguments.value(QStringLiteral("t")) != QStringLiteral("png")) {
        qCritical("%s", qPrintable(arguments.helpText()));
        return failed;
    }

    try {
        const DesktopSnapshot desktop(
            [](const RunningApplication& application) { return CapturePrivacyPolicy::isExcluded(application); });
        ScreenshotWindow window(desktop);
        QObject::connect(&window, &ScreenshotWindow::chosen, [] { QCoreApplication::exit(written); });
        QObject::connect(&window, &ScreenshotWindow::dismissed, [] { QCoreApplication::exit(dismissed); });
        QObject::connect(&window, &ScreenshotWindow::windowTaken, [](const QString& title) {
            QTextStream(stdout) << QString(title).replace(u'\n', u' ') << Qt::endl;
        });
        if (QGuiApplication::exec() == dismissed) return dismissed;
        Png::write(window.selection().picture(), arguments.positionalArguments().constFirst());
        return written;
    } catch (const Error& error) {
        qCritical("%s", error.what());
        return failed;
    }
}
