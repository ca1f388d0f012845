#pragma once

class JsonMembers;

/// Which prerequisites of a recording are met right now.
struct PermissionSnapshot {
    bool screenRecording = false;
    bool microphone = false;
    bool accessibility = false;
    bool speechModel = false;  ///< for the requested language; a recording can do without it

    bool operator==(const PermissionSnapshot&) const = default;
    void describe(JsonMembers& json);
};
