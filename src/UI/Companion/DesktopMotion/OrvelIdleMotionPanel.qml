import QtQuick
import Brivanta.UI

/// The window of the idle character. It shows either the character or its badge.
Panel {
    id: panel

    property alias canvas: canvas
    property alias badge: badge

    CharacterCanvas {
        id: canvas

        blends: panel.blends
        Accessible.name: AppText.bilingual("岚序桌面待命", "Pemble on the Desktop")
        Accessible.description: AppText.bilingual("点按工牌或文件夹；拖到屏幕左右边缘收纳。",
                                                  "Click the badge or the folder; drag to the left or right edge to dock.")
    }
    OrvelIdleBadgeView {
        id: badge

        blends: panel.blends
        Accessible.role: Accessible.Button
        Accessible.name: AppText.bilingual("唤出实习生", "Call the Intern")
        Accessible.description: AppText.bilingual("点按展开人物；拖离屏幕边缘恢复桌面待命。",
                                                  "Click to open the character; drag away from the edge to let it stand free.")
        Accessible.onPressAction: pressed()
        Keys.onSpacePressed: pressed()
        Keys.onReturnPressed: pressed()
    }
}
