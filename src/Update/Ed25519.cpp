#include "Update/Ed25519.h"

#include <memory>
#include <openssl/evp.h>

namespace {

const uchar* unsignedBytes(QByteArrayView bytes) { return reinterpret_cast<const uchar*>(bytes.data()); }

}  // namespace

bool isSignedWithEd25519(QByteArrayView bytes, QByteArrayView signature, QByteArrayView publicKey) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, unsignedBytes(publicKey),
                                    static_cast<std::size_t>(publicKey.size())),
        EVP_PKEY_free);
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    return key && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), unsignedBytes(signature), static_cast<std::size_t>(signature.size()),
                            unsignedBytes(bytes), static_cast<std::size_t>(bytes.size())) == 1;
}
