#include "App/Setup/LaunchAtLogin.h"

#include "Core/Error.h"
#include "Core/Text/AppText.h"
#include "Platform/LoginItem.h"

LaunchAtLogin::LaunchAtLogin(Notices& notices) : notices_(notices), isEnabled_(LoginItem::isEnabled()) {}

void LaunchAtLogin::setLaunchAtLogin(bool isEnabled) {
    try {
        LoginItem::setEnabled(isEnabled);
    } catch (const Error&) {
        notices_.present(std::current_exception(),
                         AppText::bilingual(u"无法更改登录项", u"Could Not Change Login Item"));
    }
    refresh();
}

void LaunchAtLogin::refresh() {
    isEnabled_ = LoginItem::isEnabled();
    Q_EMIT changed();  // also when nothing changed: a switch that was pressed in vain goes back
}
