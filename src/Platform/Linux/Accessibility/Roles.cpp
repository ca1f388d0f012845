#include "Platform/Linux/Accessibility/Roles.h"

#include <QStringList>

namespace {

/// In the order of the numbers.
const QString words = QStringLiteral(
    ",accelerator label,alert,animation,arrow,calendar,canvas,check box,check menu item,color chooser,"
    "column header,combo box,date editor,desktop icon,desktop frame,dial,dialog,directory pane,drawing area,"
    "file chooser,filler,focus traversable,font chooser,frame,glass pane,html container,icon,image,"
    "internal frame,label,layered pane,list,list item,menu,menu bar,menu item,option pane,page tab,"
    "page tab list,panel,password text,popup menu,progress bar,push button,radio button,radio menu item,"
    "root pane,row header,scroll bar,scroll pane,separator,slider,spin button,split pane,statusbar,table,"
    "table cell,table column header,table row header,tear off menu item,terminal,text,toggle button,tool bar,"
    "tool tip,tree,tree table,unknown,viewport,window,,header,footer,paragraph,ruler,application,autocomplete,"
    "editbar,embedded,entry,chart,caption,document frame,heading,page,section,redundant object,form,link,"
    "input method window,table row,tree item,document spreadsheet,document presentation,document text,"
    "document web,document email,comment,list box,grouping,image map,notification,info bar,level bar,"
    "title bar,block quote,audio,video,definition,article,landmark,log,marquee,math,rating,timer,static,"
    "math fraction,math root,subscript,superscript,description list,description term,description value,"
    "footnote,content deletion,content insertion,mark,suggestion,push button menu");

template <typename... Role>
bool isOneOf(AtspiRole role, Role... roles) {
    return (... || (role == roles));
}

}  // namespace

QString Roles::wordFor(AtspiRole role) {
    static const QStringList byNumber = words.split(u',');
    return byNumber.value(role);
}

bool Roles::isWindow(AtspiRole role) { return isOneOf(role, ATSPI_ROLE_FRAME, ATSPI_ROLE_DIALOG, ATSPI_ROLE_WINDOW); }

bool Roles::isMenu(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_MENU, ATSPI_ROLE_MENU_BAR, ATSPI_ROLE_POPUP_MENU);
}

bool Roles::isMenuItem(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_MENU, ATSPI_ROLE_MENU_ITEM, ATSPI_ROLE_CHECK_MENU_ITEM, ATSPI_ROLE_RADIO_MENU_ITEM);
}

bool Roles::isTable(AtspiRole role) { return isOneOf(role, ATSPI_ROLE_TABLE, ATSPI_ROLE_TREE_TABLE); }

bool Roles::isLong(AtspiRole role) {
    return isTable(role) || isOneOf(role, ATSPI_ROLE_TREE, ATSPI_ROLE_LIST, ATSPI_ROLE_LAYERED_PANE);
}

bool Roles::isScrolled(AtspiRole role) {
    return isLong(role) || isOneOf(role, ATSPI_ROLE_SCROLL_PANE, ATSPI_ROLE_VIEWPORT);
}

bool Roles::isText(AtspiRole role) { return isOneOf(role, ATSPI_ROLE_LABEL, ATSPI_ROLE_STATIC); }

bool Roles::isItem(AtspiRole role) {
    return isMenuItem(role) || isOneOf(role, ATSPI_ROLE_LIST_ITEM, ATSPI_ROLE_TABLE_CELL, ATSPI_ROLE_TREE_ITEM);
}

bool Roles::isArea(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_FILLER, ATSPI_ROLE_PANEL, ATSPI_ROLE_TOOL_BAR, ATSPI_ROLE_GROUPING);
}

bool Roles::opensList(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_COMBO_BOX, ATSPI_ROLE_MENU, ATSPI_ROLE_MENU_ITEM);
}

bool Roles::isButton(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_PUSH_BUTTON, ATSPI_ROLE_TOGGLE_BUTTON, ATSPI_ROLE_CHECK_BOX,
                   ATSPI_ROLE_RADIO_BUTTON);
}

bool Roles::isClickable(AtspiRole role) {
    return isButton(role) || isMenuItem(role) || isOneOf(role, ATSPI_ROLE_LINK, ATSPI_ROLE_PAGE_TAB);
}

bool Roles::isDocument(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_DOCUMENT_FRAME, ATSPI_ROLE_DOCUMENT_TEXT, ATSPI_ROLE_DOCUMENT_SPREADSHEET,
                   ATSPI_ROLE_DOCUMENT_PRESENTATION, ATSPI_ROLE_DOCUMENT_EMAIL);
}

bool Roles::isFilledOrChosen(AtspiRole role) {
    return isButton(role) || isItem(role) ||
           isOneOf(role, ATSPI_ROLE_COMBO_BOX, ATSPI_ROLE_DATE_EDITOR, ATSPI_ROLE_ENTRY, ATSPI_ROLE_PASSWORD_TEXT,
                   ATSPI_ROLE_SPIN_BUTTON, ATSPI_ROLE_TEXT);
}

bool Roles::isNamedByContent(AtspiRole role) {
    return isOneOf(role, ATSPI_ROLE_COMBO_BOX, ATSPI_ROLE_LABEL, ATSPI_ROLE_STATIC, ATSPI_ROLE_LIST_ITEM,
                   ATSPI_ROLE_TABLE_CELL, ATSPI_ROLE_TABLE_ROW, ATSPI_ROLE_TREE_ITEM, ATSPI_ROLE_TERMINAL,
                   ATSPI_ROLE_PARAGRAPH, ATSPI_ROLE_HEADING);
}
