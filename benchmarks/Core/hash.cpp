#include "Core/Files/VantleFileHash.h"

#include <cstdio>

int main(int, char** arguments) {
    std::puts(qPrintable(VantleFileHash::hexDigest(QString::fromLocal8Bit(arguments[1]))));
}
