#pragma once

#include "Core/Text/RawValue.h"

#include <vector>

class JsonMembers;

/// The text that was recognised on one picture of the screen. No recogniser is built in yet: this is the form in which
/// one delivers.
struct LocalScreenOCRResult {
    enum class Status { recognized, empty, failed, skipped };

    struct Bounds {
        double x = 0, y = 0, width = 0, height = 0;

        bool operator==(const Bounds&) const = default;
        void describe(JsonMembers& json);
    };

    struct Item {
        QString text;
        double confidence = 0;
        Bounds bounds;

        bool operator==(const Item&) const = default;
        void describe(JsonMembers& json);
    };

    Status status{};
    std::vector<Item> items;  ///< in the recogniser's order
    std::optional<QString> detail;
    bool truncated = false;  ///< there was more text

    bool operator==(const LocalScreenOCRResult&) const = default;
    void describe(JsonMembers& json);
};

template <>
struct RawValues<LocalScreenOCRResult::Status> {
    static constexpr std::array texts{"recognized", "empty", "failed", "skipped"};
};
