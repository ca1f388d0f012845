#pragma once

#include "Core/Json/JsonRecord.h"

/// What a speech recogniser has understood of a sound file.
struct SpokenText {
    QString words;
    bool mayBeMisheard = false;  ///< large parts of it

    bool operator==(const SpokenText&) const = default;
    void describe(JsonMembers& json) {
        json.member("words", words);  // work bundles keep no "text" of events, which may have been typed
        json.member("mayBeMisheard", mayBeMisheard, false);
    }
};
