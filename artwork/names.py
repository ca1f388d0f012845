"""What the program calls the pictures, and the pose that each of them shows."""
ACTIONS = "breathing", "blankStare", "adjustBadge", "inspectFolder", "yawn", "sleepy", "wake"

STILLS = {
    "OrvelCompanion": "Companion",
    "OrvelFirstMeetingPointing": "FirstMeetingPointing",
    **{f"OrvelMotion_{pose}": pose for pose in (
        *ACTIONS, "preparing", "permissionWait", "organizing", "completed", "failed",
        "settingsPermissions", "settingsGeneral", "settingsAgent", "settingsUpdates", "settingsTrash")},
    "OrvelNotebookOpening": "NotebookOpening",
    "OrvelNotebookWritingV2": "writing",
}
INDEXED = [name for name in STILLS if "Notebook" not in name]
RENAMED = {"OrvelIntroductionPosterV5": "IrvessaIntroductionPosterV1", "OrvelNotebookWritingV2": "IrvessaNotebookWritingV1"}


def persona_name(name, who):
    """The second persona's pictures bear her name, and two of them another version."""
    if who == "orvel":
        return name
    return RENAMED.get(name) or name.replace("Orvel", "Irvessa", 1)
