#pragma once

#include "App/Library/WorkbenchSelection.h"
#include "Core/Models/Jobs/BackgroundWorkJob.h"

/// How far a recording is on its way to a work bundle, and what the user can do about it.
struct PackagingStatus {
    Q_GADGET
    Q_PROPERTY(QUuid id MEMBER id)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString date MEMBER date)
    Q_PROPERTY(QString length MEMBER length)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(bool isActive MEMBER isActive)
    Q_PROPERTY(bool isTranscribing MEMBER isTranscribing)
    Q_PROPERTY(bool isFailed MEMBER isFailed)
    Q_PROPERTY(bool canResume MEMBER canResume)
    Q_PROPERTY(bool canKeepMaterials MEMBER canKeepMaterials)
    Q_PROPERTY(QVariantList screenshots MEMBER screenshots)
    Q_PROPERTY(QVariantList recordings MEMBER recordings)

  public:
    /// `message` and `progress` belong to the job that is in hand, which may be another one.
    static PackagingStatus of(const InitialWorkBundlePreview& recording, const BackgroundWorkJob* job,
                              const QString& message, double progress);

    QUuid id;
    QString title;
    QString date;
    QString length;
    QString message;
    double progress = 0;  ///< from 0 to 1
    bool isActive = false;
    bool isTranscribing = false;
    bool isFailed = false;
    bool canResume = false;
    bool canKeepMaterials = false;  ///< go on without the missing part of the transcript
    QVariantList screenshots;       ///< each with its `source` and, when it is known, the time `capturedAt`
    QVariantList recordings;        ///< each with its `source` and `name`

    bool operator==(const PackagingStatus&) const = default;
};
