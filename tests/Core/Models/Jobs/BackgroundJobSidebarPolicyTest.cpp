#include "Core/Models/Jobs/BackgroundJobSidebarPolicy.h"

#include <gtest/gtest.h>

namespace {

using namespace BackgroundJobSidebarPolicy;
using Phase = BackgroundWorkJob::Phase;

const QUuid kept = QUuid::createUuid();
const QUuid other = QUuid::createUuid();
const QUuid deleted = QUuid::createUuid();
const std::set<QUuid> library{kept, other};

}  // namespace

TEST(BackgroundJobSidebarPolicy, AJobIsShownWithItsTaskAloneOrNotAtAll) {
    enum class Shown { withKept, alone, notAtAll };
    struct Case {
        const char* name;
        BackgroundWorkJob job;
        Shown shown;
    };
    for (const auto& [name, job, shown] : std::initializer_list<Case>{
             {"new recording", {.phase = Phase::queued}, Shown::alone},
             {"recording whose result is not stored yet", {.phase = Phase::saving, .resultID = deleted}, Shown::alone},
             {"result in the library",
              {.phase = Phase::completed, .resultID = kept, .sourceTaskID = other},
              Shown::withKept},
             {"result in the library, another committed",
              {.resultID = kept, .committedResultID = deleted, .sourceTaskID = deleted},
              Shown::withKept},
             {"completed result deleted", {.phase = Phase::completed, .resultID = deleted}, Shown::notAtAll},
             {"committed result deleted, source kept",
              {.phase = Phase::paused, .resultID = deleted, .committedResultID = deleted, .sourceTaskID = kept},
              Shown::notAtAll},
             {"task being organised", {.phase = Phase::queued, .sourceTaskID = kept}, Shown::withKept},
             {"task deleted while being organised", {.phase = Phase::queued, .sourceTaskID = deleted}, Shown::notAtAll},
         }) {
        SCOPED_TRACE(name);
        EXPECT_EQ(isDetachedFromLibrary(job, library), shown == Shown::notAtAll);
        const std::vector jobs{job};
        const auto latest = latestJobs(jobs, library);
        EXPECT_EQ(latest.contains(kept), shown == Shown::withKept);
        EXPECT_FALSE(latest.contains(other));
        EXPECT_EQ(standaloneJobs({job}, library).size(), shown == Shown::alone ? 1 : 0);
    }
}

TEST(BackgroundJobSidebarPolicy, TheLastJobInTheListIsTheLatest) {
    const std::vector<BackgroundWorkJob> jobs{
        {.createdAt = Date(std::chrono::seconds(2)), .sourceTaskID = kept},
        {.createdAt = Date(std::chrono::seconds(1)), .sourceTaskID = kept},
        {.sourceTaskID = other},
    };
    EXPECT_EQ(latestJobs(jobs, library).at(kept), &jobs[1]);
}

TEST(BackgroundWorkJob, OnlyAnUnansweredRevisionMayBeRestarted) {
    const BackgroundWorkJob unanswered{
        .phase = Phase::failed, .errorCategory = QStringLiteral("provider-timeout"), .sourceTaskID = kept};
    EXPECT_TRUE(unanswered.canExplicitlyRestartTimedOutRevision());
    const auto changed = [&](auto change) {
        BackgroundWorkJob job = unanswered;
        change(job);
        return job.canExplicitlyRestartTimedOutRevision();
    };
    EXPECT_TRUE(changed([](auto& job) { job.errorCategory = QStringLiteral("provider-incomplete-response"); }));
    EXPECT_FALSE(changed([](auto& job) { job.errorCategory = QStringLiteral("quota-or-rate-limit"); }));
    EXPECT_FALSE(changed([](auto& job) { job.errorCategory.reset(); }));
    EXPECT_FALSE(changed([](auto& job) { job.phase = Phase::paused; }));
    EXPECT_FALSE(changed([](auto& job) { job.sourceTaskID.reset(); }));
    EXPECT_FALSE(changed([](auto& job) { job.resultID = other; }));
}
