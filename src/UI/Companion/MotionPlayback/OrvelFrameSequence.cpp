#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include "Core/Text/AppPersona.h"
#include "UI/Companion/MotionPlayback/CharacterFiles.h"

#include <cmath>

using Fault = OrvelFrameSequence::Fault;

namespace {

void require(bool holds, Fault fault) {
    if (!holds) throw OrvelFrameSequence::ValidationError(fault);
}

bool areInsidePicture(const OrvelFrameSequence::Points& points) {
    // Written so that what is not a number fails.
    return std::ranges::all_of(points, [](const auto& p) { return p.x >= 0 && p.x <= 1 && p.y >= 0 && p.y <= 1; });
}

double doubledArea(const OrvelFrameSequence::Points& polygon) {
    double sum = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const auto& next = polygon[(i + 1) % polygon.size()];
        sum += polygon[i].x * next.y - next.x * polygon[i].y;
    }
    return std::abs(sum);
}

bool isPolygon(const OrvelFrameSequence::Points& points) {
    constexpr double leastArea = 1e-9;
    return points.empty() ||
           (points.size() >= 3 && points.size() <= 256 && areInsidePicture(points) && doubledArea(points) > leastArea);
}

bool isGlow(const std::optional<std::vector<OrvelFrameSequence::Points>>& lines) {
    const auto isLine = [](const auto& line) {
        return line.size() >= 2 && line.size() <= 256 && areInsidePicture(line);
    };
    return !lines || (lines->size() <= 32 && std::ranges::all_of(*lines, isLine));
}

}  // namespace

void OrvelFrameSequence::Resource::describe(JsonMembers& json) {
    json.member("path", path);
    json.member("sha256", sha256);
    json.member("width", width);
    json.member("height", height);
}

void OrvelFrameSequence::Point::describe(JsonMembers& json) {
    json.member("x", x);
    json.member("y", y);
}

void OrvelFrameSequence::Geometry::describe(JsonMembers& json) {
    json.member("reviewed", reviewed);
    json.member("notebook", notebook);
    json.member("badge", badge);
    json.member("notebookGlow", notebookGlow);
    json.member("badgeGlow", badgeGlow);
}

void OrvelFrameSequence::Frame::describe(JsonMembers& json) {
    json.member("resource", resource);
    json.member("duration", duration);
    json.member("segment", segment);
    json.member("geometry", geometry);
}

void OrvelFrameSequence::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("id", id);
    json.member("persona", persona);
    json.member("scene", scene);
    json.member("trigger", trigger);
    json.member("sourceFPS", sourceFPS);
    json.member("resources", resources);
    json.member("frames", frames);
    json.member("terminal", terminal);
    json.member("fallback", fallback);
}

void OrvelFrameSequence::validate(bool requireReviewedGeometry) const {
    constexpr std::size_t mostFrames = 36'000;
    constexpr double longest = 600;
    double duration = 0;
    for (const Frame& frame : frames) duration += frame.duration;
    require(schemaVersion == 1 && !id.isEmpty() && fromRawValue<AppPersona>(persona), Fault::invalidSequence);
    require(sourceFPS > 0 && sourceFPS <= 240, Fault::invalidSequence);
    require(!frames.empty() && frames.size() <= mostFrames, Fault::invalidSequence);
    require(duration > 0 && duration <= longest, Fault::invalidSequence);

    for (const auto& [key, resource] : resources) {
        require(CharacterFiles::isContained(resource.path) && CharacterFiles::isDigest(resource.sha256),
                Fault::invalidResource);
        require(resource.width >= 1 && resource.width <= CharacterFiles::mostPixels, Fault::invalidResource);
        require(resource.height >= 1 && resource.height <= CharacterFiles::mostPixels, Fault::invalidResource);
    }

    const auto check = [&](const Frame& frame) {
        require(resources.contains(frame.resource), Fault::invalidFrame);
        require(std::isfinite(frame.duration) && frame.duration > 0 && !frame.segment.isEmpty(), Fault::invalidFrame);
        const Geometry& geometry = frame.geometry;
        require(geometry.reviewed || !requireReviewedGeometry, Fault::unreviewedGeometry);
        require(isPolygon(geometry.notebook) && isPolygon(geometry.badge), Fault::invalidGeometry);
        require(isGlow(geometry.notebookGlow) && isGlow(geometry.badgeGlow), Fault::invalidGeometry);
    };
    check(terminal);
    check(fallback);
    std::ranges::for_each(frames, check);
}
