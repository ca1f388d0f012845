#pragma once

#include "Core/Json/JsonRecord.h"

/// What is said in a sound file.
struct SpokenText {
    QString words;
    bool mayBeMisheard = false;  ///< large parts of it
    bool isCorrected = false;    ///< by the user; else the words are a speech recogniser's

    bool operator==(const SpokenText&) const = default;
    void describe(JsonMembers& json) {
        json.member("words", words);  // work bundles keep no "text" of events, which may have been typed
        json.member("mayBeMisheard", mayBeMisheard, false);
        json.member("isCorrected", isCorrected, false);
    }
};
