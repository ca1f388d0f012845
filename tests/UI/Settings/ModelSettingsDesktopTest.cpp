#include "Style/UserHands.h"
#include "Support/HttpAnswer.h"
#include "Support/SecureServer.h"
#include "Support/TestApplication.h"
#include "UI/Windows.h"

#include <QGuiApplication>
#include <QProcess>
#include <QQuickItem>
#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;

namespace {

/// A home in which a model on this server was chosen before.
class HomeWithModel {
  public:
    explicit HomeWithModel(const QString& baseURL) {
        qputenv("XDG_DATA_HOME", home_.path().toUtf8());
        Settings settings(ApplicationFolders().settingsFile());
        ModelConfigurationStore(settings).save(
            {.selection = {.modelID = u"our-model"_s, .provider = LLMProvider::zhipu, .baseURL = baseURL}});
    }
    const TemporaryFolder& folder() const { return home_; }

  private:
    const TemporaryFolder home_;
};

class ModelSettingsDesktopTest : public testing::Test {
  protected:
    ModelSettingsDesktopTest() {
        app.apiKeys.keys[LLMAPIKeyScope{LLMProvider::zhipu, QUrl(server.address(u"/v1"_s))}.keychainAccount()] = u"k"_s;
        windows.openTaskLibrary();
        window = qobject_cast<QQuickWindow*>(QGuiApplication::topLevelWindows().value(0));
        waitUntil([this] { return window->isActive(); });
        windows.navigation().showSettings(OrvelWorkbenchNavigation::OrvelSettingsSection::Agent);
    }

    static QQuickItem* find(QQuickItem* item, const QString& beginning) {
        if (!item->isVisible()) return nullptr;
        if (item->property("text").toString().startsWith(beginning)) return item;
        for (QQuickItem* child : item->childItems()) {
            if (QQuickItem* found = find(child, beginning)) return found;
        }
        return nullptr;
    }
    bool isInSight(const QString& text) const {
        const QQuickItem* const item = find(window->contentItem(), text);
        const qreal top = item ? item->mapToScene({}).y() : -1;
        return top >= 0 && top + item->height() <= window->height();
    }
    void waitFor(const QString& beginning, std::source_location caller = std::source_location::current()) const {
        waitUntil([&] { return find(window->contentItem(), beginning); }, caller);
    }
    /// Until it has the keyboard and takes keys.
    void waitForQuestion(std::source_location caller = std::source_location::current()) const {
        waitFor(u"Allow text sharing with this AI?"_s, caller);
        waitFor(u"Recipient: localhost (GLM · 智谱-compatible API)\nAddress: "_s + server.address(u"/v1"_s), caller);
        const auto hasKeyboard = [this] {
            const QQuickItem* const item = window->activeFocusItem();
            return item && item->property("text") == u"Keep Materials Local"_s && !UserHands::shared().areKeysDropped();
        };
        waitUntil(hasKeyboard, caller);
    }
    static void xdotool(const QStringList& arguments) {
        QProcess process;
        process.start(u"xdotool"_s, arguments);
        waitUntil([&] { return process.state() == QProcess::NotRunning; });
    }
    /// The page may still be moving, and what is on it with it.
    void click(const QString& text, std::source_location caller = std::source_location::current()) const {
        waitFor(text, caller);
        const auto place = [&] {
            const QQuickItem* const item = find(window->contentItem(), text);
            return item ? item->mapToGlobal(QPointF(item->width() / 2, item->height() / 2)).toPoint() : QPoint();
        };
        QPoint pointer;
        while (pointer != place()) {
            pointer = place();
            xdotool({u"mousemove"_s, QString::number(pointer.x()), QString::number(pointer.y())});
        }
        xdotool({u"click"_s, u"1"_s});
    }

    SecureServer server;
    const HomeWithModel home{server.address(u"/v1"_s)};
    TestApplication app{home.folder()};
    QQmlEngine engine;
    Windows windows{engine, *app.model};
    QQuickWindow* window = nullptr;
};

}  // namespace

TEST_F(ModelSettingsDesktopTest, TriesOneModelOutAndChoosesAnother) {
    waitFor(u"our-model is configured."_s);
    find(window->contentItem(), u"Test Connection"_s)->forceActiveFocus(Qt::TabFocusReason);
    xdotool({u"key"_s, u"space"_s});
    waitForQuestion();
    xdotool({u"key"_s, u"Return"_s});
    waitFor(u"The connection test did not pass: Text sharing"_s);
    EXPECT_TRUE(server.requests().empty());
    waitUntil([this] {
        const QQuickItem* const item = window->activeFocusItem();
        return item && item->property("text") == u"Test Connection"_s;
    });

    server.answer(
        httpAnswer("200 OK", R"({"choices":[{"message":{"content":"{\"status\":\"ok\"}"},"finish_reason":"stop"}]})"));
    xdotool({u"key"_s, u"Return"_s});
    waitForQuestion();
    xdotool({u"key"_s, u"Tab"_s, u"Return"_s, u"space"_s});
    waitFor(u"our-model passed the connection test."_s);
    EXPECT_EQ(server.requests().size(), 1);
    click(u"Revoke AI Data Sharing Consent"_s);
    waitFor(u"AI text sharing has not been approved."_s);

    window->resize(window->minimumSize());
    windows.navigation().showBundles();
    waitUntil([this] { return !find(window->contentItem(), u"Save Key"_s); });
    windows.navigation().showApiKeyField();
    waitUntil([this] { return window->activeFocusItem()->property("echoMode").isValid(); });
    EXPECT_TRUE(isInSight(u"API Key"_s));
    EXPECT_TRUE(isInSight(u"Save Key"_s));
    const QQuickItem* const key = window->activeFocusItem();
    const auto typed = [&] { return key->property("length").toInt(); };
    xdotool({u"type"_s, u"for-our-model"_s});
    waitUntil([&] { return typed() == 13; });
    click(u"our-model"_s);
    click(u"OpenAI"_s);
    click(u"GPT-5.6 Sol"_s);
    waitFor(u"GPT-5.6 Sol"_s);
    EXPECT_EQ(typed(), 0) << "no key goes to another provider";
    EXPECT_FALSE(find(window->contentItem(), u"Save Key"_s)->isEnabled());
    EXPECT_FALSE(find(window->contentItem(), u"Remove Key"_s));

    windows.navigation().showApiKeyField();
    waitUntil([&] { return key->hasActiveFocus(); });
    Promise<> isStored;
    app.apiKeys.whileStoring = [&] { return isStored.future(); };
    xdotool({u"type"_s, u"secret"_s});
    xdotool({u"key"_s, u"Return"_s});
    waitUntil([this] { return app.model->languageModel()->isChangingLLMConfiguration(); });
    xdotool({u"type"_s, u"er"_s});
    waitUntil([&] { return typed() == 8; });
    isStored.resolve();
    waitFor(u"GPT-5.6 Sol was saved."_s);
    EXPECT_EQ(typed(), 8) << "what was typed meanwhile is not saved yet";
    xdotool({u"key"_s, u"ctrl+a"_s, u"BackSpace"_s});
    EXPECT_EQ(app.apiKeys.keys.size(), 1);
    EXPECT_EQ(app.apiKeys.keys.begin()->second, u"secret"_s);
    waitFor(u"Saved; enter a new key only to replace it"_s);

    click(u"Remove Key"_s);
    waitFor(u"The model selection and its"_s);
    EXPECT_TRUE(app.apiKeys.keys.empty());
}

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const QGuiApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
