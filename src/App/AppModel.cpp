#include "App/AppModel.h"

AppModel::AppModel(AppPersona selectedPersona) : selectedPersona_(selectedPersona) {}

QString AppModel::personaName() const { return localizedName(selectedPersona_); }
