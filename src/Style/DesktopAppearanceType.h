#pragma once

#include "Platform/DesktopAppearance.h"

#include <QQmlEngine>

/// Makes DesktopAppearance known in QML.
struct DesktopAppearanceType {
    Q_GADGET
    QML_FOREIGN(DesktopAppearance)
    QML_NAMED_ELEMENT(DesktopAppearance)
    QML_SINGLETON
};
