#include "Core/Files/Sha256.h"

#include <new>
#include <openssl/evp.h>

Sha256::Sha256() : context_(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
    if (!context_ || !EVP_DigestInit_ex(context_.get(), EVP_sha256(), nullptr)) throw std::bad_alloc();
}

void Sha256::add(QByteArrayView bytes) {
    EVP_DigestUpdate(context_.get(), bytes.data(), static_cast<std::size_t>(bytes.size()));
}

QByteArray Sha256::digest() {
    QByteArray bytes(32, Qt::Uninitialized);
    EVP_DigestFinal_ex(context_.get(), reinterpret_cast<unsigned char*>(bytes.data()), nullptr);
    return bytes;
}

QString Sha256::hexDigest() { return QString::fromLatin1(digest().toHex()); }
