#pragma once

#include "Core/Async/NextSignal.h"
#include "Support/RunAsync.h"
#include "Support/Sound.h"
#include "Support/TemporaryFolder.h"

#include <QProcess>

/// Speaks English, also into the microphone.
class Speaker {
  public:
    explicit Speaker(const QString& text = QStringLiteral(
                         "Open the list of expenses, add the taxi receipt of last Monday, and send it.")) {
        // The usual voice is too poor for a speech recogniser.
        QProcess::execute(QStringLiteral("flite"), {QStringLiteral("-voice"), QStringLiteral("kal16"),
                                                    QStringLiteral("-t"), text, QStringLiteral("-o"), path_});
    }

    QString path() const { return path_; }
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
