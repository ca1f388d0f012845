#pragma once

#include "UI/Companion/OrvelCompanionContent.h"

/// What the character on the desktop tells of the application.
struct OrvelCompanionPresentation {
    struct Message {
        QUuid id;
        QString title;
        QString text;
        bool showsDesktopBubble = false;
    };

    bool hasResolvedInitialPresentation = false;
    bool isAwaitingTaskName = false;
    bool isPackaging = false;  ///< in the foreground
    bool isPreparing = false;
    bool isRecording = false;
    qint64 elapsedMilliseconds = 0;
    double packagingProgress = 0;
    std::optional<Message> notice;
    QUuid completion;  ///< the task that has just been made
    int missingPermissions = 0;

    /// In the words of the first character; nothing is dismissed.
    OrvelCompanionContent content() const;
};
