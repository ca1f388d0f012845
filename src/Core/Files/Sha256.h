#pragma once

#include <QByteArray>
#include <QString>

#include <memory>

struct evp_md_ctx_st;

/// The SHA-256 digest of bytes that arrive in pieces.
class Sha256 {
  public:
    Sha256();

    void add(QByteArrayView bytes);

    /// The 32 bytes. Ends the computation: one call, and nothing may be added afterwards.
    QByteArray digest();
    /// The same as 64 lower-case hexadecimal digits.
    QString hexDigest();

  private:
    std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> context_;
};
