#pragma once

#include <QObject>
#include <QThread>

#include <functional>
#include <memory>
#include <optional>

class X11Clipboard;

/// Tells when somebody copies, and puts a text on the clipboard for other programs to paste.
///
/// What the clipboard holds comes from the program that copied it, which may be slow or hang: a ClipboardReader asks
/// for that in the background. Nothing here waits for another program, so every function answers within about a
/// millisecond; only the destructor may take up to a second, to leave the text to the desktop's clipboard manager. All
/// may be called from any thread. Pasting works while this object lives, even when the interface is busy.
class Clipboard final : public QObject {
    Q_OBJECT

  public:
    /// Throws X11ConnectionLost when there is no desktop, as all functions do once it has gone.
    Clipboard();
    ~Clipboard() override;

    /// How often the content has changed since this object was made: by any program, also by copying the same again.
    qint64 changeCount() const;

    /// How often somebody has copied. Office programs take the clipboard several times for one copy, and clipboard
    /// managers copy at once what they see: changes within a tenth of a second are one copy, as no person is faster.
    qint64 copyCount() const;

    /// Whether the present content was put on an empty clipboard. When the program that copied last has ended, or the
    /// screen was locked, clipboard managers put back what they remember.
    bool wasEmptyBefore() const;

    /// Makes this text the only content, unless anything was copied since the count was `expectedChangeCount`: nobody
    /// can copy between that comparison and the change. Gives the count after the change; nothing when the clipboard
    /// was left as it was, also because the text is too long.
    std::optional<qint64> write(const QString& text, std::optional<qint64> expectedChangeCount = {});
    /// The text that was written, as long as it is what other programs paste.
    std::optional<QString> writtenText() const;

  Q_SIGNALS:
    /// The count has moved. Comes from another thread.
    void changed();
    /// A program has got the written text, to paste it or to remember it. Comes from another thread.
    void wasRead(qint32 processIdentifier);

  private:
    /// A thread that ends with the object.
    struct Thread final : QThread {
        ~Thread() override {
            quit();
            wait();
        }
    };

    template <typename Function>
    auto inItsThread(Function function) const;

    QObject place_;  // where calls to the thread are sent
    std::unique_ptr<X11Clipboard> clipboard_;
    Thread thread_;
};
