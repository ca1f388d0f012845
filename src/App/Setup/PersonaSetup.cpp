#include "App/Setup/PersonaSetup.h"

#include "Core/Text/AppText.h"

namespace {

/// The choice that waits until its pictures are there again.
const QString missingKey = QStringLiteral("brivanta.missingPersona.v1");

}  // namespace

PersonaSetup::PersonaSetup(Settings& settings, Notices& notices, const RuntimeResourceManager& resources,
                           AssetAvailability personaAssetAvailability)
    : settings_(settings),
      notices_(notices),
      resources_(resources),
      personaAssetAvailability_(std::move(personaAssetAvailability)),
      selected_(stored(settings)) {
    if (selected_ != AppPersona::orvel && !personaAssetAvailability_(selected_)) {
        ignoringErrors([this] {  // what can't be stored now is found again at the next start
            settings_.set(missingKey, rawValue(selected_));
            settings_.set(key, rawValue(AppPersona::orvel));
        });
        selected_ = AppPersona::orvel;
    }
    AppText::speakAs(selected_);
    takeBackMissing();
    connect(&resources, &RuntimeResourceManager::changed, this, [this] {
        takeBackMissing();
        Q_EMIT availablePersonasChanged();
    });
}

AppPersona PersonaSetup::stored(const Settings& settings) {
    return fromRawValue<AppPersona>(settings.value<QString>(key).value_or(QString())).value_or(AppPersona::orvel);
}

void PersonaSetup::takeBackMissing() {
    const auto missing = fromRawValue<AppPersona>(settings_.value<QString>(missingKey).value_or(QString()));
    if (missing && isPersonaAvailable(*missing)) setSelectedPersona(*missing);
}

bool PersonaSetup::isPersonaAvailable(AppPersona persona) const {
    if (!personaAssetAvailability_(persona)) return false;
    return persona == AppPersona::orvel || persona == selected_ || !resources_.managesResources() ||
           resources_.personaPhase() == RuntimeResourceManager::Phase::ready;
}

void PersonaSetup::setSelectedPersona(AppPersona persona) {
    if (persona == selected_) return;
    if (!isPersonaAvailable(persona)) {
        notices_.post(AppText::bilingual(u"人物素材不完整", u"Character Artwork Is Incomplete"),
                      AppText::bilingual(
                          u"“%1”的运行素材没有完整进入当前安装包，岚序已阻止切换，避免桌面人物和按钮消失。",
                          u"The runtime artwork for %1 is incomplete in this installation. Pemble blocked the switch "
                          u"so the desktop companion and its controls do not disappear.",
                          {localizedBadgeName(persona)}));
        return;
    }
    try {
        settings_.remove(missingKey);
        settings_.set(key, rawValue(persona));
    } catch (const Error&) {
        notices_.present(std::current_exception(),
                         AppText::bilingual(u"无法切换人物", u"Could Not Change the Character"));
        return;
    }
    selected_ = persona;
    AppText::speakAs(persona);
    Q_EMIT selectedPersonaChanged();
}

QStringList PersonaSetup::availablePersonas() const {
    QStringList available;
    for (const AppPersona persona : {AppPersona::orvel, AppPersona::irvessa}) {
        if (isPersonaAvailable(persona)) available += rawValue(persona);
    }
    return available;
}

void PersonaSetup::select(const QString& persona) {
    if (const auto chosen = fromRawValue<AppPersona>(persona)) setSelectedPersona(*chosen);
}

QString PersonaSetup::badgeName(const QString& persona) {
    return localizedBadgeName(fromRawValue<AppPersona>(persona).value_or(AppPersona::orvel));
}
