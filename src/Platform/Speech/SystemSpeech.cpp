#include "Platform/Speech/SystemSpeech.h"

#include "Core/Text/LanguageCode.h"

#include <QStandardPaths>

std::optional<SystemSpeech::Model> SystemSpeech::installedModel(const QString& localeIdentifier) {
    if (Text::languageCode(localeIdentifier) != u"en") return std::nullopt;
    const QString folder =
        QStandardPaths::locate(QStandardPaths::GenericDataLocation, QStringLiteral("pocketsphinx/model/en-us"),
                               QStandardPaths::LocateDirectory);
    if (folder.isEmpty()) return std::nullopt;
    return Model{.localeIdentifier = QStringLiteral("en_US"), .folder = folder};
}
