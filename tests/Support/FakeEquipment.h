#pragma once

#include "Capture/Session/SessionEquipment.h"
#include "Capture/Transcription/DeferredFileTranscriptionEngine.h"

/// The equipment of a recording in the hands of a test: it notes what is asked of it and answers as it was told.
///
///     FakeEquipment equipment;
///     equipment.failures["clipboard.start"] = u"no clipboard";
///     CaptureSessionService service(…, equipment.maker());
class FakeEquipment {
  public:
    /// What was asked, in order: "screen.start", "overlay.flash 1".
    std::vector<std::string> calls;
    /// The calls that fail, with the message.
    std::map<std::string, QString> failures;
    /// What happens in a call before it returns.
    std::map<std::string, std::function<Async<>()>> acts;

    std::map<CaptureChannel, QString> refusals;  ///< collectors that are not ready, with their messages
    ScreenObservationResult firstLook{.assetRefs = {QStringLiteral("frame-1")}};
    ScreenObservationResult lastLook{.eventID = QUuid::createUuid(), .assetRefs = {QStringLiteral("frame-9")}};
    FocusCaptureAssets pictures;
    AccessibilityCaptureOutcome element;
    std::vector<ContextSnapshot> snapshots;
    qint32 frontmostProcess = 42;  ///< the program that the latest snapshot shows
    quint32 latestWindow = 0;      ///< and its window
    quint32 closedWindow = 0;      ///< that the first snapshot is of
    std::optional<QString> narration = QStringLiteral("/narration.m4a");
    /// What each collector has recorded; only the test has files for these.
    std::map<std::string, std::vector<CapturedAsset>> assets{{"screen", {asset("screen")}},
                                                             {"accessibility", {asset("accessibility")}},
                                                             {"clipboard", {asset("clipboard")}},
                                                             {"audio", {asset("audio")}}};
    std::function<std::unique_ptr<TranscriptionEngine>()> makeTranscription = [] {
        return std::make_unique<DeferredFileTranscriptionEngine>();
    };

    std::map<quint32, ScreenSemanticSignals> semanticSignals;  ///< as the screen knows them

    QString folder;  ///< of the present recording
    /// The ways by which its equipment reports.
    SessionHandlers report;
    FocusEventTap::GestureHandler gesture;
    FocusEventTap::FailureHandler tapFailure;

    EquipmentMaker maker() {
        return [this](SessionHandlers handlers) {
            report = std::move(handlers);
            SessionEquipment equipment{.questionTime = std::make_shared<QuestionTime>(clock_)};
            equipment.screen = std::make_unique<Screen>(*this);
            equipment.audio = std::make_unique<Audio>(*this);
            equipment.sentinel = std::make_unique<LiveContextSentinelCoordinator>(clock_, nullptr);
            equipment.context = std::make_unique<Context>(*this);
            equipment.clipboard = std::make_unique<Clipboard>(*this);
            equipment.interaction = std::make_unique<Interaction>(*this);
            equipment.accessibility = std::make_unique<Accessibility>(*this);
            equipment.transcription = makeTranscription();
            equipment.focusTap = std::make_unique<Tap>(*this);
            equipment.overlay = std::make_unique<Overlay>(*this);
            return equipment;
        };
    }

    void note(const std::string& call) {
        calls.push_back(call);
        if (const auto failure = failures.find(call); failure != failures.end()) throw Error(failure->second);
    }
    Async<> call(std::string name) {
        note(name);
        if (const auto act = acts.find(name); act != acts.end()) co_await act->second();
    }

    static CapturedAsset asset(const char* id) { return {.id = QString::fromUtf8(id)}; }

  private:
    template <std::derived_from<CaptureCollector> Role>
    class Collector : public Role {
      public:
        explicit Collector(FakeEquipment& test) : test(test) {}
        Async<CollectorReadiness> prepare() override {
            const auto refusal = test.refusals.find(this->channel());
            if (refusal == test.refusals.end()) co_return co_await Role::prepare();
            co_return {this->channel(), CollectorStatus::failed, refusal->second};
        }
        Async<> start(CaptureSessionContext context) override {
            test.folder = context.workingDirectory;
            return test.call(name() + ".start");
        }
        Async<> stop() override { return test.call(name() + ".stop"); }

      protected:
        std::string name() const { return rawValue(this->channel()).toStdString(); }
        FakeEquipment& test;
    };

    class Screen final : public Collector<ScreenCollector> {
      public:
        using Collector::Collector;
        Async<ScreenObservationResult> captureObservation(QString reason) override {
            co_await test.call("screen.captureObservation " + reason.toStdString());
            co_return test.firstLook;
        }
        Async<ScreenObservationResult> captureKeyPress(QString reason) override {
            co_await test.call("screen.captureKeyPress " + reason.toStdString());
            co_return test.firstLook;
        }
        ScreenChange changeFromNow() override {
            return [](QString, const auto&) -> Async<std::vector<QString>> { co_return {}; };
        }
        void noteWindowSwitch(ObservedKey) override {}
        void noteChoice() override {}
        void noteWords(bool) override {}
        Async<std::vector<QString>> keepLastLook(quint32 window) override {
            co_await test.call("screen.keepLastLook " + std::to_string(window));
            co_return test.firstLook.assetRefs;
        }
        Async<ScreenObservationResult> finish(QString reason) override {
            co_await test.call("screen.finish " + reason.toStdString());
            co_return test.lastLook;
        }
        Async<FocusCaptureAssets> captureFocusAssets(FocusGesture, int markerNumber, qint32, QUuid) override {
            co_await test.call("screen.captureFocusAssets " + std::to_string(markerNumber));
            co_return test.pictures;
        }
        void setSemanticSignals(std::map<quint32, ScreenSemanticSignals> byDisplayID) override {
            test.semanticSignals = std::move(byDisplayID);
        }
        std::vector<CapturedAsset> capturedAssets() const override { return test.assets["screen"]; }
    };

    class Audio final : public Collector<AudioCollector> {
      public:
        using Collector::Collector;
        std::shared_ptr<PcmStream> makePCMStream() override { return nullptr; }
        void seal() override { test.note("microphone.seal"); }
        std::optional<QString> outputPath() const override { return test.narration; }
        std::optional<CapturedAsset> capturedAsset() const override {
            const std::vector<CapturedAsset>& sound = test.assets["audio"];
            return test.narration && !sound.empty() ? std::optional(sound.front()) : std::nullopt;
        }
    };

    class Context final : public Collector<ContextCollector> {
      public:
        using Collector::Collector;
        std::vector<ContextSnapshot> snapshots() const override { return test.snapshots; }
        Async<> lookNow() override { co_await test.call("application.lookNow"); }
        Async<> lookAt(quint32) override { co_await test.call("application.lookAt"); }
        std::optional<ContextSnapshot> latestSnapshot(qint32 process) const override {
            return process == test.frontmostProcess ? latestSnapshotMatchingFrontmostProcess() : std::nullopt;
        }
        std::optional<ContextSnapshot> latestSnapshotOf(quint32 window) const override {
            return window == test.latestWindow ? latestSnapshotMatchingFrontmostProcess() : std::nullopt;
        }
        std::optional<ContextSnapshot> lastSnapshotOf(quint32 window, qint32) const override {
            return window && window == test.closedWindow ? std::optional(test.snapshots.front()) : std::nullopt;
        }
        Async<bool> closesWindow(ObservedInputEvent press) override {
            co_return press.windowID&& press.windowID == test.closedWindow;
        }
        std::optional<ContextSnapshot> latestSnapshotMatchingFrontmostProcess() const override {
            return test.snapshots.empty() ? std::nullopt : std::optional(test.snapshots.back());
        }
    };

    class Clipboard final : public Collector<ClipboardCollector> {
      public:
        using Collector::Collector;
        std::vector<CapturedAsset> assets() const override { return test.assets["clipboard"]; }
        std::vector<RiskFinding> risks() const override { return {{.id = QStringLiteral("risk")}}; }
    };

    class Interaction final : public Collector<CaptureCollector> {
      public:
        using Collector::Collector;
        CaptureChannel channel() const override { return CaptureChannel::interaction; }
        void noteAllStarted() override { test.note("interaction.noteAllStarted"); }
    };

    class Accessibility final : public AccessibilityCollector {
      public:
        explicit Accessibility(FakeEquipment& test) : test_(test) {}
        Async<AccessibilityCaptureOutcome> capture(MarkedPlace, CaptureSessionContext, QUuid,
                                                   FocusCaptureOrigin) override {
            co_await test_.call("accessibility.capture");
            co_return test_.element;
        }
        std::vector<CapturedAsset> assets() const override { return test_.assets["accessibility"]; }

      private:
        FakeEquipment& test_;
    };

    class Tap final : public FocusEventTap {
      public:
        explicit Tap(FakeEquipment& test) : test_(test) {}
        void start(GestureHandler gestureHandler, ProgressHandler, FailureHandler failureHandler) override {
            test_.note("tap.start");
            test_.gesture = std::move(gestureHandler);
            test_.tapFailure = std::move(failureHandler);
        }
        void stop() override { test_.note("tap.stop"); }

      private:
        FakeEquipment& test_;
    };

    class Overlay final : public FocusOverlay {
      public:
        explicit Overlay(FakeEquipment& test) : test_(test) {}
        void rebuildPanels() override { test_.note("overlay.rebuildPanels"); }
        void trace(const std::optional<FocusGesture>&) override { test_.note("overlay.trace"); }
        void flash(const FocusGesture&, int markerNumber) override {
            test_.note("overlay.flash " + std::to_string(markerNumber));
        }
        void stop() override { test_.note("overlay.stop"); }

      private:
        FakeEquipment& test_;
    };

    SystemClock clock_;
};
