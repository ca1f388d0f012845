#include "Capture/Accessibility/FilledFields.h"
#include "Support/DescribedWindow.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TEST(DialogKeyboard, NamesTheFieldThatIsFilledInADialogOfAProgramThatMustNotBeHeard) {
    constexpr int dialog = 16, label = 29, panel = 39, text = 61;
    const DescribedWindow program({
        {u"root"_s, QJsonObject{{u"toolkit"_s, u"gtk"_s},
                                {u"name"_s, u"soffice"_s},
                                {u"shown"_s, u"Replace"_s},
                                {u"children"_s, QJsonArray{u"window"_s}}}},
        {u"window"_s,
         QJsonObject{{u"role"_s, dialog}, {u"name"_s, u"Replace"_s}, {u"children"_s, QJsonArray{u"page"_s}}}},
        {u"page"_s, QJsonObject{{u"role"_s, panel}, {u"children"_s, QJsonArray{u"find"_s, u"replace"_s}}}},
        {u"find"_s, QJsonObject{{u"role"_s, text}, {u"name"_s, u"Find:"_s}, {u"editable"_s, true}, {u"text"_s, u""_s}}},
        {u"replace"_s, QJsonObject{{u"role"_s, text},
                                   {u"editable"_s, true},
                                   {u"focused"_s, true},
                                   {u"text"_s, u"Lamp"_s},
                                   {u"label"_s, u"label"_s}}},
        {u"label"_s, QJsonObject{{u"role"_s, label}, {u"name"_s, u"With:"_s}, {u"text"_s, u"With:"_s}}},
    });
    const auto applications = std::make_shared<RunningApplications>();
    const auto awaitInFront = [&](const QString& title) {
        std::optional<DesktopWindow> window;
        waitUntil([&] {
            window = applications->frontmostWindow();
            return window && window->title.asWritten() == title;
        });
        return window;
    };
    const auto window = awaitInFront(u"Replace"_s);
    run(u"xprop"_s, {u"-id"_s, QString::number(window->id), u"-f"_s, u"WM_TRANSIENT_FOR"_s, u"32x"_s, u"-set"_s,
                     u"WM_TRANSIENT_FOR"_s, u"1"_s});
    const DescribedWindow document({{u"root"_s, QJsonObject{{u"shown"_s, u"Letter"_s}}}});
    awaitInFront(u"Letter"_s);

    SystemClock clock;
    std::chrono::nanoseconds lastTyping{};
    const auto fields = FilledFields::ofDesktop(clock, applications, std::make_shared<QuestionTime>(clock),
                                                [&lastTyping] { return lastTyping; });
    fields->start([](const KeyboardChoice&) {});
    const auto filled = [&] { return runAsync(fields->fieldOf(Typing{lastTyping, false}, window->id)); };
    EXPECT_EQ(filled(), ClickedElement());
    applications->activate(*window);
    waitUntil([&] {
        lastTyping = clock.monotonic();
        runAsync(clock.sleep(200ms));
        return filled() == ClickedElement{u"text"_s, u"With:"_s};
    });

    fields->note({.kind = ObservedInputKind::pointerDown, .time = clock.monotonic(), .frontmostWindowID = window->id});
    lastTyping = clock.monotonic();
    EXPECT_EQ(filled(), ClickedElement()) << "the click may have led to another one";
    runAsync(fields->stop());
}
