#pragma once

#include "Support/Programs.h"
#include "Support/TemporaryFolder.h"

/// A program with a form that fills its window: the rows lie below one another and are 50 pixels high. All that a user
/// would have typed or read there holds the word "secret".
class FormWindow {
  public:
    enum Row { button, text, field, password, group, rowCount };

    explicit FormWindow(const RunningApplications& applications)
        : program(applications, QStringLiteral("Order form"), QStringLiteral("/usr/lib/qt6/bin/qml"),
                  {folder_.write("form.qml", R"(
import QtQuick
import QtQuick.Controls

ApplicationWindow {
    title: "Order form"
    visible: true
    width: 500
    height: 250
    Button { y: 0; width: 500; height: 50; text: "Send"; Accessible.description: "Sends the order" }
    Label { y: 50; width: 500; height: 50; text: "secret text" }
    TextField { y: 100; width: 500; height: 50; text: "secret name"; placeholderText: "Customer" }
    TextField { y: 150; width: 500; height: 50; text: "secret word"; echoMode: TextInput.Password }
    Row {
        y: 200
        width: 500
        height: 50
        Accessible.role: Accessible.Grouping
        Accessible.name: "Sizes"
        Repeater {
            model: 30
            Item {
                width: 5
                height: 50
                Accessible.role: Accessible.Grouping
                Accessible.name: "Size " + index
                Item { width: 1; height: 1; Accessible.role: Accessible.Button; Accessible.name: "too deep" }
            }
        }
    }
}
)")}) {}

    /// The middle of a row, where it lies on the desktop.
    QPoint placeOf(Row row) const {
        const QRect frame = program.window().frame;
        constexpr int height = 50;
        return {frame.center().x(), frame.bottom() - height * (rowCount - row) + height / 2};
    }

  private:
    const TemporaryFolder folder_;

  public:
    const Program program;
};
