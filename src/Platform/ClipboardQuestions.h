#pragma once

/// Keeps programs that have copied something and then don't answer, since they are busy or hang, from stopping our
/// windows. For the interface thread, once there is an application.
///
/// Qt asks the program that copied in the interface thread and waits 5 s for each answer: whenever anybody copies, for
/// every text field; whenever a field can be written in again; and several times when the user pastes. From this call
/// on
/// - Qt tells nobody when the clipboard changes, so no field asks. Whoever wants to know has a Clipboard;
/// - whatever Qt asks, also for the file dialog, reaches only a program that answers within 0.3 s. Another one has
///   nothing to paste until it does.
void limitClipboardQuestions();

/// When the user is about to paste, a program that is only slow has two seconds to answer.
void awaitCopiedContent();
