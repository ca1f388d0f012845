import QtQuick
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What one does with the character, in three steps.
ColumnLayout {
    id: page

    property bool usesChinese: AppText.usesChinese
    property var handwriting: AppTypography.welcomeBoardFont
    readonly property var steps: usesChinese ? [
        ["演示一遍", "像平时干活一样操作，边做边讲；记下关键画面、讲解和鼠标标出的重点。"],
        ["取个名字", "演示结束后，为这项工作取一个容易识别的名字。"],
        ["交给常用 AI", "整理成 ZIP 工作包和开工说明，由你检查后再交给常用 AI。"]
    ] : [
        ["Demonstrate It Once",
         "Work normally and talk as you go. Key screens, narration, and mouse-marked points are captured."],
        ["Give It a Name", "After the demonstration, give the work an easy-to-recognize name."],
        ["Hand It to Your Usual AI",
         "It becomes a ZIP work bundle plus a clear request. You review it before handing it to your usual AI."]
    ]

    /// What a screen reader says when the page appears
    readonly property string summary: ScreenReader.sentences([heading.text].concat(...steps))

    spacing: 20

    WelcomeBoardText {
        id: heading

        Layout.fillWidth: true
        text: page.usesChinese ? "我是你的实习生，重复的活请教给我吧" : "I’m your intern. Teach me the repetitive tasks."
        size: page.usesChinese ? 30 : 24
        isBold: true
        handwriting: page.handwriting
        wrapMode: Text.Wrap
        maximumLineCount: 2
        Accessible.role: Accessible.Heading
        Accessible.name: text
    }
    Repeater {
        model: page.steps

        WelcomeIntroductionStep {
            required property int index
            required property var modelData

            Layout.fillWidth: true
            number: index + 1
            title: modelData[0]
            detail: modelData[1]
            handwriting: page.handwriting
        }
    }
    Item {
        Layout.fillHeight: true
    }
}
