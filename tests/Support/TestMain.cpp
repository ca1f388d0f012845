#include "Core/Async/Background.h"

#include <QCoreApplication>

#include <gmock/gmock.h>

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    QCoreApplication application(argc, argv);
    return endBackgroundWork(RUN_ALL_TESTS());
}
