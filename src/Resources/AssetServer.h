#pragma once

#include <QString>

/// The host from which the parts of the application are downloaded: a setting of the build, ASSET_SERVER. Empty when
/// there is none; then nothing is ever downloaded.
QString assetServer();
