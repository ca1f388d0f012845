#include "UI/Detail/RecordedAction.h"

#include "Core/Text/AppText.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

struct Word {
    QStringView stored;
    QStringView chinese;
    QStringView english;
};

constexpr Word actions[] = {
    {u"activate", u"点击", u"Click"},
    {u"double-click", u"双击", u"Double-click"},
    {u"triple-click", u"三击", u"Triple-click"},
    {u"ctrl-click", u"按住 Ctrl 点击", u"Ctrl-click"},
    {u"middle-click", u"中键点击", u"Middle-click"},
    {u"shift-click", u"按住 Shift 点击", u"Shift-click"},
    {u"close", u"关闭窗口", u"Close the window"},
    {u"close-tab", u"关闭标签页", u"Close the tab"},
    {u"input.click", u"点击", u"Click"},
    {u"input.scroll", u"滚动", u"Scroll"},
    {u"clipboard.changed", u"复制", u"Copy"},
    {u"copy", u"复制", u"Copy"},
    {u"cut", u"剪切", u"Cut"},
    {u"paste", u"粘贴", u"Paste"},
    {u"paste-as-text", u"粘贴为纯文本", u"Paste as text"},
    {u"save", u"保存", u"Save"},
    {u"save-as", u"另存为", u"Save as"},
    {u"saved-as", u"已另存为", u"Saved as"},
    {u"opened", u"已打开", u"Opened"},
    {u"drag", u"拖动", u"Drag"},
    {u"select-text", u"选中文字", u"Select text"},
    {u"select-cells", u"选中单元格", u"Select cells"},
    {u"select-files", u"框选文件", u"Select files with a frame"},
    {u"go-to", u"转到", u"Go to"},
    {u"keyboard-input", u"输入或删除", u"Type or delete"},
    {u"undo", u"撤销", u"Undo"},
    {u"redo", u"重做", u"Redo"},
    {u"bold", u"加粗", u"Bold"},
    {u"italic", u"倾斜", u"Italic"},
    {u"underline", u"加下划线", u"Underline"},
    {u"fill-down", u"向下填充", u"Fill down"},
    {u"select-all", u"全选", u"Select all"},
    {u"rename", u"重命名", u"Rename"},
    {u"search-open", u"打开搜索", u"Open the search"},
    {u"submit-or-send", u"提交或发送", u"Submit or send"},
    {u"location-focus", u"转到地址栏", u"Go to the address bar"},
    {u"navigation", u"用键盘移动", u"Move with the keyboard"},
    {u"dismiss-or-cancel", u"取消或关闭", u"Cancel or close"},
    {u"press-return", u"按回车键", u"Press Return"},
    {u"press-delete", u"按删除键", u"Press Delete"},
    {u"press-shortcut", u"按", u"Press"},
    {u"focus.point", u"标记", u"Mark"},
    {u"focus.region", u"标记", u"Mark"},
    {u"visible-state-observation", u"查看画面", u"Look at the screen"},
};

/// What has no name is still told from other things. Parts that only hold others say nothing.
constexpr Word elements[] = {
    {u"push button", u"按钮", u"a button"},
    {u"button", u"按钮", u"a button"},
    {u"table cell", u"单元格", u"a table cell"},
    {u"paragraph", u"段落", u"a paragraph"},
    {u"heading", u"标题", u"a heading"},
    {u"text", u"文本", u"a text"},
    {u"password text", u"密码框", u"a password field"},
    {u"entry", u"输入框", u"a text field"},
    {u"link", u"链接", u"a link"},
    {u"image", u"图片", u"a picture"},
    {u"icon", u"图标", u"an icon"},
    {u"list item", u"列表项", u"a list item"},
    {u"menu item", u"菜单项", u"a menu item"},
    {u"check box", u"复选框", u"a check box"},
    {u"page tab", u"标签页", u"a tab"},
};

template <std::size_t count>
QString translated(const Word (&words)[count], const QString& stored, const QString& otherwise) {
    const auto* const word = std::ranges::find(words, stored, &Word::stored);
    return word == std::end(words) ? otherwise : AppText::bilingual(word->chinese, word->english);
}

/// “B4” for a table cell of this name, and an icon for one without any. Nothing for a part that only holds others.
QString textOf(const std::optional<StepAction::Element>& element) {
    if (!element) return {};
    const QString name = element->name.value_or(QString()).simplified();
    return name.isEmpty() ? translated(elements, element->role.value_or(QString()), {}) : u'“' + name + u'”';
}

QString textOf(const std::vector<QString>& names) {
    QStringList quoted;
    for (const QString& name : names) quoted << u'“' + name.simplified() + u'”';
    return quoted.join(AppText::bilingual(u"、", u", "));
}

QString filesOf(const StepAction& action) {
    const QString names = textOf(*action.files);
    return action.moreFiles ? AppText::bilingual(u"%1和另外 %2 个文件", u"%1 and %2 more", {names, *action.moreFiles})
                            : names;
}

QString howOften(const QString& done, const StepAction& action) {
    return action.times ? AppText::bilingual(u"%1，共 %2 次", u"%1, %2 times", {done, *action.times}) : done;
}

/// “Repeat step 4 in “Scan 7.pdf”: “B6”, “C6””
QString repetition(const StepAction& action) {
    QStringList numbers;
    for (const qint64 number : *action.repeatedSteps) numbers << QString::number(number);
    const QString steps = numbers.join(AppText::bilingual(u"、", u", ")), window = textOf(action.element);
    QString text = numbers.size() > 1 ? AppText::bilingual(u"重复第 %1 步", u"Repeat steps %1", {steps})
                                      : AppText::bilingual(u"重复第 %1 步", u"Repeat step %1", {steps});
    text = howOften(text, action);
    if (!window.isEmpty()) text = AppText::bilingual(u"在%2中%1", u"%1 in %2", {text, window});
    return action.names ? AppText::bilingual(u"%1：%2", u"%1: %2", {text, textOf(*action.names)}) : text;
}

QString whereDragged(const StepAction& action) {
    const QString window = action.targetWindow.value_or(QString()).simplified();
    if (action.target || window.isEmpty()) return textOf(action.target);
    return AppText::bilingual(u"窗口“%1”", u"the window “%1”", {window});
}

}  // namespace

QString recordedActionText(const StepAction& action) {
    if (action.repeatedSteps) return repetition(action);
    const QString done = translated(actions, action.kind, action.kind.simplified());
    const QString element = action.files ? filesOf(action) : textOf(action.element);
    const QString where = whereDragged(action);
    if (action.kind == u"select-cells") {
        return where.isEmpty() ? AppText::bilingual(u"从%1开始选中单元格", u"Select cells from %1 on", {element})
                               : AppText::bilingual(u"选中%1到%2", u"Select %1 to %2", {element, where});
    }
    if (!where.isEmpty()) {
        return element.isEmpty() ? AppText::bilingual(u"拖到%1", u"Drag to %1", {where})
                                 : AppText::bilingual(u"将%1拖到%2", u"Drag %1 to %2", {element, where});
    }
    if (element.isEmpty()) return howOften(done, action);
    if (action.menuOwner) {
        return AppText::bilingual(u"在“%3”的菜单中%1%2", u"%1 %2 in the menu of “%3”",
                                  {done, element, action.menuOwner->simplified()});
    }
    if (action.kind == u"keyboard-input" || action.kind == u"select-text" || action.kind.startsWith(u"paste")) {
        return AppText::bilingual(u"在%2中%1", u"%1 in %2", {done, element});
    }
    if (action.kind == u"press-return" || action.kind == u"press-delete") {
        return AppText::bilingual(u"在%2上%1", u"%1 on %2", {done, element});
    }
    return howOften(AppText::bilingual(u"%1%2", u"%1 %2", {done, element}), action);
}

QString recordedActionText(const QString& words) {
    const QString kind = words.section(u' ', 0, 0);
    return (translated(actions, kind, kind) + words.sliced(kind.size())).simplified();
}
