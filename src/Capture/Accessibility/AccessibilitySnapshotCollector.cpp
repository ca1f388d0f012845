#include "Capture/Accessibility/AccessibilitySnapshotCollector.h"

#include "Capture/Accessibility/SurroundedCells.h"
#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Core/Files/Folders.h"
#include "Core/Files/OutputFile.h"
#include "Core/Files/Paths.h"
#include "Core/Json/JsonRecord.h"
#include "Core/Text/Characters.h"

using namespace Qt::StringLiterals;

namespace {

const QString tableCell = u"table cell"_s;

struct SnapshotEnvelope {
    QString schema = u"accessibility.snapshot.v2"_s;
    qint32 processIdentifier = 0;
    std::optional<QString> bundleIdentifier;
    AccessibilityReadPolicy policy;  ///< tells where the tree was cut
    AccessibilityNodeSnapshot node;

    void describe(JsonMembers& json) {
        json.member("schema", schema);
        json.member("processIdentifier", processIdentifier);
        json.member("bundleIdentifier", bundleIdentifier);
        json.member("policy", policy);
        json.member("node", node);
    }
};

AccessibilityCaptureOutcome nothing(AccessibilityReadStatus status, const QString& reason,
                                    AccessibilityCaptureOutcome outcome = {}) {
    outcome.status = status;
    outcome.detail = reason;
    return outcome;
}

AccessibilityCaptureOutcome excluded() {
    return nothing(AccessibilityReadStatus::blocked, u"privacy-excluded-application"_s);
}

}  // namespace

AccessibilitySnapshotCollector::AccessibilitySnapshotCollector(Clock& clock,
                                                               std::shared_ptr<const RunningApplications> applications,
                                                               std::shared_ptr<const QuestionTime> time)
    : applications_(std::move(applications)),
      reader_(clock, *applications_, AccessibilityReadPolicy::current, std::move(time)) {}

/// The application of the marker, as long as the user works in it.
std::optional<RunningApplication> AccessibilitySnapshotCollector::frontmost(const FocusCaptureOrigin& origin) const {
    auto application = applications_->frontmost();
    if (application && application->processIdentifier != origin.processIdentifier) application.reset();
    return application;
}

/// The window at this place, unless the user works in it. A menu belongs to the window that it lies on.
std::optional<DesktopWindow> AccessibilitySnapshotCollector::otherWindowAt(QPointF point) const {
    auto window = applications_->windowAt(point.toPoint());
    const auto front = applications_->frontmostWindow();
    if (window && front && window->processIdentifier == front->processIdentifier) {
        if (window->id == front->id || !window->isManaged) window.reset();
    }
    return window;
}

Async<AccessibilityCaptureOutcome> AccessibilitySnapshotCollector::capture(MarkedPlace place,
                                                                           CaptureSessionContext context,
                                                                           QUuid sourceEventID,
                                                                           FocusCaptureOrigin origin) {
    const RunningApplication known{.processIdentifier = origin.processIdentifier,
                                   .bundleIdentifier = origin.bundleIdentifier};
    const auto application = frontmost(origin);
    if (CapturePrivacyPolicy::isExcluded(application.value_or(known)) || CapturePrivacyPolicy::isExcluded(known)) {
        co_return excluded();
    }
    if (!application) {
        co_return nothing(AccessibilityReadStatus::unavailable, u"focus-origin-application-changed-before-ax-read"_s);
    }

    const auto other = otherWindowAt(place.point);
    const RunningApplication marked = other ? applications_->ownerOf(*other) : known;
    if (CapturePrivacyPolicy::isExcluded(marked)) co_return excluded();
    AccessibilityCaptureOutcome outcome;
    if (other) {
        outcome.window = Text::firstCharacters(other->title.forRecording(), reader_.policy().maximumStringLength);
        outcome.application = marked.localizedName;
    }

    auto read = co_await reader_.readElement(marked.processIdentifier, place.point);
    if (!frontmost(origin)) {
        co_return nothing(AccessibilityReadStatus::unavailable, u"focus-origin-application-changed-during-ax-read"_s,
                          outcome);
    }
    if (const auto* failure = std::get_if<AccessibilityReadFailure>(&read)) {
        co_return nothing(failure->status, failure->reason, outcome);
    }
    auto& element = std::get<AccessibilityNodeSnapshot>(read);
    outcome.role = element.role;
    outcome.name = co_await nameOf(element, place.surrounded, marked.processIdentifier);
    co_return keep(std::move(element), marked, context, sourceEventID, std::move(outcome));
}

/// Writes the document, and completes the outcome with it or with the reason why there is none.
AccessibilityCaptureOutcome AccessibilitySnapshotCollector::keep(AccessibilityNodeSnapshot element,
                                                                 const RunningApplication& program,
                                                                 const CaptureSessionContext& context,
                                                                 QUuid sourceEventID,
                                                                 AccessibilityCaptureOutcome outcome) {
    const QString name = u"focus-%1"_s.arg(++index_, 3, 10, QChar(u'0'));
    const QString relativePath = u"assets/ax/%1.json"_s.arg(name);
    CapturedAsset asset{
        .id = u"ax-"_s + name,
        .kind = u"accessibility.local-snapshot"_s,
        .sourcePath = context.workingDirectory + u'/' + relativePath,
        .relativePath = relativePath,
        .mimeType = u"application/json"_s,
        .capturedAtMs = context.clock->offsetMilliseconds(),
        .sourceEventID = sourceEventID,
    };
    const SnapshotEnvelope document{
        .processIdentifier = program.processIdentifier,
        .bundleIdentifier = program.bundleIdentifier,
        .policy = reader_.policy(),
        .node = std::move(element),
    };
    try {
        Files::ensureFolder(Paths::parent(asset.sourcePath));
        Files::write(asset.sourcePath, writeJson(toJson(document), JsonStyle::indented), Storage::temporary);
    } catch (const Error& error) {
        return nothing(AccessibilityReadStatus::unavailable, u"ax-snapshot-write-failed:"_s + error.message(),
                       std::move(outcome));
    }
    assets_.push_back(asset);
    outcome.asset = std::move(asset);
    outcome.status = AccessibilityReadStatus::ok;
    return outcome;
}

/// Its label, or the range of all surrounded cells when it is one of them.
Async<std::optional<QString>> AccessibilitySnapshotCollector::nameOf(const AccessibilityNodeSnapshot& element,
                                                                     QRectF surrounded, qint32 process) {
    if (surrounded.isEmpty() || element.role != tableCell) co_return element.label();
    co_return co_await surroundedCells(surrounded, element, process);
}

/// Nothing rather than one of many.
Async<std::optional<QString>> AccessibilitySnapshotCollector::surroundedCells(QRectF area,
                                                                              const AccessibilityNodeSnapshot& middle,
                                                                              qint32 process) {
    const auto cellOf = [](const AccessibilityNodeSnapshot& node) -> std::optional<SurroundedCells::Cell> {
        if (node.role != tableCell || !node.label() || !node.frame) return std::nullopt;
        return SurroundedCells::Cell{*node.label(),
                                     QRectF(node.frame->x, node.frame->y, node.frame->width, node.frame->height)};
    };
    const auto cell = cellOf(middle);
    if (!cell) co_return std::nullopt;
    co_return co_await SurroundedCells::range(
        area, *cell, [this, process, cellOf](QPointF point) -> Async<std::optional<SurroundedCells::Cell>> {
            const auto read = co_await reader_.readElement(process, point);
            const auto* const node = std::get_if<AccessibilityNodeSnapshot>(&read);
            co_return node ? cellOf(*node) : std::nullopt;
        });
}
