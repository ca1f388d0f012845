pragma Singleton

import QtQuick
import Brivanta.Style

/// The colours, type sizes and measures of the interface. They follow the desktop: light or dark, and the user's font.
QtObject {
    id: theme

    property bool dark: DesktopAppearance.colorScheme === DesktopAppearance.Dark
                        || DesktopAppearance.colorScheme === DesktopAppearance.Unknown
                        && desktopColors.window.hslLightness < 0.5

    /// Surfaces, from the back to the front
    readonly property color sidebar: dark ? "#26272c" : "#f3f4f7"
    readonly property color background: dark ? "#1b1c20" : "#ffffff"
    readonly property color control: dark ? "#34363e" : "#ffffff"

    /// What is written and drawn on them
    readonly property color text: dark ? "#eceef2" : "#1c1e24"
    readonly property color secondaryText: dark ? "#a9aeba" : "#5c6270"
    readonly property color decoration: dark ? "#6b7080" : "#a3a9b6"
    readonly property color separator: dark ? "#3a3c44" : "#dcdfe6"
    /// Lies over a surface: behind a small thing that stands out, or where the pointer is
    readonly property color fill: dark ? "#24ffffff" : "#1c000000"

    /// Colours that say something
    readonly property color accent: dark ? "#79a4fa" : "#2f62d4"
    readonly property color red: dark ? "#f58379" : "#c4302b"
    readonly property color orange: dark ? "#eda04a" : "#a85400"
    readonly property color green: dark ? "#5bbf7a" : "#1f7a3d"
    /// For texts and symbols on an area that is filled with one of them
    readonly property color textOnColor: dark ? "#111216" : "#ffffff"

    readonly property font largeTitle: scaled(1.85, Font.Bold)
    readonly property font title2: scaled(1.3, Font.Bold)
    readonly property font title3: scaled(1.15, Font.Normal)
    readonly property font headline: scaled(1, Font.DemiBold)
    readonly property font body: scaled(1, Font.Normal)
    readonly property font callout: scaled(0.93, Font.Normal)
    readonly property font caption: scaled(0.85, Font.Normal)
    readonly property font caption2: scaled(0.78, Font.Normal)

    readonly property int spacing: 8
    readonly property int radius: 8
    readonly property int focusRing: 2
    /// How long the pointer rests before a tooltip appears, in milliseconds
    readonly property int toolTipDelay: 500

    function scaled(factor: real, weight: int): font {
        return Qt.font({
            family: Qt.application.font.family,
            pointSize: Math.max(Qt.application.font.pointSize, 10.5) * factor,
            weight: weight
        })
    }

    readonly property SystemPalette desktopColors: SystemPalette {}
}

