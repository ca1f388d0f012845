#include "Core/Files/FileDescriptor.h"

#include <unistd.h>

FileDescriptor::~FileDescriptor() {
    if (isOpen()) ::close(number_);
}
