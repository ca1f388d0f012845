#include "Resources/AssetServer.h"

QString assetServer() { return QStringLiteral(ASSET_SERVER); }
