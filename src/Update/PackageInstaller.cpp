#include "Update/PackageInstaller.h"

#include "Core/Async/Promise.h"
#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Update/SignedPackage.h"

#include <QFileInfo>
#include <QProcess>

namespace {

/// What pkexec answers when the user has cancelled its question, or may not do this.
constexpr int dismissed = 126;
constexpr int notAuthorised = 127;
constexpr int didNotStart = -1;

Async<int> run(QString program, QStringList arguments, QString input) {
    // Never ended from here: half an installation is worse than one that nobody waits for.
    auto* const process = new QProcess;
    QObject::connect(process, &QProcess::finished, process, &QObject::deleteLater);
    process->setStandardInputFile(input);
    process->setStandardOutputFile(QProcess::nullDevice());
    process->setStandardErrorFile(QProcess::nullDevice());

    const Promise<int> status;
    QObject::connect(process, &QProcess::finished, process, [status](int code, QProcess::ExitStatus end) {
        status.resolve(end == QProcess::NormalExit ? code : static_cast<int>(PackageInstallation::failed));
    });
    QObject::connect(process, &QProcess::errorOccurred, process, [status, process](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart) return;
        process->deleteLater();
        status.resolve(didNotStart);
    });
    process->start(program, arguments);
    return status.future();
}

}  // namespace

Async<> installPackage(QString path, QByteArray signature) {
    // By its full path, where only root can change it.
    const QString helper = QStringLiteral(UPDATE_HELPER);
    if (!QFileInfo::exists(helper)) {
        throw Error(AppText::bilingual(u"这份程序不是由系统软件包安装的，请通过安装来源获取新版本。",
                                       u"This copy was not installed as a system package. The new version comes from "
                                       u"where you got this one."));
    }
    switch (co_await run(QStringLiteral("pkexec"), {helper, QString::fromLatin1(signature.toBase64())}, path)) {
        case static_cast<int>(PackageInstallation::installed):
            co_return;
        case static_cast<int>(PackageInstallation::notSigned):
            throw Error(AppText::bilingual(u"下载的更新在安装前被改动，没有安装。",
                                           u"The downloaded update was changed before it could be installed. You keep "
                                           u"the present version."));
        case dismissed:
        case notAuthorised:
            throw Error(AppText::bilingual(u"没有获得安装许可，当前版本保持不变。",
                                           u"The installation was not allowed. You keep the present version."));
        case didNotStart:
            throw Error(AppText::bilingual(u"系统没有可用的安装程序（pkexec）。",
                                           u"The system has no way to install it: pkexec is missing."));
        default:
            throw Error(
                AppText::bilingual(u"系统未能安装更新，当前版本保持不变。如有其他软件正在安装，请等它完成后重试。",
                                   u"The system could not install the update. You keep the present version. If "
                                   u"other software is being installed, try again when that is done."));
    }
}
