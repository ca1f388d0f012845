#include "Bundle/TaskAssembly/LongWork.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

using Step = BundleTaskDocument::WorkflowStep;

/// Somebody copies one invoice after the other into a table, and now and then does something else.
class Work {
  public:
    void look(const QString& invoice) {
        visit(u"Viewer"_s, invoice,
              {{.kind = u"activate"_s, .element = {{u"heading"_s, invoice}}}, {.kind = u"copy"_s}});
    }
    void fill(int row) {
        const QString number = QString::number(row);
        visit(u"Calc"_s, u"Club.ods"_s,
              {{.kind = u"paste"_s, .element = {{u"table cell"_s, u'B' + number}}},
               {.kind = u"activate"_s, .element = {{u"push button"_s, u"Bold"_s}}}});
    }
    void visit(const QString& application, const QString& window, std::vector<StepAction> actions) {
        const qint64 order = std::ssize(steps) + 1;
        const QString name = QString::number(order);
        steps.push_back({.id = u"step-"_s + name,
                         .order = order,
                         .startMs = order * 1000,
                         .endMs = order * 1000 + 900,
                         .contextRef = window,
                         .observedApplicationName = application,
                         .observedWindowTitle = window,
                         .sourceActionRefs = {u"action-"_s + name},
                         .observedActionCount = 1,
                         .actionDetails = std::move(actions),
                         .tellingPictureRefs = {{u"picture-"_s + name}}});
    }

    std::vector<Step> steps;
};

}  // namespace

TEST(LongWork, TellsInFewStepsWhatWasDoneOverAndOver) {
    Work work;
    for (int row = 2; row < 102; ++row) {
        work.look(u"Invoice %1"_s.arg(row));
        if (row == 50) work.visit(u"Mail"_s, u"Question"_s, {{.kind = u"submit-or-send"_s}});
        work.fill(row);
    }
    const std::vector<Step> steps = LongWork::shortened(work.steps);
    ASSERT_EQ(steps.size(), 2 + 5);
    EXPECT_EQ(steps[0], work.steps[0]);
    EXPECT_EQ(steps[1], work.steps[1]);
    EXPECT_EQ(steps[2].id, u"step-3"_s);
    EXPECT_EQ(steps[2].startMs, 3000);
    EXPECT_EQ(steps[2].endMs, 50'900);
    EXPECT_EQ(steps[2].observedApplicationName, u"Viewer, Calc"_s);
    EXPECT_EQ(steps[2].contextRef, std::nullopt);
    EXPECT_THAT(
        std::vector(steps[2].actions->begin(), steps[2].actions->begin() + 3),
        ElementsAre(uR"(repeat step 1 in "Invoice 3" (window) with "Invoice 3")"_s, uR"(repeat step 2 with "B3")"_s,
                    uR"(repeat step 1 in "Invoice 4" (window) with "Invoice 4")"_s));
    std::vector<QString> told, actions, pictures;
    for (const Step& step : steps) {
        told.insert(told.end(), step.actions->begin(), step.actions->end());
        actions.insert(actions.end(), step.sourceActionRefs.begin(), step.sourceActionRefs.end());
        pictures.insert(pictures.end(), step.tellingPictureRefs->begin(), step.tellingPictureRefs->end());
    }
    EXPECT_THAT(told, testing::Contains(u"submit-or-send"_s)) << "it was done only once";
    EXPECT_EQ(actions.size(), work.steps.size());
    EXPECT_EQ(pictures.size(), work.steps.size());
}

TEST(LongWork, TellsSeveralStepsInARowAsOneRound) {
    Work work;
    for (int row = 2; row < 50; ++row) {
        work.look(u"List"_s);
        work.fill(row);
    }
    const std::vector<Step> steps = LongWork::shortened(work.steps);
    EXPECT_EQ(steps.at(2).actions->front(), uR"(repeat steps 1, 2 with "List", "B3")");
}

TEST(LongWork, LeavesShortWorkAsItIs) {
    Work work;
    for (int row = 2; row < 20; ++row) {
        work.look(u"Invoice"_s);
        work.fill(row);
    }
    EXPECT_EQ(LongWork::shortened(work.steps), work.steps);
}

TEST(LongWork, TellsApartWhatIsDoneByOtherButtons) {
    Work work;
    for (int mail = 0; mail < 60; ++mail) {
        work.visit(u"Mail"_s, u"Inbox"_s,
                   {{.kind = u"activate"_s, .element = {{u"push button"_s, mail == 30 ? u"Delete"_s : u"Archive"_s}}}});
    }
    const std::vector<Step> steps = LongWork::shortened(work.steps);
    ASSERT_EQ(steps.size(), 3);
    EXPECT_THAT(*steps[1].actions, ElementsAre(u"repeat step 1, 29 times"_s, uR"(activate "Delete" (push button))"_s,
                                               u"repeat step 1, 18 times"_s));
    EXPECT_EQ(steps[1].contextRef, u"Inbox"_s);
}

TEST(LongWork, FindsWhereItBeginsAnewInTheSameWindow) {
    const auto click = [](const QString& role, const QString& name) {
        return StepAction{.kind = u"activate"_s, .element = {{role, name}}};
    };
    const StepAction type{.kind = u"keyboard-input"_s}, tab{.kind = u"navigation"_s}, copy{.kind = u"copy"_s};
    EXPECT_THAT(LongWork::rounds({click(u"page tab"_s, u"Sheet"_s), click(u"list item"_s, u"A"_s), copy, type, tab,
                                  type, click(u"list item"_s, u"B"_s), copy, type, click(u"push button"_s, u"Undo"_s),
                                  click(u"list item"_s, u"C"_s), copy}),
                ElementsAre(6, 10));
    EXPECT_THAT(LongWork::rounds({type, tab, type, tab, type, tab, type, tab}), testing::IsEmpty()) << "one form";
    EXPECT_THAT(LongWork::rounds({copy, type, copy, type, copy, type}), testing::IsEmpty()) << "hardly a round";
}
