#pragma once

#include <QtGlobal>

/// What is known of programs since somebody has first looked at one of their windows (AccessibleWindow).
namespace ProgramKinds {

/// Whether the program may end with all that is not saved in it when it is asked something while a click takes away
/// what the question is about, as office programs do under KDE. So look at it once, and not again until something has
/// happened. Answers at once, on any thread; false when nobody has looked at it yet.
bool bearsOneLookOnly(qint32 process);

/// Whether the program has to be asked which field of a dialog has the keyboard, since it may end when somebody listens
/// to it. True also when nobody has looked at it yet.
bool mustBeAskedForKeyboard(qint32 process);

/// Whether the program may go on for a while to tell of a button that has been pressed, where the menu lies that it has
/// opened over itself.
bool tellsLateOfMenus(qint32 process);

/// Whether the program tells screen readers nothing at all: some browsers listen to them only if they were there when
/// the browser was started.
bool tellsNothing(qint32 process);

/// Whether the accessibility service has ended while the program ran, and another has taken its place. No program looks
/// for that one before it is started again. What had ended before this process asked for the first time is not known.
bool hasLostService(qint32 process);

}  // namespace ProgramKinds
