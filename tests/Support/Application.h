#pragma once

#include <QProcess>

/// The application as a person starts it. For tests/Programs.
class Application final : public QProcess {
  public:
    explicit Application(const QString& language) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QStringLiteral("LANGUAGE"), language);
        setProcessEnvironment(environment);
        setProcessChannelMode(ForwardedChannels);
        start(QStringLiteral(PROGRAM), {});
    }
    ~Application() override { kill(), waitForFinished(); }
};
