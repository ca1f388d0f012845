#include "Capture/Accessibility/AccessibilitySnapshotReader.h"

#include "Capture/Accessibility/SystemAccessibilitySnapshotBackend.h"

using namespace Qt::StringLiterals;
using namespace SystemAccessibilitySnapshotBackend;
using Policy = AccessibilityReadPolicy;

AccessibilitySnapshotReader::AccessibilitySnapshotReader(Clock& clock, const RunningApplications& applications,
                                                         AccessibilityReadPolicy policy,
                                                         std::shared_ptr<const QuestionTime> time)
    : applications_(applications),
      policy_(std::move(policy)),
      time_(std::move(time)),
      executor_(clock, policy_.operationTimeoutMs) {}

/// When no answer comes in time, the result says so, or is nothing.
template <typename Read, typename Result>
Async<Result> AccessibilitySnapshotReader::ask(Read read) {
    Result late{};
    if constexpr (std::is_constructible_v<Result, AccessibilityReadFailure>) {
        late = AccessibilityReadFailure::deadlineExceeded();
    }
    if (!mayAsk()) co_return late;
    const QDeadlineTimer deadline(policy_.operationTimeoutMs);
    co_return co_await executor_.run(
        [read = std::move(read), policy = policy_, deadline] { return read(policy, deadline); }, std::move(late));
}

Async<AccessibilityReadResult<AccessibilityNodeSnapshot>> AccessibilitySnapshotReader::readElement(
    qint32 processIdentifier, QPointF at) {
    const QPoint place = at.toPoint();
    const auto window = applications_.windowAt(place);
    if (!window || window->processIdentifier != processIdentifier) {
        co_return AccessibilityReadFailure{.reason = u"focus-owner-changed"_s};
    }
    co_return co_await readElement(*window, place);
}

Async<AccessibilityReadResult<AccessibilityNodeSnapshot>> AccessibilitySnapshotReader::readElement(DesktopWindow window,
                                                                                                   QPoint place) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return readElementBlocking(window, place, policy, deadline);
    });
}

Async<AccessibilityReadResult<AccessibilityNodeSnapshot>> AccessibilitySnapshotReader::readPressedItem(
    DesktopWindow window, QPoint place) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return readPressedItemBlocking(window, place, policy, deadline);
    });
}

Async<std::optional<QString>> AccessibilitySnapshotReader::readPressedFile(DesktopWindow window) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return readPressedFileBlocking(window, policy, deadline);
    });
}

Async<AccessibilityReadResult<AccessibilityFieldSnapshot>> AccessibilitySnapshotReader::readField(
    DesktopWindow window, AccessibleElement element, std::optional<AccessibleElement> box) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return readFieldBlocking(window, element, box, policy, deadline);
    });
}

Async<bool> AccessibilitySnapshotReader::isClosed(DesktopWindow window, OpenTab tab) {
    return ask(
        [=](const Policy& policy, QDeadlineTimer deadline) { return isClosedBlocking(window, tab, policy, deadline); });
}

Async<bool> AccessibilitySnapshotReader::isOpenedList(DesktopWindow window, AccessibleElement part, QPoint clicked) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return isOpenedListBlocking(window, part, clicked, policy, deadline);
    });
}

Async<AccessibilityReadResult<AccessibilityFieldSnapshot>> AccessibilitySnapshotReader::readFieldWithKeyboard(
    DesktopWindow window) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return readFieldWithKeyboardBlocking(window, policy, deadline);
    });
}

Async<AccessibilityReadResult<AccessibilityNodeSnapshot>> AccessibilitySnapshotReader::readCursor(
    DesktopWindow window, std::optional<QPoint> clicked, QString near) {
    return ask([=](const Policy& policy, QDeadlineTimer deadline) {
        return readCursorBlocking(window, clicked, near, policy, deadline);
    });
}

Async<AccessibilityReadResult<AccessibilityWindowSnapshot>> AccessibilitySnapshotReader::readFocusedWindow(
    qint32 processIdentifier) {
    const auto window = applications_.frontmostWindow();
    if (!window || window->processIdentifier != processIdentifier) {
        co_return AccessibilityReadFailure{.reason = u"focused-window-unavailable"_s};
    }
    co_return co_await readWindow(*window);
}

Async<AccessibilityReadResult<AccessibilityWindowSnapshot>> AccessibilitySnapshotReader::readWindow(
    DesktopWindow window) {
    return ask([=, documents = documents_](const Policy& policy, QDeadlineTimer deadline) {
        return readFocusedWindowBlocking(window, *documents, policy, deadline);
    });
}
