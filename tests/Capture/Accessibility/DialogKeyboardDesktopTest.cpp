#include "Capture/Accessibility/FilledFields.h"
#include "Support/DescribedWindow.h"
#include "Support/Printing.h"
#include "Support/Programs.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr int comboBox = 11, dialog = 16, label = 29, panel = 39, radioButton = 44, text = 61, toggleButton = 62;

/// A dialog of a program that must not be heard, with what lies on its page.
class Dialog {
  public:
    explicit Dialog(QJsonObject elements) : program_(described(std::move(elements))) {
        window_ = awaitInFront(u"Sort"_s);
        run(u"xprop"_s, {u"-id"_s, QString::number(window_->id), u"-f"_s, u"WM_TRANSIENT_FOR"_s, u"32x"_s, u"-set"_s,
                         u"WM_TRANSIENT_FOR"_s, u"1"_s});
        document_.emplace(QJsonObject{{u"root"_s, QJsonObject{{u"shown"_s, u"Letter"_s}}}});
        const DesktopWindow document = awaitInFront(u"Letter"_s);
        fields_->start([this](const KeyboardChoice& choice) { choices_.push_back(choice.elements); });
        click(document.id);  // which opens the dialog after a while
        constexpr auto slowOpening = 600ms;
        wait(slowOpening);
        applications_->activate(*window_);
    }
    ~Dialog() { runAsync(fields_->stop()); }

    void press(std::optional<ObservedKey> key) {
        fields_->note({.time = clock_.monotonic(), .key = key, .frontmostWindowID = window_->id});
    }
    void click(quint32 window) {
        fields_->note(
            {.kind = ObservedInputKind::pointerDown, .time = clock_.monotonic(), .frontmostWindowID = window});
    }
    void type() { lastTyping_ = clock_.monotonic(); }
    void wait(std::chrono::milliseconds time) { runAsync(clock_.sleep(time)); }

    /// What was filled by the last typing; nothing where something is chosen.
    std::optional<ClickedElement> filled() {
        return runAsync(fields_->fieldOf(Typing{lastTyping_, false}, window_->id));
    }
    /// Whether something has the keyboard in which people choose.
    bool isChoosing() { return !runAsync(fields_->fieldOf(Typing{clock_.monotonic(), false}, window_->id)); }
    const std::vector<std::vector<ClickedElement>>& choices() const { return choices_; }
    quint32 window() const { return window_->id; }

  private:
    DesktopWindow awaitInFront(const QString& title) const {
        std::optional<DesktopWindow> window;
        waitUntil([&] {
            window = applications_->frontmostWindow();
            return window && window->title.asWritten() == title;
        });
        return *window;
    }
    static QJsonObject described(QJsonObject elements) {
        elements[u"root"_s] = QJsonObject{{u"toolkit"_s, u"gtk"_s},
                                          {u"name"_s, u"soffice"_s},
                                          {u"shown"_s, u"Sort"_s},
                                          {u"children"_s, QJsonArray{u"window"_s}}};
        elements[u"window"_s] =
            QJsonObject{{u"role"_s, dialog}, {u"name"_s, u"Sort"_s}, {u"children"_s, QJsonArray{u"page"_s}}};
        return elements;
    }

    const DescribedWindow program_;
    std::optional<DescribedWindow> document_;
    SystemClock clock_;
    const std::shared_ptr<const RunningApplications> applications_ = std::make_shared<RunningApplications>();
    std::optional<DesktopWindow> window_;
    std::chrono::nanoseconds lastTyping_{};
    std::vector<std::vector<ClickedElement>> choices_;
    const std::shared_ptr<FilledFields> fields_ = FilledFields::ofDesktop(
        clock_, applications_, std::make_shared<QuestionTime>(clock_), [this] { return lastTyping_; });
};

QJsonObject page(const QJsonArray& parts) { return {{u"role"_s, panel}, {u"children"_s, parts}}; }

QJsonObject labelled(const QString& words) { return {{u"role"_s, label}, {u"name"_s, words}, {u"text"_s, words}}; }

}  // namespace

TEST(DialogKeyboard, NamesTheFieldThatIsFilledInADialogOfAProgramThatMustNotBeHeard) {
    Dialog dialog({
        {u"page"_s, page({u"find"_s, u"replace"_s})},
        {u"find"_s, QJsonObject{{u"role"_s, text}, {u"name"_s, u"Find:"_s}, {u"editable"_s, true}, {u"text"_s, u""_s}}},
        {u"replace"_s, QJsonObject{{u"role"_s, text},
                                   {u"editable"_s, true},
                                   {u"focused"_s, true},
                                   {u"text"_s, u"Lamp"_s},
                                   {u"label"_s, u"label"_s}}},
        {u"label"_s, labelled(u"With:"_s)},
    });
    EXPECT_EQ(dialog.filled(), ClickedElement());
    waitUntil([&] {
        dialog.type();
        dialog.wait(200ms);
        return dialog.filled() == ClickedElement{u"text"_s, u"With:"_s};
    });

    dialog.click(dialog.window());
    dialog.type();
    EXPECT_EQ(dialog.filled(), ClickedElement()) << "the click may have led to another one";
}

TEST(DialogKeyboard, NamesWhatArrowKeysChooseInADialogThatHasJustOpened) {
    const struct {
        QJsonObject elements;
        ClickedElement chosen;
    } cases[] = {
        {{{u"page"_s, page({u"up"_s})},
          {u"up"_s, QJsonObject{{u"role"_s, radioButton}, {u"name"_s, u"Ascending"_s}, {u"focused"_s, true}}}},
         {u"radio button"_s, u"Ascending"_s}},
        // A button is shown in the place of the box, and named by what was chosen there.
        {{{u"page"_s, page({u"box"_s, u"shown"_s, u"menu"_s})},
          {u"box"_s, QJsonObject{{u"role"_s, comboBox}, {u"hidden"_s, true}, {u"label"_s, u"label"_s}}},
          {u"shown"_s, QJsonObject{{u"role"_s, toggleButton}, {u"name"_s, u"Region"_s}, {u"focused"_s, true}}},
          {u"menu"_s, page({})},
          {u"label"_s, labelled(u"Column"_s)}},
         {u"combo box"_s, u"Column"_s}},
    };
    for (const auto& [elements, chosen] : cases) {
        SCOPED_TRACE(chosen.name->toStdString());
        Dialog dialog(elements);
        waitUntil([&] { return dialog.isChoosing(); });
        dialog.press(ObservedKey::tab);
        EXPECT_THAT(dialog.choices(), IsEmpty()) << "it was only passed";

        waitUntil([&] { return dialog.isChoosing(); });
        dialog.press(ObservedKey::down);
        dialog.press(ObservedKey::down);
        waitUntil([&] { return dialog.isChoosing(); });
        dialog.press(ObservedKey::tab);
        waitUntil([&] { return !dialog.choices().empty(); });
        EXPECT_THAT(dialog.choices(), ElementsAre(ElementsAre(chosen)));
    }
}
