#pragma once

#include <QString>

#include <exception>

/// Why the work bundle of this task can't be read, for the user. Where exactly its file is damaged tells them nothing;
/// they read what they can do.
QString messageAboutBundle(const QString& title, const std::exception_ptr& error);

/// For one that is undamaged, but not as this application writes it.
QString messageAboutStrangeBundle();
