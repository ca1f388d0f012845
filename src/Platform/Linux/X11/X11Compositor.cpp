#include "Platform/Compositor.h"
#include "Platform/Linux/X11/X11Windows.h"

bool hasCompositor() { return X11Windows::hasCompositor(X11Connection::forQuestions()); }
