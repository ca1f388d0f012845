#pragma once

#include "Core/Async/NextSignal.h"
#include "Support/RunAsync.h"
#include "Support/Sound.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

/// Has a voice speak into the microphone.
class Speaker {
  public:
    Speaker() {
        QProcess::execute(
            QStringLiteral("flite"),
            {QStringLiteral("-t"),
             QStringLiteral("Open the list of expenses, add the taxi receipt of last Monday, and send it."),
             QStringLiteral("-o"), path_});
    }

    PcmBuffer speech() const { return playedSound(path_); }
    void speak() const { runAsync(play()); }

  private:
    Async<> play() const {
        QProcess player;
        Async<> finished = nextSignal(player, &QProcess::finished);
        player.start(QStringLiteral("paplay"), {path_});
        co_await std::move(finished);
    }

    const TemporaryFolder folder_;
    const QString path_ = folder_.path("speech.wav");
};
