#include "Support/Demonstration.h"

#include "Core/Files/VantleFileHash.h"
#include "Core/Uuid.h"

using namespace Qt::StringLiterals;

namespace {

constexpr quint32 displayID = 65;

/// By the first of these that it has, an agent finds the window's content again.
std::vector<TargetLocator> locatorsOf(const Demonstration::Window& window) {
    std::vector<TargetLocator> locators;
    const auto add = [&](const QString& kind, const std::optional<QString>& value, const QString& strength) {
        if (!value) return;
        const QString hash = VantleFileHash::hexDigest(kind.toUtf8() + '\0' + value->toUtf8());
        locators.push_back({.id = u"target-"_s + hash.first(20),
                            .kind = kind,
                            .value = *value,
                            .attributes = {{u"source"_s, u"capture-time"_s}, {u"strength"_s, strength}}});
    };
    add(u"file-path"_s, window.documentPath, u"strong"_s);
    add(u"url"_s, window.url, u"strong"_s);
    add(u"app-bundle"_s, window.bundleIdentifier, u"scope"_s);
    add(u"window-title"_s, window.title, u"weak"_s);
    return locators;
}

std::vector<QString> idsOf(const std::vector<TargetLocator>& locators) {
    std::vector<QString> ids;
    ids.reserve(locators.size());
    for (const TargetLocator& locator : locators) ids.push_back(locator.id);
    return ids;
}

}  // namespace

Demonstration::Demonstration(const TemporaryFolder& folder, const QString& title, const QString& localeIdentifier)
    : folder_(folder) {
    const Date start(std::chrono::sys_days{std::chrono::year(2025) / 3 / 7} + std::chrono::hours(6));
    request_.session = {.id = newID(),
                        .startedAt = start,
                        .localeIdentifier = localeIdentifier,
                        .timeZoneIdentifier = u"Asia/Shanghai"_s,
                        .monotonicOriginNanoseconds = 5'000'000'000};
    request_.title = title;
    request_.capturePolicy = {.identifier = u"adaptive-screen"_s,
                              .version = 1,
                              .eventRetention = u"retain-all-semantic-events"_s,
                              .assetReuse = u"canonical-frame-reference"_s,
                              .uncertaintyBehavior = u"keep"_s};
    const QString picture = takePicture();
    record(CaptureChannel::application, u"session.started"_s, {{u"locale"_s, localeIdentifier}}).assetRefs = {picture};
}

void Demonstration::lookAt(const Window& window) {
    now_ += 2000;
    const QString picture = takePicture();
    const QString id = u"context-%1"_s.arg(request_.contexts.size() + 1);
    request_.contexts.push_back({.id = id,
                                 .offsetMs = now_,
                                 .applicationName = window.application,
                                 .bundleIdentifier = window.bundleIdentifier,
                                 .windowTitle = window.title,
                                 .windowFrame = ScreenRect{0, 0, 1920, 1080, displayID},
                                 .url = window.url,
                                 .documentPath = window.documentPath,
                                 .targetLocators = locatorsOf(window)});
    record(CaptureChannel::application, u"context.snapshot"_s,
           {{u"applicationName"_s, window.application}, {u"windowTitle"_s, window.title}})
        .assetRefs = {picture};
}

void Demonstration::say(const QString& text) {
    now_ += 2000;
    request_.transcript.push_back({.id = newID(),
                                   .startMs = now_ - 1500,
                                   .endMs = now_,
                                   .text = text,
                                   .localeIdentifier = request_.session.localeIdentifier,
                                   .isFinal = true,
                                   .confidence = 0.92,
                                   .engine = u"whisper.cpp"_s});
}

void Demonstration::click() {
    now_ += 2000;
    const JSONValue point = JSONValue::Object{{u"displayID"_s, displayID}, {u"x"_s, 640}, {u"y"_s, 400}};
    const QUuid clickID = record(CaptureChannel::interaction, u"input.click"_s, {{u"point"_s, point}}).id;
    recordAction({.kind = u"activate"_s,
                  .trigger = u"pointer-click"_s,
                  .attributes = {{u"inputEventRef"_s, uuidText(clickID)}, {u"point"_s, point}}});
}

void Demonstration::copy(const QString& text) {
    now_ += 2000;
    const QString id = u"clipboard-%1-text"_s.arg(request_.assets.size(), 3, 10, QChar(u'0'));
    addAsset(id, u"clipboard.text"_s, u"assets/clipboard/"_s + id + u".txt"_s, u"text/plain; charset=utf-8"_s,
             text.toUtf8());
    SessionEvent& change = record(CaptureChannel::clipboard, u"clipboard.changed"_s, {{u"contentKind"_s, u"text"_s}});
    change.assetRefs = {id};
    recordAction({.kind = u"copy"_s,
                  .status = u"observed"_s,
                  .trigger = u"pasteboard-change"_s,
                  .outputAssetRefs = {id},
                  .attributes = {{u"contentKind"_s, u"text"_s}, {u"clipboardEventRef"_s, uuidText(change.id)}}});
}

void Demonstration::press(const QString& action) {
    now_ += 2000;
    recordAction({.kind = action, .trigger = u"keyboard-shortcut"_s});
}

void Demonstration::mark() {
    now_ += 2000;
    const QString picture = takePicture();
    const QString crop = addAsset(u"focus-001-crop"_s, u"screen.crop"_s, u"assets/screens/crops/focus-001-crop.png"_s,
                                  u"image/png"_s, "\x89PNG\0crop"_ba);
    SessionEvent& event = record(CaptureChannel::focus, u"focus.point"_s, {{u"markerNumber"_s, 1}});
    event.assetRefs = {picture, crop};
    request_.assets.back().derivedFrom = {picture};
    request_.assets.back().sourceEventID = event.id;
}

VantleBundleBuildRequest Demonstration::finish() {
    now_ += 2000;
    addAsset(u"audio-original"_s, u"audio.original"_s, u"assets/audio/original.m4a"_s, u"audio/mp4"_s,
             "\0\0\0\x18"
             "ftypM4A sound"_ba);
    record(CaptureChannel::microphone, u"audio.recording.stopped"_s,
           {{u"relativePath"_s, u"assets/audio/original.m4a"_s}});
    for (const TranscriptSegment& segment : request_.transcript) {
        SessionEvent& event = record(CaptureChannel::transcription, u"speech.segment"_s,
                                     {{u"segmentID"_s, uuidText(segment.id)}, {u"text"_s, segment.text}});
        event.offsetMs = segment.startMs;
        event.contextRef.reset();
    }
    const QString picture = takePicture();
    record(CaptureChannel::application, u"session.stopped"_s, {{u"reason"_s, u"user"_s}}).assetRefs = {picture};
    request_.session.endedAt = request_.session.startedAt + std::chrono::milliseconds(now_);
    return request_;
}

SessionEvent& Demonstration::record(CaptureChannel source, const QString& type, JSONValue::Object payload) {
    request_.events.push_back({.id = newID(),
                               .seq = static_cast<qint64>(request_.events.size()) + 1,
                               .type = type,
                               .offsetMs = now_,
                               .source = source,
                               .payload = std::move(payload)});
    if (!request_.contexts.empty()) request_.events.back().contextRef = request_.contexts.back().id;
    return request_.events.back();
}

void Demonstration::recordAction(SemanticAction action) {
    action.id = uuidText(newID());
    action.targetLocatorRefs = idsOf(request_.contexts.back().targetLocators);
    action.evidenceAssetRefs = {takePicture()};
    record(CaptureChannel::interaction, SemanticAction::eventType, action.payload()).assetRefs =
        action.evidenceAssetRefs;
}

QString Demonstration::addAsset(const QString& id, const QString& kind, const QString& path, const QString& mimeType,
                                const QByteArray& content) {
    request_.assets.push_back({.id = id,
                               .kind = kind,
                               .sourcePath = folder_.write(u"session/"_s + path, content),
                               .relativePath = path,
                               .mimeType = mimeType,
                               .capturedAtMs = now_});
    return id;
}

QString Demonstration::takePicture() {
    const QString id =
        u"screen-frame-%1-display-%2"_s.arg(request_.assets.size() + 1, 3, 10, QChar(u'0')).arg(displayID);
    return addAsset(id, u"screen.canonical-frame"_s, u"assets/screens/keyframes/"_s + id + u".png"_s, u"image/png"_s,
                    "\x89PNG\0"_ba + id.toUtf8());
}

QUuid Demonstration::newID() { return QUuid::createUuidV5(QUuid(), QByteArray::number(++idCount_)); }
