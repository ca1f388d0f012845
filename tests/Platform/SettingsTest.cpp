#include "Core/Files/FileError.h"
#include "Core/Text/AppText.h"
#include "Platform/Settings.h"
#include "Support/FailureText.h"
#include "Support/FullDisk.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace {

const QString key = QStringLiteral("brivanta.sample.v1");

}  // namespace

TEST(Settings, KeepEveryKindOfValueAsItIs) {
    const TemporaryFolder folder;
    const QString path = folder.path("settings.json");
    const QByteArray bytes("\0\xff{}", 4);
    {
        Settings settings(path);
        settings.set(QStringLiteral("flag"), true);
        settings.set(QStringLiteral("number"), 9007199254740993);
        settings.set(QStringLiteral("text"), QStringLiteral("岚序 \"1\""));
        settings.set(QStringLiteral("bytes"), bytes);
        settings.set(QStringLiteral("gone"), 1);
        settings.remove(QStringLiteral("gone"));
    }
    const Settings settings(path);
    EXPECT_EQ(settings.value<bool>(QStringLiteral("flag")), true);
    EXPECT_EQ(settings.value<qint64>(QStringLiteral("number")), 9007199254740993);
    EXPECT_EQ(settings.value<QString>(QStringLiteral("text")), QStringLiteral("岚序 \"1\""));
    EXPECT_EQ(settings.value<QByteArray>(QStringLiteral("bytes")), bytes);
    EXPECT_FALSE(settings.value<qint64>(QStringLiteral("gone")));
    EXPECT_FALSE(settings.value<qint64>(QStringLiteral("flag")));
    EXPECT_FALSE(settings.value<QString>(QStringLiteral("bytes")));
    EXPECT_EQ(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
}

TEST(Settings, TellOfRealChangesOnly) {
    const TemporaryFolder folder;
    Settings settings(folder.path("settings.json"));
    QStringList changes;
    QObject::connect(&settings, &Settings::changed, [&](const QString& changed) { changes.append(changed); });
    settings.remove(key);
    settings.set(key, 1);
    settings.set(key, 1);
    settings.set(key, true);
    settings.remove(key);
    EXPECT_EQ(changes, QStringList({key, key, key}));
}

TEST(Settings, KeepTheOldValueWhenTheDiskRefuses) {
    const TemporaryFolder folder;
    Settings settings(folder.path("settings.json"));
    settings.set(key, 1);
    QFile::remove(folder.path("settings.json"));
    folder.makeFolder("settings.json");
    EXPECT_THROW(settings.set(key, 2), FileError);
    EXPECT_EQ(settings.value<qint64>(key), 1);
    EXPECT_THROW(Settings(folder.path("settings.json")), FileError);
}

TEST(Settings, AnswerWhileTheyTellThatAChangeCantBeStored) {
    const TemporaryFolder folder;
    Settings settings(folder.path("settings.json"));
    settings.set(key, QStringLiteral("zh"));
    // As texts in the user's language are made, of which the failure needs one.
    AppText::readFrom(
        {.preferredLanguages = [&] { return QStringList(settings.value<QString>(key).value_or(QString())); }});
    const auto restore = qScopeGuard([] { AppText::readFrom({}); });
    withFilesLimitedTo(0, [&] {
        const QString reason = failureTextOf([&] { settings.set(key, QStringLiteral("en")); });
        EXPECT_TRUE(reason.startsWith(u"无法保存")) << reason.toStdString();
    });
    settings.set(key, QStringLiteral("en"));
}

TEST(Settings, SetADamagedFileAside) {
    const TemporaryFolder folder;
    folder.write("settings.json", "{\"brivanta");
    Settings settings(folder.path("settings.json"));
    settings.set(key, 1);
    EXPECT_EQ(folder.read("settings.json.damaged"), "{\"brivanta");
    EXPECT_EQ(Settings(folder.path("settings.json")).value<qint64>(key), 1);
}

TEST(Settings, KeepWhatCanStillBeReadOfADamagedFile) {
    const TemporaryFolder folder;
    const QString path = folder.path("settings.json");
    {
        Settings settings(path);
        settings.set(QStringLiteral("a.flag"), true);
        settings.set(QStringLiteral("b.bytes"), QByteArray("{\"a\": 1}"));
        settings.set(QStringLiteral("c.text"), QStringLiteral("岚序 \"c.flag\": true,\n{"));
        settings.set(QStringLiteral("d.number"), 1234);
        EXPECT_FALSE(settings.damagedFile());
    }
    const QByteArray whole = folder.read("settings.json");
    struct Case {
        const char* name;
        QByteArray text;
        bool hasText;
        bool hasNumber;
    };
    const Case cases[] = {
        {"cut in a number", whole.first(whole.indexOf("34")), true, false},
        {"a word in the middle", QByteArray(whole).replace("\"c.text\"", "oops"), false, true},
        {"no end", whole.chopped(1), true, true},
    };
    for (const auto& [name, text, hasText, hasNumber] : cases) {
        SCOPED_TRACE(name);
        folder.write("settings.json", text);
        const Settings settings(path);
        EXPECT_EQ(settings.damagedFile(), u"settings.json.damaged");
        EXPECT_EQ(settings.value<bool>(QStringLiteral("a.flag")), true);
        EXPECT_EQ(settings.value<QByteArray>(QStringLiteral("b.bytes")), "{\"a\": 1}");
        EXPECT_EQ(settings.value<QString>(QStringLiteral("c.text")).has_value(), hasText);
        EXPECT_EQ(settings.value<qint64>(QStringLiteral("d.number")).has_value(), hasNumber);
        EXPECT_FALSE(settings.value<bool>(QStringLiteral("c.flag")));
        EXPECT_FALSE(Settings(path).damagedFile()) << "it is told once";
    }
}

TEST(Settings, ReadNoMoreOfADamagedFileThanTheyCanHave) {
    const TemporaryFolder folder;
    const QByteArray whole = "{\n\"a.flag\": true" + QByteArray(20 << 20, '\n') + "}";
    folder.write("settings.json", whole);
    const Settings settings(folder.path("settings.json"));
    EXPECT_EQ(settings.value<bool>(QStringLiteral("a.flag")), true);
    EXPECT_EQ(folder.read("settings.json.damaged"), whole);
    EXPECT_LT(folder.read("settings.json").size(), 100);
}
