#pragma once

#include "Support/FullDisk.h"
#include "Support/User.h"

/// Somebody who does one thing after another in no order, often before the last one is done.
class RandomUser : User {
  public:
    using User::User;

    [[noreturn]] void work() {
        while (true) {
            if (app_.isAtRest()) takeStock();
            const auto actSomeTimes = [this] {
                for (std::size_t left = 1 + below(3); left > 0; --left) act();
                rest();
            };
            // Now and then the disk is full for a while.
            if (below(6) == 0) {
                withFilesLimitedTo(below(20'000), actSomeTimes);
            } else {
                actSomeTimes();
            }
        }
    }

  private:
    /// The model may answer well, badly or never.
    void prepareAnswer() {
        if (provider_.unusedAnswers() > 0) return;
        const std::size_t kind = below(8);
        if (kind == 0) return provider_.answer({});
        if (kind == 1) return provider_.answer(httpAnswer("500 Internal Server Error", {}));
        provider_.organize(newText(), kind == 2 ? QStringLiteral("E99") : QStringLiteral("E1"));
    }

    void act() {
        struct Action {
            const char* name;
            void (RandomUser::*act)();
        };
        static constexpr Action actions[] = {
            {"edit", &RandomUser::edit},
            {"edit", &RandomUser::edit},
            {"rename", &RandomUser::rename},
            {"organize", &RandomUser::organize},
            {"deliver", &RandomUser::deliver},
            {"pin", &RandomUser::pin},
            {"remove", &RandomUser::remove},
            {"restore", &RandomUser::restore},
            {"look into the trash", &RandomUser::lookIntoTrash},
            {"delete for good", &RandomUser::deleteForGood},
            {"carry on", &RandomUser::carryOn},
            {"quit", &RandomUser::quit},
        };

        if (hasQuit_) comeBack();
        prepareAnswer();
        const Activity& activity = *model().activity();
        Action next = oneOf(actions);
        if (model().tasks().records().size() <= below(10)) next = {"record", &RandomUser::record};
        if (activity.isAwaitingTaskName() && below(4) != 0) next = {"decide", &RandomUser::decideAboutRecording};
        if (activity.isRecording()) next = {"end the recording", &RandomUser::endRecording};
        diary_.note(QStringLiteral("action"), QUuid::createUuid(), QString::fromUtf8(next.name));
        (this->*next.act)();
        wait(below(30));
    }

    /// Nobody waits for ever for a model that does not answer.
    void rest() {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
        waitUntil([&] { return app_.isAtRest() || std::chrono::steady_clock::now() >= end; });
        if (!app_.isAtRest()) quit();
    }
};
