#pragma once

#include "Resources/RuntimeResourceManager.h"

#include <QQmlEngine>

/// Makes that class known to QML, which its own folder does not use.
struct RuntimeResourceManagerType {
    Q_GADGET
    QML_FOREIGN(RuntimeResourceManager)
    QML_NAMED_ELEMENT(RuntimeResourceManager)
    QML_UNCREATABLE("AppModel has it.")
};
