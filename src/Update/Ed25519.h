#pragma once

#include <QByteArrayView>

/// Whether the owner of the public key has signed exactly these bytes.
bool isSignedWithEd25519(QByteArrayView bytes, QByteArrayView signature, QByteArrayView publicKey);
