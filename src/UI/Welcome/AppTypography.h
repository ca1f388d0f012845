#pragma once

#include <QFont>
#include <QQmlEngine>

/// The handwriting on the whiteboard of the first meeting, and the fonts that were candidates for it. They come from
/// the application's own files and are known to this process only. For the interface thread.
class AppTypography final : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

  public:
    /// In the order of their letters, A to D. The first one is in use.
    enum WhiteboardFontCandidate { Wenkai, Xiaolai, Yozai, Marker };
    Q_ENUM(WhiteboardFontCandidate)

    /// For a text on the whiteboard; the system's font, in its own size, where the handwriting is missing.
    Q_INVOKABLE static QFont welcomeBoardFont(qreal size, bool isBold);

    Q_INVOKABLE static bool isLoaded(WhiteboardFontCandidate candidate);
    /// Whether there is another candidate than the font in use. Those lie in the folder FontPlayground beside the
    /// program, where the makers have put them.
    Q_INVOKABLE static bool hasChoice();
    /// The system's font when the candidate is missing.
    Q_INVOKABLE static QFont previewFont(WhiteboardFontCandidate candidate, qreal size, bool isBold);
};
