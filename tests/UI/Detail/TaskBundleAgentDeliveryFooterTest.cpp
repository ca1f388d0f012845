#include "Support/QmlWindow.h"
#include "Support/TestApplication.h"

TEST(TaskBundleAgentDeliveryFooter, CopiesOnlyWhatIsSavedAndReady) {
    const TemporaryFolder home;
    const TestApplication app(home);
    const std::pair<QByteArray, bool> cases[] = {
        {"", true},
        {"hasUnsavedChanges: true", false},
        {"hasEarlierChanges: true", false},
        {"isBusy: true", false},
        {"isContentReady: false", false},
    };
    for (const auto& [page, canCopy] : cases) {
        const QmlWindow window(
            "TaskBundleAgentDeliveryFooter { objectName: 'footer'; width: 800; model: window.app; "
            "taskID: window.task; " +
                page + "}",
            {{QStringLiteral("app"), QVariant::fromValue(app.model.get())},
             {QStringLiteral("task"), QUuid::createUuid()}});
        EXPECT_EQ(window.find(QStringLiteral("footer"))->property("canCopy").toBool(), canCopy) << page.toStdString();
    }
}

int main(int argc, char** argv) { return runWindowTests(argc, argv); }
