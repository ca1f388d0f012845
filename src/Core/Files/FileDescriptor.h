#pragma once

#include <utility>

/// Owns a number that the system gave for something open, and closes it.
class FileDescriptor {
  public:
    /// Takes what open() and the like returned; a negative number means that nothing is open.
    explicit FileDescriptor(int number = -1) : number_(number) {}
    FileDescriptor(FileDescriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    FileDescriptor& operator=(FileDescriptor&& other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    ~FileDescriptor();

    bool isOpen() const { return number_ >= 0; }
    int number() const { return number_; }
    /// Gives up ownership.
    int release() { return std::exchange(number_, -1); }

  private:
    int number_;
};
