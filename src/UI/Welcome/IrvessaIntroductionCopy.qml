import QtQuick
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What the second character says about itself, beside its picture on the poster.
ColumnLayout {
    id: copy

    required property real posterHeight
    readonly property var steps: [
        [AppText.bilingual("演示一遍", "Show me once"),
         AppText.bilingual("像平时一样操作，并边做边讲。", "Work as usual and explain while you demonstrate.")],
        [AppText.bilingual("取个名字", "Give it a name"),
         AppText.bilingual("结束后，给这项工作取个名字。", "Name the job after the demonstration finishes.")],
        [AppText.bilingual("交给常用 AI", "Hand it to your AI"),
         AppText.bilingual("我会整理成工作包和开工说明；发送前仍由你确认。",
                           "I prepare a work bundle and start-work note; you still confirm before sending.")]
    ]

    spacing: Math.max(0.018 * posterHeight, 12)

    component Copy: Text {
        property real part      ///< of the poster's height
        property int least
        property int weight: Font.Normal

        Layout.fillWidth: true
        font: Qt.font({family: Theme.body.family, pixelSize: Math.max(part * copy.posterHeight, least), weight: weight})
        wrapMode: Text.Wrap
    }

    Copy {
        text: AppText.bilingual("数字实习生  ·  AI 栖递员", "AI INTERN  ·  AI DISPATCHER")
        part: 0.018
        least: 11
        weight: Font.Bold
        color: Qt.rgba(0.68, 0.31, 0.4, 1)
    }
    Copy {
        text: AppText.bilingual("你好，我是苓舟 🌟", "Hi, I'm Irvessa 🌟")
        part: 0.06
        least: 32
        weight: Font.Bold
        color: Qt.rgba(0.22, 0.14, 0.14, 1)
    }
    Copy {
        text: AppText.bilingual("有点呆萌，但很认真。\n基础、重复的活儿可以交给我。",
                                "A little sweet and slow, but always diligent.\nYou can hand repetitive work to me.")
        part: 0.025
        least: 15
        weight: Font.Medium
        color: Qt.rgba(0.36, 0.27, 0.26, 0.88)
    }
    Repeater {
        model: copy.steps

        RowLayout {
            id: step

            required property int index
            required property var modelData

            Layout.topMargin: index === 0 ? Math.max(0.008 * copy.posterHeight, 5) : 0
            spacing: 12

            Rectangle {
                Layout.alignment: Qt.AlignTop
                implicitWidth: 27
                implicitHeight: 27
                radius: width / 2
                color: Qt.rgba(0.78, 0.43, 0.49, 1)

                Text {
                    anchors.centerIn: parent
                    text: step.index + 1
                    color: "white"
                    font: Qt.font({family: Theme.body.family, pixelSize: Math.max(0.018 * copy.posterHeight, 12), weight: Font.Bold})
                }
            }
            ColumnLayout {
                spacing: 2

                Copy {
                    text: step.modelData[0]
                    part: 0.023
                    least: 14
                    weight: Font.Bold
                    color: Qt.rgba(0.25, 0.16, 0.16, 1)
                }
                Copy {
                    text: step.modelData[1]
                    part: 0.018
                    least: 11
                    color: Qt.rgba(0.39, 0.3, 0.29, 0.86)
                }
            }
        }
    }
}
