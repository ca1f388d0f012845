#include "Platform/AlertSound.h"
#include "Platform/Linux/X11/X11Connection.h"

void playAlertSound() {
    ignoringErrors([] {
        const X11Connection& x = X11Connection::forQuestions();
        xcb_bell(x, 0);
        xcb_flush(x);
    });
}
