#pragma once

#include <QString>

#include <optional>

/// The speech recogniser that belongs to the system, PocketSphinx. Its program is brivanta-sphinx.
namespace SystemSpeech {

struct Model {
    QString localeIdentifier;
    QString folder;
};

/// The installed model for the language of a locale. There is one for English; nothing for all other languages.
std::optional<Model> installedModel(const QString& localeIdentifier);

}  // namespace SystemSpeech
