#include "UI/Companion/MotionPlayback/OrvelCharacterFramePack.h"

#include "Core/Text/AppPersona.h"
#include "UI/Companion/MotionPlayback/CharacterFiles.h"

using Fault = OrvelCharacterFramePack::Fault;
using Resource = OrvelFrameSequence::Resource;

namespace {

const QString sleepy = QStringLiteral("sleepy");
const QString wake = QStringLiteral("wake");

void require(bool holds, Fault fault) {
    if (!holds) throw OrvelCharacterFramePack::PackError(fault);
}

const Resource& pictureOf(const OrvelFrameSequence& sequence, const OrvelFrameSequence::Frame& frame) {
    return sequence.resources.at(frame.resource);
}

void requireJoined(const OrvelFrameSequence& clip, const QString& action, const Resource& neutral) {
    const auto requireSize = [&](const OrvelFrameSequence::Frame& frame) {
        const Resource& picture = pictureOf(clip, frame);
        require(picture.width == neutral.width && picture.height == neutral.height, Fault::invalidEndpoint);
    };
    requireSize(clip.terminal);
    requireSize(clip.fallback);
    std::ranges::for_each(clip.frames, requireSize);

    const auto isNeutral = [&](const OrvelFrameSequence::Frame& frame) {
        return pictureOf(clip, frame).sha256 == neutral.sha256;
    };
    require(isNeutral(clip.fallback), Fault::invalidEndpoint);
    require(action == wake || isNeutral(clip.frames.front()), Fault::invalidEndpoint);
    require(action == sleepy || isNeutral(clip.terminal), Fault::invalidEndpoint);
}

}  // namespace

const std::set<QString>& OrvelCharacterFramePack::requiredActions() {
    static const std::set<QString> actions{QStringLiteral("breathing"),
                                           QStringLiteral("blankStare"),
                                           QStringLiteral("adjustBadge"),
                                           QStringLiteral("inspectFolder"),
                                           QStringLiteral("yawn"),
                                           sleepy,
                                           wake};
    return actions;
}

void OrvelCharacterFramePack::Clip::describe(JsonMembers& json) {
    json.member("action", action);
    json.member("manifest", manifest);
}

void OrvelCharacterFramePack::describe(JsonMembers& json) {
    json.member("schemaVersion", schemaVersion);
    json.member("persona", persona);
    json.member("visualReview", visualReview);
    json.member("neutral", neutral);
    json.member("badge", badge);
    json.member("clips", clips);
}

OrvelCharacterFramePack OrvelCharacterFramePack::read(const QString& root) {
    constexpr qint64 mostBytes = 1024 * 1024;
    const QByteArray text = CharacterFiles::read(containedURL(QStringLiteral("pack.json"), root), mostBytes);
    require(!text.isEmpty(), Fault::invalidManifest);
    return fromJson<OrvelCharacterFramePack>(text);
}

QString OrvelCharacterFramePack::containedURL(const QString& path, const QString& root) {
    const auto place = CharacterFiles::contained(path, root);
    if (!place) throw PackError(Fault::invalidManifest);
    return *place;
}

OrvelFrameSequence OrvelCharacterFramePack::loadSequence(const QString& path, const QString& root,
                                                         const QString& id) const {
    const QByteArray text = CharacterFiles::read(containedURL(path, root));
    require(!text.isEmpty(), Fault::invalidManifest);
    auto sequence = fromJson<OrvelFrameSequence>(text);
    sequence.validate(true);
    require(sequence.persona == persona, Fault::wrongPersona);
    require(sequence.id == persona + u'-' + id, Fault::invalidManifest);
    return sequence;
}

OrvelCharacterFramePack::Sequences OrvelCharacterFramePack::loadSequences(const QString& root) const {
    std::set<QString> actions;
    for (const Clip& clip : clips) actions.insert(clip.action);
    require(schemaVersion == 1 && fromRawValue<AppPersona>(persona), Fault::incompleteAcceptance);
    require(visualReview == QStringLiteral("accepted-production"), Fault::incompleteAcceptance);
    require(actions == requiredActions() && clips.size() == actions.size(), Fault::incompleteAcceptance);

    Sequences result{loadSequence(neutral, root, QStringLiteral("neutral")), {}};
    const Resource& rest = pictureOf(result.neutral, result.neutral.frames.front());
    QString asleep, waking;
    for (const Clip& clip : clips) {
        const auto& sequence = result.clips.emplace_back(loadSequence(clip.manifest, root, clip.action));
        requireJoined(sequence, clip.action, rest);
        if (clip.action == sleepy) asleep = pictureOf(sequence, sequence.terminal).sha256;
        if (clip.action == wake) waking = pictureOf(sequence, sequence.frames.front()).sha256;
    }
    require(asleep == waking, Fault::invalidEndpoint);
    containedURL(badge, root);
    return result;
}
