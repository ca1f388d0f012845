#pragma once

#include "UI/Welcome/AppTypography.h"

/// What is tried out in the font playground, until its window closes.
class WhiteboardFontPreviewSettings : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(AppTypography::WhiteboardFontCandidate font MEMBER font_ NOTIFY changed)
    Q_PROPERTY(double scale MEMBER scale_ NOTIFY changed)
    Q_PROPERTY(bool heavierHeadings MEMBER heavierHeadings_ NOTIFY changed)
    Q_PROPERTY(WhiteboardFontSample sample MEMBER sample_ NOTIFY changed)
    /// Shows the font in use in place of all that was chosen.
    Q_PROPERTY(bool showBaseline MEMBER showBaseline_ NOTIFY changed)

  public:
    enum class WhiteboardFontSample { Introduction, Permissions };
    Q_ENUM(WhiteboardFontSample)

    /// Tells the choice to whoever applies it to the first meeting.
    QString selectionText() const;
    /// Returns whether the clipboard has taken it.
    Q_INVOKABLE bool copySelection() const;

    Q_INVOKABLE static QString letter(AppTypography::WhiteboardFontCandidate font);
    Q_INVOKABLE static QString name(AppTypography::WhiteboardFontCandidate font);

  Q_SIGNALS:
    void changed();

  private:
    AppTypography::WhiteboardFontCandidate font_ = AppTypography::Wenkai;
    double scale_ = 0.95;
    bool heavierHeadings_ = false;
    WhiteboardFontSample sample_ = WhiteboardFontSample::Permissions;
    bool showBaseline_ = false;
};
