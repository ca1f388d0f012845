#include "Core/Text/AppText.h"
#include "UI/Companion/OrvelCompanionPresentation.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Phase = OrvelCompanionPhase;

namespace {

TEST(OrvelCompanionPresentation, TellsTheMostImportantThing) {
    // Each next thing hides all that went before it.
    OrvelCompanionPresentation state{.hasResolvedInitialPresentation = true, .missingPermissions = 2};
    const auto expect = [&](Phase phase, const QString& title) {
        EXPECT_EQ(rawValue(state.content().phase), rawValue(phase));
        EXPECT_EQ(state.content().title, title);
    };
    expect(Phase::needsSetup, u"My badge needs 2 more setup items"_s);
    state.missingPermissions = 0;
    expect(Phase::ready, u"Pemble"_s);
    state.completion = QUuid::createUuid();
    expect(Phase::completed, u"The work bundle is ready"_s);
    EXPECT_TRUE(state.content().showsBubble());
    state.notice = {QUuid::createUuid(), u"Capture Stopped"_s, u"The microphone is gone."_s, false};
    expect(Phase::failed, u"Capture Stopped"_s);
    EXPECT_FALSE(state.content().showsBubble());
    state.isRecording = true;
    state.elapsedMilliseconds = 6'061'999;
    expect(Phase::recording, u"Taking careful notes · 101:01"_s);
    EXPECT_TRUE(state.content().canFinishRecording());
    state.isPreparing = true;
    expect(Phase::preparing, u"Let me check everything…"_s);
    state.isPackaging = true;
    state.packagingProgress = 1.5;
    expect(Phase::organizing, u"I am organizing the work bundle"_s);
    EXPECT_EQ(state.content().progress, 1);
    EXPECT_FALSE(state.content().canFinishRecording());
    state.isAwaitingTaskName = true;
    expect(Phase::organizing, u"Give this workflow a name"_s);
    state.hasResolvedInitialPresentation = false;
    expect(Phase::preparing, u"Let me get my desk ready…"_s);
}

TEST(OrvelCompanionContent, SpeaksInTheCharactersOwnWay) {
    OrvelCompanionContent content;
    content.phase = Phase::completed;
    content.title = u"Pemble is done"_s;
    content.message = u"Ask Pemble."_s;
    EXPECT_EQ(content.applying(AppPersona::orvel), content);
    EXPECT_EQ(content.applying(AppPersona::irvessa).title, u"Irvessa is done ✅✨"_s);
    EXPECT_EQ(content.applying(AppPersona::irvessa).message, u"Ask Irvessa."_s);
    content.phase = Phase::failed;
    EXPECT_EQ(content.applying(AppPersona::irvessa).title, u"Irvessa is done"_s);
}

}  // namespace
