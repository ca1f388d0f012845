#include "Core/Async/Background.h"

#include <QCoreApplication>

#include <gmock/gmock.h>

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    qputenv("QT_MEDIA_BACKEND", "ffmpeg");  // what the application plays sound with
    QCoreApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}
