#include "Capture/Accessibility/AccessibilitySnapshotReader.h"
#include "Capture/Accessibility/SystemAccessibilitySnapshotBackend.h"
#include "Core/Json/JsonRecord.h"
#include "Support/DescribedWindow.h"
#include "Support/FormWindow.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::HasSubstr;
using testing::Not;

class AccessibilitySnapshotReaderTest : public testing::Test {
  protected:
    using Node = AccessibilityNodeSnapshot;
    using Window = AccessibilityWindowSnapshot;

    AccessibilityReadResult<Node> read(const Program& program, QPoint place) {
        return runAsync(reader.readElement(program.pid(), place));
    }
    /// A program that has just started needs a while until it answers, and its window may still find its place.
    Node readWhenReady(const Program& program, const std::function<QPoint()>& place) {
        AccessibilityReadResult<Node> result;
        try {
            waitUntil([&] {
                result = read(program, place());
                return std::holds_alternative<Node>(result);
            });
        } catch (const std::runtime_error&) {
            ADD_FAILURE() << std::get<AccessibilityReadFailure>(result).reason.toStdString();
            throw;
        }
        return std::get<Node>(std::move(result));
    }
    Node readWhenReady(const FormWindow& form, FormWindow::Row row) {
        return readWhenReady(form.program, [&] { return form.placeOf(row); });
    }

    /// The usual policy on a computer that may be busy with other tests.
    static AccessibilityReadPolicy patient() {
        AccessibilityReadPolicy policy = AccessibilityReadPolicy::current;
        policy.messageTimeoutMs = 5000;
        policy.operationTimeoutMs = 20000;
        return policy;
    }

    SystemClock clock;
    const RunningApplications applications;
    AccessibilitySnapshotReader reader{clock, applications, patient(), std::make_shared<QuestionTime>(clock)};
};

TEST_F(AccessibilitySnapshotReaderTest, DescribesControlsAndNotWhatTheyContain) {
    const FormWindow form(applications);
    const struct {
        FormWindow::Row row;
        QString role;
        std::optional<QString> title;
        std::optional<QString> description;
        std::size_t children;
    } expectations[] = {
        {FormWindow::button, u"push button"_s, u"Send"_s, u"Sends the order"_s, 0},
        {FormWindow::text, u"label"_s, std::nullopt, std::nullopt, 0},
        {FormWindow::field, u"text"_s, std::nullopt, u"Customer"_s, 0},
        {FormWindow::password, u"password text"_s, std::nullopt, u"secure-field"_s, 0},
        {FormWindow::group, u"panel"_s, u"Sizes"_s, std::nullopt, 12},
    };
    for (const auto& expected : expectations) {
        SCOPED_TRACE(expected.row);
        const Node node = readWhenReady(form, expected.row);
        EXPECT_EQ(node.role, expected.role);
        EXPECT_EQ(node.title, expected.title);
        EXPECT_EQ(node.description, expected.description);
        EXPECT_EQ(node.isSecure, expected.row == FormWindow::password);
        EXPECT_EQ(node.subrole, node.isSecure ? std::optional(u"AXSecureTextField"_s) : std::nullopt);
        EXPECT_EQ(node.children.size(), expected.children);
        for (const Node& child : node.children) EXPECT_TRUE(child.children.empty());
        ASSERT_TRUE(node.frame);
        EXPECT_TRUE(QRectF(node.frame->x, node.frame->y, node.frame->width, node.frame->height)
                        .contains(form.placeOf(expected.row)));
        EXPECT_EQ(node.frame->height, 50);
        EXPECT_THAT(writeJson(toJson(node)).toStdString(), Not(HasSubstr("secret")));
    }
    EXPECT_THAT(readWhenReady(form, FormWindow::button).actions, testing::ElementsAre(u"Press"_s, u"SetFocus"_s));
}

/// Pages make buttons and links of anything, and name themselves by their titles.
TEST_F(AccessibilitySnapshotReaderTest, KeepsNeitherSecretsNorIconsInTheNamesOfThings) {
    constexpr int button = 43, link = 88, page = 95, staticText = 116;
    const struct {
        int role;
        QString name;
        std::optional<QString> title;
    } cases[] = {
        {button, u"Copy IBAN DE89370400440532013000"_s, u"Copy IBAN […]"_s},
        {link, u"Your verification code is 771204"_s, u"Your […]"_s},
        {page, u"Password: Sommer2026! - Vault"_s, u"[…] - Vault"_s},
        {staticText, u"Password: Sommer2026!"_s, std::nullopt},
        {button, u"\uF011 Logout"_s, u"Logout"_s},
        {button, u"\uF054 \U000F0142"_s, std::nullopt},
    };
    for (const auto& [role, name, title] : cases) {
        const DescribedWindow program({
            {u"window"_s, QJsonObject{{u"inside"_s, u"element"_s}}},
            {u"element"_s, QJsonObject{{u"role"_s, role}, {u"name"_s, name}, {u"text"_s, name}}},
        });
        const auto element = SystemAccessibilitySnapshotBackend::readElementBlocking(program.shown(), {100, 100},
                                                                                     patient(), QDeadlineTimer(60'000));
        EXPECT_EQ(std::get<Node>(element).title, title) << name.toStdString();
    }
}

TEST_F(AccessibilitySnapshotReaderTest, DoesNotWaitForAProgramThatHangs) {
    const FormWindow form(applications);
    readWhenReady(form, FormWindow::button);
    const QPoint place = form.placeOf(FormWindow::button);
    form.program.hang();

    AccessibilitySnapshotReader hurried(clock, applications, AccessibilityReadPolicy::current,
                                        std::make_shared<QuestionTime>(clock));
    AsyncScope scope;
    auto first = scope.run(hurried.readElement(form.program.pid(), place));
    auto second = scope.run(hurried.readFocusedWindow(form.program.pid()));
    EXPECT_EQ(std::get<AccessibilityReadFailure>(runAsync(std::move(second))),
              AccessibilityReadFailure::deadlineExceeded())
        << "one read at a time";
    const AccessibilityReadFailure silent{AccessibilityReadStatus::timeout,
                                          u"no-element-at-focus-point:ax-error--25204"_s, -25204};
    EXPECT_EQ(std::get<AccessibilityReadFailure>(runAsync(std::move(first))), silent);
    EXPECT_EQ(std::get<AccessibilityReadFailure>(runAsync(hurried.readFocusedWindow(form.program.pid()))).reason,
              u"focused-window-unavailable:ax-error--25204");

    form.program.resume();
    EXPECT_EQ(readWhenReady(form, FormWindow::button).title, u"Send");
}

TEST_F(AccessibilitySnapshotReaderTest, FindsTheAddressOfAWebPage) {
    QProcess server;
    server.start(u"perl"_s, {u"-MIO::Socket::INET"_s, u"-e"_s,
                             uR"(
        $| = 1;
        $server = IO::Socket::INET->new(Listen => 9, LocalAddr => "127.0.0.1");
        print $server->sockport, "\n";
        while ($client = $server->accept) {
            while (<$client>) { last if /^\r/ }
            print $client "HTTP/1.0 200 OK\r\nContent-Type: text/html\r\n\r\n",
                "<title>Shop</title><body style='margin: 0'><button style='width: 100%; height: 100vh'>Buy</button>";
            close $client;
        }
    )"_s});
    ASSERT_TRUE(server.waitForReadyRead());
    const QString address = u"http://127.0.0.1:%1/a%41b?q=~"_s.arg(QString::fromLatin1(server.readLine().trimmed()));
    const Program browser(applications, u"Browser"_s, u"zenity"_s,
                          {u"--text-info"_s, u"--html"_s, u"--title=Browser"_s, u"--url="_s + address});

    std::optional<Window> window;
    waitUntil([&] {
        const auto result = runAsync(reader.readFocusedWindow(browser.pid()));
        if (const auto* read = std::get_if<Window>(&result)) window = *read;
        return window && window->document;
    });
    EXPECT_EQ(window->document, address);
    EXPECT_EQ(window->title, u"Browser");
    EXPECT_EQ(readWhenReady(browser, [&] { return browser.window().frame.center(); }).title, u"Buy");
    server.kill();
    server.waitForFinished();
}

TEST_F(AccessibilitySnapshotReaderTest, KnowsTheWindowsOfProgramsThatTellNothing) {
    const Terminal silent(applications, u"silent"_s);
    const Terminal front(applications, u"front"_s);
    waitUntil([&] { return front.isFrontmost(); });
    const QRect frame = front.window().frame;
    const Window expected{.ownerProcessIdentifier = front.pid(),
                          .title = u"front"_s,
                          .frame = AccessibilityFrameSnapshot{double(frame.x()), double(frame.y()),
                                                              double(frame.width()), double(frame.height())}};
    EXPECT_EQ(std::get<Window>(runAsync(reader.readFocusedWindow(front.pid()))), expected);

    const auto reasonAt = [&](const Program& program, QPoint place) {
        return std::get<AccessibilityReadFailure>(read(program, place)).reason;
    };
    EXPECT_EQ(reasonAt(front, frame.center()), u"no-element-at-focus-point:ax-error--25212");
    EXPECT_EQ(reasonAt(silent, frame.center()), u"focus-owner-changed") << "another program's window lies there";
}
