#pragma once

#include "App/Notices.h"
#include "Core/Text/AppPersona.h"
#include "Platform/Settings.h"
#include "Resources/RuntimeResourceManager.h"

/// Which of the two characters speaks for the application. QML knows them by their raw values, "orvel" and "irvessa".
class PersonaSetup final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("AppModel has it.")
    Q_PROPERTY(QString selectedPersona READ selectedPersonaText NOTIFY selectedPersonaChanged)
    /// Those that can be chosen now.
    Q_PROPERTY(QStringList availablePersonas READ availablePersonas NOTIFY availablePersonasChanged)

  public:
    /// Whether all pictures of a character are there.
    using AssetAvailability = std::function<bool(AppPersona)>;

    /// Under this key the settings have the choice.
    static inline const QString key = QStringLiteral("brivanta.selectedPersona.v1");

    /// Whom the user has chosen; the first one without a choice.
    static AppPersona stored(const Settings& settings);

    /// All texts speak as the selected one from now on. While the chosen character has lost its pictures, the first one
    /// takes its place.
    PersonaSetup(Settings& settings, Notices& notices, const RuntimeResourceManager& resources,
                 AssetAvailability personaAssetAvailability);

    AppPersona selectedPersona() const { return selected_; }
    bool isPersonaAvailable(AppPersona persona) const;
    /// Tells the user when that character can't be chosen.
    void setSelectedPersona(AppPersona persona);

    QString selectedPersonaText() const { return rawValue(selected_); }
    QStringList availablePersonas() const;
    Q_INVOKABLE void select(const QString& persona);
    Q_INVOKABLE static QString badgeName(const QString& persona);

  Q_SIGNALS:
    /// All texts name another character now.
    void selectedPersonaChanged();
    void availablePersonasChanged();

  private:
    void takeBackMissing();

    Settings& settings_;
    Notices& notices_;
    const RuntimeResourceManager& resources_;
    const AssetAvailability personaAssetAvailability_;
    AppPersona selected_;
};
