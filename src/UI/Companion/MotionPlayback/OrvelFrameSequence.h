#pragma once

#include "Core/Error.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/RawValue.h"

/// A refusal that is told by the name of its case alone: for the log and for whoever makes the artwork.
template <typename Case>
class CaseError final : public Error {
  public:
    explicit CaseError(Case reason) : Error(rawValue(reason)), reason_(reason) {}

    Case reason() const noexcept { return reason_; }

  private:
    Case reason_;
};

/// One animation of a character: timed pictures, and in each the outlines of the two objects that the character holds.
/// Stored as JSON with these names.
struct OrvelFrameSequence {
    /// One picture.
    struct Resource {
        QString path;    ///< below the folder that holds the sequence's pack
        QString sha256;  ///< 64 lower-case digits
        int width = 0;   ///< in pixels, as is the height
        int height = 0;

        void describe(JsonMembers& json);
        bool operator==(const Resource&) const = default;
    };

    /// From (0, 0), the picture's top left corner, to (1, 1).
    struct Point {
        double x = 0;
        double y = 0;

        void describe(JsonMembers& json);
        bool operator==(const Point&) const = default;
    };
    using Points = std::vector<Point>;

    struct Geometry {
        bool reviewed = false;  ///< somebody has looked at the outlines; others are not used
        Points notebook;        ///< a polygon, empty when the object can't be seen
        Points badge;
        std::optional<std::vector<Points>> notebookGlow;  ///< lines that highlight the object, in place of its polygon
        std::optional<std::vector<Points>> badgeGlow;

        void describe(JsonMembers& json);
        bool operator==(const Geometry&) const = default;
    };

    struct Frame {
        QString resource;     ///< a key of `resources`
        double duration = 0;  ///< in seconds
        QString segment;      ///< the part of the animation, for people
        Geometry geometry;

        void describe(JsonMembers& json);
        bool operator==(const Frame&) const = default;
    };

    enum class Fault { invalidSequence, invalidResource, invalidFrame, invalidGeometry, unreviewedGeometry };
    using ValidationError = CaseError<Fault>;

    int schemaVersion = 1;
    QString id;
    QString persona;
    QString scene;
    QString trigger;
    double sourceFPS = 0;
    std::map<QString, Resource> resources;
    std::vector<Frame> frames;
    Frame terminal;  ///< stays on the screen after the last one
    Frame fallback;  ///< takes the place of one whose picture can't be loaded

    void describe(JsonMembers& json);

    /// Throws ValidationError for the first fault. Looks at the values alone: a picture is checked when it is loaded.
    void validate(bool requireReviewedGeometry) const;
};
template <>
struct RawValues<OrvelFrameSequence::Fault> {
    static constexpr std::array texts{"invalidSequence", "invalidResource", "invalidFrame", "invalidGeometry",
                                      "unreviewedGeometry"};
};
