#include "Core/Files/VantleFileHash.h"

#include "Core/Files/Sha256.h"

QString VantleFileHash::hexDigest(const InputFile& file, const StopCheck& check) {
    Sha256 hash;
    file.readPieces([&](QByteArrayView piece) { hash.add(piece); }, check);
    return hash.hexDigest();
}

QString VantleFileHash::hexDigest(QByteArrayView bytes) {
    Sha256 hash;
    hash.add(bytes);
    return hash.hexDigest();
}
