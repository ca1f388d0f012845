#pragma once

#include "Support/TemporaryFolder.h"

#include <QProcess>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslServer>
#include <QSslSocket>

#include <deque>
#include <gtest/gtest.h>

/// A web server on this computer that answers each request with the next prepared bytes and then ends the connection,
/// finished or not. This process and those that it starts trust its certificate, which is good for "localhost" alone.
class SecureServer {
  public:
    SecureServer() {
        const QString key = folder_.path("key.pem");
        const QString certificate = folder_.path("certificate.pem");
        const QString command = QStringLiteral(
            "req -x509 -newkey rsa:2048 -nodes -subj /CN=localhost -addext subjectAltName=DNS:localhost -keyout");
        const QStringList arguments = command.split(u' ') + QStringList{key, QStringLiteral("-out"), certificate};
        QProcess openssl;
        openssl.start(QStringLiteral("openssl"), arguments);
        EXPECT_TRUE(openssl.waitForFinished() && openssl.exitCode() == 0)
            << openssl.readAllStandardError().toStdString();

        qputenv("SSL_CERT_FILE", certificate.toUtf8());
        QSslConfiguration configuration;
        configuration.setLocalCertificateChain(QSslCertificate::fromPath(certificate));
        configuration.setPrivateKey(QSslKey(folder_.read("key.pem"), QSsl::Rsa));
        server_.setSslConfiguration(configuration);
        EXPECT_TRUE(server_.listen(QHostAddress::LocalHost));
        QObject::connect(&server_, &QSslServer::pendingConnectionAvailable, [this] {
            while (QTcpSocket* const client = server_.nextPendingConnection()) serve(*client);
        });
    }

    /// For a copy of the process that made it: its requests come to no other copy.
    void moveToThisProcess() {
        server_.close();
        EXPECT_TRUE(server_.listen(QHostAddress::LocalHost));
    }

    QString address(const QString& path) const {
        return QStringLiteral("https://localhost:%1%2").arg(server_.serverPort()).arg(path);
    }

    /// Status line, headers and content. An empty answer lets the client wait for ever.
    void answer(const QByteArray& bytes) { answers_.push_back(bytes); }
    std::size_t unusedAnswers() const { return answers_.size(); }

    const std::vector<QByteArray>& requests() const { return requests_; }

  private:
    static bool isWhole(const QByteArray& request) {
        const qsizetype headers = request.indexOf("\r\n\r\n");
        const QByteArray lengthKey = "\r\nContent-Length: ";
        const qsizetype length = request.indexOf(lengthKey);
        if (headers < 0 || length < 0) return headers >= 0;
        const qsizetype begin = length + lengthKey.size();
        const qint64 bytes = request.sliced(begin, request.indexOf('\r', begin) - begin).toLongLong();
        return request.size() == headers + 4 + bytes;
    }

    void serve(QTcpSocket& client) {
        QObject::connect(&client, &QTcpSocket::readyRead, &client, [this, &client, request = QByteArray()]() mutable {
            request += client.readAll();
            if (!isWhole(request)) return;
            requests_.push_back(std::exchange(request, {}));
            if (answers_.empty()) return client.abort();
            const QByteArray answer = answers_.front();
            answers_.pop_front();
            if (answer.isEmpty()) return;
            client.write(answer);
            client.disconnectFromHost();
        });
        QObject::connect(&client, &QTcpSocket::disconnected, &client, &QObject::deleteLater);
    }

    const TemporaryFolder folder_;
    std::deque<QByteArray> answers_;
    std::vector<QByteArray> requests_;
    QSslServer server_;
};
