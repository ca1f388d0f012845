#pragma once

#include "Platform/RunningApplication.h"

#include <QImage>

#include <chrono>
#include <memory>
#include <stop_token>
#include <vector>

class X11SelectionReader;

/// Reads what the clipboard holds, by asking the program that copied it. Blocks: for a background thread.
///
/// The program may be slow, hang or never come to an end. All reading with one object together takes no longer than its
/// time limit, and ends early when a stop is requested; what has not arrived by then counts as not offered.
///
/// Another program may copy between two answers. To have them all from one copy, compare Clipboard::changeCount before
/// and after.
class ClipboardReader {
  public:
    /// In bytes; what is larger is not read.
    struct Limits {
        qsizetype text = 1 << 20;
        qsizetype picture = 1 << 20;
    };

    /// Throws X11ConnectionLost when there is no desktop, as all functions do once it has gone.
    ClipboardReader(std::chrono::milliseconds timeLimit, Limits limits, std::stop_token stop = {});
    ~ClipboardReader();

    /// The program that put the content there; nothing when the clipboard is empty.
    std::optional<RunningApplication> source() const;

    /// Whether a lock screen covers what was copied, so that nobody pastes it there; after that it comes back.
    bool isCoveredByLockScreen() const;

    /// The forms in which the content is offered, such as "image/png" or "x-kde-passwordManagerHint".
    const std::vector<QString>& types() const { return types_; }

    /// Files and folders of this machine as absolute paths, in their order.
    std::vector<QString> filePaths();
    /// Whether they are moved when somebody pastes them.
    bool hasCutFiles();
    /// A null image when there is none that can be read. Drawings made of shapes don't count.
    QImage image();
    std::optional<QString> text();
    /// The text in one of the offered forms.
    std::optional<QString> text(const QString& type);

    /// Whether a text or picture was so large that it was not read, nor anything after it.
    bool hadTooMuch() const;

  private:
    bool offers(const QString& type) const;

    const Limits limits_;
    std::unique_ptr<X11SelectionReader> selection_;
    std::vector<QString> types_;
};
