#include "Support/QmlWindow.h"
#include "Support/ScreenReaderUser.h"
#include "Support/TestApplication.h"

using namespace Qt::StringLiterals;

TEST(ChooseApplicationView, AddsTheApplicationThatWasHeard) {
    const ScreenReaderUser user;
    const TemporaryFolder home;
    const TestApplication app(home);
    QmlWindow window("ChooseApplicationView { agents: window.agents; visible: true }",
                     {{u"agents"_s, QVariant::fromValue(app.model->agents())}});
    user.hears();

    for (const QChar letter : u"wri"_s) {  // however slow the machine is, there is no pause between them
        QKeyEvent key(QEvent::KeyPress, 0, {}, letter);
        QCoreApplication::sendEvent(QGuiApplication::focusWindow(), &key);
    }
    EXPECT_EQ(user.hearsSoon(), QStringList{u"Writer, 1 of 1"_s})
        << "and not the Browser, which the first letter has found";
    window.type(u"te"_s);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(user.hears(), QStringList()) << "it is still the same";
    window.press(Qt::Key_Return);
    const QVariantList agents = app.model->agents()->all();
    ASSERT_EQ(agents.size(), 1);
    EXPECT_EQ(agents[0].value<InstalledAgent>().name(), u"Writer"_s);
}

TEST(DesktopAgentsView, RemovesTheAgentBesideTheButton) {
    const TemporaryFolder home;
    const TestApplication app(home);
    InstalledAgents& agents = *app.model->agents();
    for (const QVariant& application : agents.addableApplications()) {
        agents.addCustomApplication(application.value<AddableApplication>().entryPath);
    }
    QmlWindow window("DesktopAgentsView { anchors.fill: parent; agents: window.agents }",
                     {{u"agents"_s, QVariant::fromValue(&agents)}});
    while (window.focused() != u"My Painter"_s) window.press(Qt::Key_Tab);
    window.press(Qt::Key_Tab);
    ASSERT_EQ(window.focused(), u"Remove"_s);
    window.press(Qt::Key_Return);
    QStringList names;
    for (const QVariant& agent : agents.all()) names += agent.value<InstalledAgent>().name();
    EXPECT_EQ(names, (QStringList{u"Browser"_s, u"Writer"_s}));
}

int main(int argc, char** argv) {
    // The system looks only once where applications lie.
    const TemporaryFolder applications;
    for (const char* const name : {"Browser", "My Painter", "Writer"}) {
        applications.write(QByteArray("applications/") + name + ".desktop",
                           QByteArray("[Desktop Entry]\nType=Application\nExec=sh\nName=") + name + '\n');
    }
    qputenv("XDG_DATA_DIRS", applications.path().toUtf8());
    return runSpokenWindowTests(argc, argv, ScreenReaderUser::arrives);
}
