#include "Platform/GraphicsCard.h"

#include <QDir>
#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>

bool hasGraphicsCard() {
    // Spares most computers without one the tenth of a second that OpenGL takes to start.
    if (QDir(QStringLiteral("/dev/dri")).isEmpty(QDir::System)) return false;

    QOffscreenSurface surface;
    surface.create();
    QOpenGLContext context;
    if (!context.create() || !context.makeCurrent(&surface)) return false;
    const QByteArray renderer(reinterpret_cast<const char*>(context.functions()->glGetString(GL_RENDERER)));
    return !renderer.contains("llvmpipe") && !renderer.contains("softpipe");
}
