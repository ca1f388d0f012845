#include "Core/ErrorReport.h"
#include "Core/Files/FileError.h"
#include "Core/Json/JsonText.h"

#include <QLoggingCategory>

#include <cerrno>
#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QString logged(const std::exception_ptr& error) {
    static QString text;
    text.clear();
    const auto before = qInstallMessageHandler([](auto, const auto&, const QString& line) { text += line; });
    logError(error);
    qInstallMessageHandler(before);
    return text;
}

}  // namespace

TEST(ErrorReport, TheLogSaysWhatFailedAndNamesNoFile) {
    const QString path = u"/home/anna/Salaries.ods"_s;
    EXPECT_EQ(logged(std::make_exception_ptr(FileError(FileError::Task::write, path, ENOSPC))),
              u"Unexpected failure: FileError: write, ENOSPC"_s);
    EXPECT_EQ(logged(std::make_exception_ptr(FileError(FileError::Task::read, path, FileError::Kind::unsafe))),
              u"Unexpected failure: FileError: read, unsafe"_s);
    EXPECT_EQ(logged(std::make_exception_ptr(std::runtime_error("Salaries.ods"))),
              u"Unexpected failure: std::runtime_error"_s);
    EXPECT_EQ(logged(std::make_exception_ptr(CancelledError())), QString());
}

TEST(ErrorReport, WhatOnlyDevelopersUnderstandIsForTheLog) {
    const auto screen = std::make_exception_ptr(InternalError(u"Pictures with 8 bits per pixel are not supported."_s));
    EXPECT_EQ(logged(screen),
              u"Unexpected failure: InternalError: Pictures with 8 bits per pixel are not supported."_s);
    EXPECT_FALSE(messageOf(screen).contains(u"pixel"_s));
    EXPECT_EQ(logged(std::make_exception_ptr(JsonError(u"anna: is not text"_s))), u"Unexpected failure: JsonError"_s);
    EXPECT_FALSE(messageOf(std::make_exception_ptr(std::bad_alloc())).contains(u"alloc"_s));
}
