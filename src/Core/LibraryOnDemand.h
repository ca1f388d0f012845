#pragma once

#include <QLibrary>

/// A library that is loaded when its functions are first needed: with those that bring along many others, each start
/// would take noticeably longer.
class LibraryOnDemand {
  public:
    LibraryOnDemand(const QString& name, int version);

    /// Finds functions also in the libraries that this one needs. Throws Error when there is none.
    QFunctionPointer find(const char* name);

  private:
    QLibrary library_;
};

/// Declares a member with the name and the type of a function, for a class that has a `library_`.
#define FUNCTION_ON_DEMAND(name) \
    decltype(&::name) const name = reinterpret_cast<decltype(&::name)>(library_.find(#name))
