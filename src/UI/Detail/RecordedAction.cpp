#include "UI/Detail/RecordedAction.h"

#include "Core/Text/AppText.h"

#include <QRegularExpression>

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
    {u"ctrl-click", u"按住 Ctrl 点击", u"Ctrl-click"},
    {u"shift-click", u"按住 Shift 点击", u"Shift-click"},
    {u"close", u"关闭窗口", u"Close the window"},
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
    {u"keyboard-input", u"输入", u"Type or delete"},
    {u"undo", u"撤销", u"Undo"},
    {u"redo", u"重做", u"Redo"},
    {u"bold", u"加粗", u"Bold"},
    {u"italic", u"倾斜", u"Italic"},
    {u"underline", u"加下划线", u"Underline"},
    {u"rename", u"重命名", u"Rename"},
    {u"search-open", u"打开搜索", u"Open the search"},
    {u"submit-or-send", u"提交或发送", u"Submit or send"},
    {u"location-focus", u"转到地址栏", u"Go to the address bar"},
    {u"navigation", u"用键盘移动", u"Move with the keyboard"},
    {u"dismiss-or-cancel", u"取消或关闭", u"Cancel or close"},
    {u"press-return", u"按回车键", u"Press Return"},
    {u"press-delete", u"按删除键", u"Press Delete"},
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

/// '"B4" (table cell)' is “B4”, and 'icon' an icon. Nothing for a part that only holds others.
QString elementText(const QString& element) {
    static const QRegularExpression named(uR"re(^"(?<name>.*)"(?: \([^()]*\))?$)re"_s,
                                          QRegularExpression::DotMatchesEverythingOption);
    const QString name = named.match(element).captured(u"name").simplified();
    return name.isEmpty() ? translated(elements, element, {}) : u'“' + name + u'”';
}

/// '"a.pdf", "b.pdf" and 7 more' in the user's words.
QString filesText(const QString& names, const QString& more) {
    const QString files = u'“' + names.split(u"\", \""_s).join(AppText::bilingual(u"”、“", u"”, “")) + u'”';
    return more.isEmpty() ? files : AppText::bilingual(u"%1和另外 %2 个文件", u"%1 and %2 more", {files, more});
}

}  // namespace

QString recordedActionText(const QString& recorded) {
    // The window's name stands beside it.
    static const QRegularExpression folder(uR"re( (?:from|into) folder ".*"$)re"_s,
                                           QRegularExpression::DotMatchesEverythingOption);
    const QString action = QString(recorded).remove(folder);

    static const QRegularExpression copying(uR"re(^(?<kind>copy|cut) "(?<names>.*)"(?: and (?<more>\d+) more)?$)re"_s,
                                            QRegularExpression::DotMatchesEverythingOption);
    if (const auto copied = copying.match(action); copied.hasMatch()) {
        const QString kind = copied.captured(u"kind");
        return AppText::bilingual(u"%1%2", u"%1 %2",
                                  {translated(actions, kind, kind),
                                   filesText(copied.captured(u"names").simplified(), copied.captured(u"more"))});
    }

    static const QRegularExpression drag(
        uR"re(^drag(?: (?<what>".*?"(?: \([^()]*\))?|[^"]+?))??)re"
        uR"re( to (?:window "(?<window>.*)"|(?<where>.+?)(?: in window ".*")?)$)re"_s,
        QRegularExpression::DotMatchesEverythingOption);
    const auto way = drag.match(action);
    const QString what = elementText(way.captured(u"what")), window = way.captured(u"window").simplified();
    const QString where = window.isEmpty() ? elementText(way.captured(u"where"))
                                           : AppText::bilingual(u"窗口“%1”", u"the window “%1”", {window});
    if (!where.isEmpty()) {
        return what.isEmpty() ? AppText::bilingual(u"拖到%1", u"Drag to %1", {where})
                              : AppText::bilingual(u"将%1拖到%2", u"Drag %1 to %2", {what, where});
    }

    static const QRegularExpression choice(uR"re(^activate "(?<item>.*)" \([a-z ]*menu item\) of "(?<owner>.*)"$)re"_s,
                                           QRegularExpression::DotMatchesEverythingOption);
    if (const auto chosen = choice.match(action); chosen.hasMatch()) {
        return AppText::bilingual(u"在“%2”的菜单中点击“%1”", u"Click “%1” in the menu of “%2”",
                                  {chosen.captured(u"item").simplified(), chosen.captured(u"owner").simplified()});
    }

    const QString kind = action.section(u' ', 0, 0);
    const QString done = translated(actions, kind, kind);
    static const QString into = u"into "_s;
    const QString rest = action.section(u' ', 1);
    const bool isInside = kind == u"keyboard-input" || rest.startsWith(into);
    const QString element =
        !what.isEmpty() ? what : elementText(rest.startsWith(into) ? rest.sliced(into.size()) : rest);
    if (element.isEmpty()) return done;
    if (isInside) return AppText::bilingual(u"在%2中%1", u"%1 in %2", {done, element});
    if (kind == u"press-return" || kind == u"press-delete")
        return AppText::bilingual(u"在%2上%1", u"%1 on %2", {done, element});
    return AppText::bilingual(u"%1%2", u"%1 %2", {done, element});
}
