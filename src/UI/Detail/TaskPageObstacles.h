#pragma once

#include <QtQmlIntegration>

/// How things stand on the page of a task. Those who know a part say it: see TaskBundleChanges::set.
struct TaskPageState {
    // What the bundle allows
    QString readOnlyReason;  ///< empty when it can be changed
    bool canAddSupplements = false;
    bool canEditTexts = false;  ///< the task and its steps
    bool needsUpgrade = false;
    bool hasTaskDocument = false;
    QString missingWords;  ///< why no language model can organise it; empty when one can

    // What the user has done
    bool hasUnsavedChanges = false;
    bool hasEarlierChanges = false;  ///< kept from an earlier visit, neither taken up nor discarded yet
    QString textProblem;             ///< why the texts can't be saved

    // What is under way on the page
    bool isSaving = false;
    bool isBeingReplaced = false;  ///< the next version is being read, and then it takes the place of this one
    bool isRecordingNarration = false;
    bool isCapturingScreenshot = false;

    // What the application does
    bool isOrganizing = false;  ///< a language model works on this task
    bool isRecording = false;
    bool isPackaging = false;       ///< a recording becomes a work bundle
    bool isSavingRevision = false;  ///< of any task, also for a new name: this page may be replaced
    bool canChangeLibrary = true;
};

/// Why the user can't do something on the page of a task now. An empty text means that it can be done.
struct TaskPageObstacles {
    Q_GADGET
    Q_PROPERTY(QString writing MEMBER writing)
    Q_PROPERTY(QString change MEMBER change)
    Q_PROPERTY(QString addition MEMBER addition)
    Q_PROPERTY(QString narration MEMBER narration)
    Q_PROPERTY(QString screenshot MEMBER screenshot)
    Q_PROPERTY(QString saving MEMBER saving)
    Q_PROPERTY(QString discarding MEMBER discarding)
    Q_PROPERTY(QString upgrade MEMBER upgrade)
    Q_PROPERTY(QString organizing MEMBER organizing)
    Q_PROPERTY(QString renaming MEMBER renaming)

  public:
    static TaskPageObstacles of(const TaskPageState& page);

    QString writing;     ///< in the texts; what is written while a version is saved belongs to the next one
    QString change;      ///< of what is in the bundle
    QString addition;    ///< of files
    QString narration;   ///< to record a spoken note
    QString screenshot;  ///< to take a picture of the screen
    QString saving;
    QString discarding;
    QString upgrade;
    QString organizing;  ///< by a language model
    QString renaming;

    bool operator==(const TaskPageObstacles&) const = default;
};
