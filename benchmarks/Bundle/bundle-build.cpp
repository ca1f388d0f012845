#include "AssetBundle.h"

#include <cstdio>

int main(int, char** arguments) { std::puts(qPrintable(buildAssetBundle(QString::fromLocal8Bit(arguments[1])))); }
