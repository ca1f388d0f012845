#include "Platform/Microphone.h"

#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <thread>
#include <unistd.h>

namespace {

/// A sound server of the test's own, which it can take away.
class SoundServer {
  public:
    explicit SoundServer(const QStringList& modules) {
        const QString socket = folder_.filePath(QStringLiteral("socket"));
        qputenv("PULSE_SERVER", QByteArray("unix:") + socket.toUtf8());
        qputenv("PULSE_RUNTIME_PATH", folder_.path().toUtf8());
        QStringList arguments = QStringLiteral("-n --daemonize=no --use-pid-file=no --exit-idle-time=-1").split(u' ');
        for (const QString& module : modules) arguments << QStringLiteral("--load=") + module;
        arguments << QStringLiteral("--load=module-native-protocol-unix auth-anonymous=1 socket=%1").arg(socket);
        process_.setStandardErrorFile(QProcess::nullDevice());
        process_.start(QStringLiteral("pulseaudio"), arguments);
        while (!QFile::exists(socket)) {
            if (process_.waitForFinished(20)) throw std::runtime_error("the sound server does not run");
        }
    }
    ~SoundServer() { end(); }

    void end() {
        process_.kill();
        process_.waitForFinished();
    }

    static int pactl(const QStringList& arguments) {
        QProcess program;
        program.start(QStringLiteral("pactl"), arguments);
        program.waitForFinished();
        return program.exitCode();
    }

  private:
    QTemporaryDir folder_;  // the address of a server has no room for blanks
    QProcess process_;
};

/// What the user reads when the microphone can't be heard any more.
std::string lossOf(Microphone& microphone) {
    try {
        for (;;) microphone.read({});
    } catch (const MicrophoneError& error) {
        return error.message().toStdString();
    }
}

const QString silence = QStringLiteral("module-null-source source_name=microphone ");

}  // namespace

TEST(Microphone, SendsPiecesInTheFormatOfTheDevice) {
    struct Case {
        const char* device;
        int sampleRate;
        int channelCount;
    };
    for (const auto& [device, sampleRate, channelCount] :
         {Case{"rate=44100 channels=1", 44'100, 1}, Case{"rate=16000 channels=2", 16'000, 2},
          Case{"rate=96000 channels=6", 48'000, 2}}) {
        SCOPED_TRACE(device);
        const SoundServer server({silence + QLatin1String(device)});
        const auto microphone = Microphone::openDefault({});
        for (const int moments : {2048, 4096, 4096}) {
            const PcmBuffer piece = microphone->read({});
            EXPECT_EQ(piece.sampleRate, sampleRate);
            EXPECT_EQ(piece.channelCount, channelCount);
            EXPECT_EQ(std::ssize(piece.samples), moments * channelCount);
        }
    }
}

TEST(Microphone, IsNotWhatTheSpeakersPlay) {
    const SoundServer server({QStringLiteral("module-null-sink")});
    EXPECT_EQ(Microphone::openDefault({}), nullptr);
    Microphone::keepAwake({});  // has nothing to wait for
}

TEST(Microphone, TellsThatItWasLost) {
    const SoundServer server({silence});
    const auto microphone = Microphone::openDefault({});
    microphone->read({});
    ASSERT_EQ(SoundServer::pactl({QStringLiteral("unload-module"), QStringLiteral("module-null-source")}), 0);
    EXPECT_EQ(lossOf(*microphone), "The microphone was disconnected.");
}

TEST(Microphone, FollowsTheStreamToAnotherMicrophoneButNeverToTheSpeakers) {
    for (const bool hasAnother : {true, false}) {
        SCOPED_TRACE(hasAnother);
        QStringList modules{QStringLiteral("module-null-sink"), silence};
        if (hasAnother) modules << QStringLiteral("module-null-source source_name=another");
        const SoundServer server(modules);
        ASSERT_EQ(SoundServer::pactl({QStringLiteral("set-default-source"), QStringLiteral("microphone")}), 0);
        const auto microphone = Microphone::openDefault({});
        microphone->read({});
        if (hasAnother) {
            ASSERT_EQ(SoundServer::pactl({QStringLiteral("set-default-source"), QStringLiteral("another")}), 0);
        }
        // By its number, since the name would unload both microphones.
        ASSERT_EQ(SoundServer::pactl({QStringLiteral("unload-module"), QStringLiteral("1")}), 0);
        if (hasAnother) {
            EXPECT_NO_THROW(for (int i = 0; i < 100; ++i) microphone->read({}));
        } else {
            EXPECT_EQ(lossOf(*microphone), "The microphone was disconnected.");
        }
    }
}

TEST(Microphone, TellsWhenItMayHearOtherPrograms) {
    struct Case {
        const char* what;
        bool isHeard = false;
        const char* device = "";
        const char* option = "--volume=65536";
        const char* properties = "";
        char amplitude = 40;
    };
    const std::string ours = "application.process.id=" + std::to_string(getpid());
    for (const Case& sound : {
             Case{.what = "a video", .isHeard = true},
             Case{.what = "a silent page", .amplitude = 0},
             Case{.what = "a muted video", .option = "--volume=0"},
             Case{.what = "through a headset", .device = "sink_properties=device.form_factor=headset"},
             Case{.what = "this program", .properties = ours.c_str()},
         }) {
        SCOPED_TRACE(sound.what);
        const SoundServer server(
            {silence, QStringLiteral("module-null-sink norewinds=1 ") + QLatin1String(sound.device)});
        const auto microphone = Microphone::openDefault({});
        QProcess player;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QStringLiteral("PULSE_PROP"), QString::fromUtf8(sound.properties));
        player.setProcessEnvironment(environment);
        player.start(QStringLiteral("pacat"), {QStringLiteral("--raw"), QStringLiteral("--format=u8"),
                                               QStringLiteral("--latency-msec=50"), QLatin1String(sound.option)});
        for (int i = 0; i < 20'000; ++i) player.putChar(char(128 + (i / 50 % 2 ? 1 : -1) * sound.amplitude));
        player.closeWriteChannel();
        bool isHeard = false;
        while (!player.waitForFinished(0)) {
            microphone->read({});
            isHeard |= microphone->hasHeardLoudspeakers();
        }
        EXPECT_EQ(player.exitCode(), 0);
        EXPECT_EQ(isHeard, sound.isHeard);
    }
}

TEST(Microphone, IsFoundAgainWhenTheSoundServerWasRestarted) {
    {
        SoundServer server({silence});
        const auto microphone = Microphone::openDefault({});
        server.end();
        EXPECT_EQ(lossOf(*microphone), "The system's sound service has stopped.");
        EXPECT_THROW(Microphone::openDefault({}), MicrophoneError);
        EXPECT_NO_THROW(Microphone::keepAwake({}));
    }
    const SoundServer server({silence});
    EXPECT_FALSE(Microphone::openDefault({})->read({}).samples.empty());
}

TEST(Microphone, TellsWhenOneIsPluggedInOrOut) {
    SoundServer server({QStringLiteral("module-null-sink")});
    const auto isConnectedAfter = [](bool wasConnected, auto change) {
        std::jthread user([&] { change(); });
        Microphone::awaitChange(wasConnected, {});
        return Microphone::isConnected({});
    };
    const auto plug = [](const char* what) {
        return [=] { SoundServer::pactl({QLatin1String(what), QStringLiteral("module-null-source")}); };
    };
    EXPECT_TRUE(isConnectedAfter(false, plug("load-module")));
    EXPECT_FALSE(isConnectedAfter(true, plug("unload-module")));
    EXPECT_TRUE(isConnectedAfter(false, plug("load-module")));
    EXPECT_FALSE(isConnectedAfter(true, [&] { server.end(); }));

    std::stop_source stop;
    std::jthread waiting([&] { EXPECT_THROW(Microphone::awaitChange(false, stop.get_token()), CancelledError); });
    stop.request_stop();
}

TEST(Microphone, IsAwaitedForAWhileUnlessToldToStop) {
    const SoundServer server({silence});
    const auto microphone = Microphone::openDefault({});
    microphone->read({});
    ASSERT_EQ(SoundServer::pactl({QStringLiteral("suspend-source"), QStringLiteral("microphone"), QStringLiteral("1")}),
              0);
    std::stop_source stop;
    {
        std::jthread reader([&] { EXPECT_THROW(for (;;) microphone->read(stop.get_token()), CancelledError); });
        stop.request_stop();
    }
    EXPECT_EQ(lossOf(*microphone), "The microphone sends no sound.");
}
