#include "UI/OrvelWorkbenchNavigation.h"

#include "Core/Text/AppText.h"

QString OrvelWorkbenchNavigation::title(OrvelSettingsSection section) {
    switch (section) {
        case OrvelSettingsSection::Persona:
            return AppText::bilingual(u"人物", u"Character");
        case OrvelSettingsSection::Permissions:
            return AppText::bilingual(u"权限", u"Permissions");
        case OrvelSettingsSection::General:
            return AppText::bilingual(u"通用", u"General");
        case OrvelSettingsSection::Agent:
            return QStringLiteral("Agent");
        case OrvelSettingsSection::Updates:
            return AppText::bilingual(u"更新", u"Updates");
        case OrvelSettingsSection::Trash:
            return AppText::bilingual(u"废纸篓", u"Trash");
    }
    Q_UNREACHABLE();
}

void OrvelWorkbenchNavigation::showBundles() {
    change(route_, OrvelWorkbenchRoute::Bundles, &OrvelWorkbenchNavigation::routeChanged);
}

void OrvelWorkbenchNavigation::showSettings(OrvelSettingsSection section) {
    change(apiKeyFocusRequestID_, QUuid(), &OrvelWorkbenchNavigation::apiKeyFocusRequestIDChanged);
    change(settingsSection_, section, &OrvelWorkbenchNavigation::settingsSectionChanged);
    change(route_, OrvelWorkbenchRoute::Settings, &OrvelWorkbenchNavigation::routeChanged);
}

void OrvelWorkbenchNavigation::showApiKeyField() {
    showSettings(OrvelSettingsSection::Agent);
    change(apiKeyFocusRequestID_, QUuid::createUuid(), &OrvelWorkbenchNavigation::apiKeyFocusRequestIDChanged);
}

template <typename T>
void OrvelWorkbenchNavigation::change(T& member, T value, void (OrvelWorkbenchNavigation::*signal)()) {
    if (member == value) return;
    member = value;
    Q_EMIT(this->*signal)();
}
