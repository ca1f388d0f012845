#pragma once

/// Screen readers call the application by the name of its character, not by the identifier that the desktop knows it
/// by. Called by `main` before there is a QApplication.
void nameApplicationForScreenReaders();
