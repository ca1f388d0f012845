#pragma once

#include "Capture/Sentinel/LocalModelLiveContextSentinel.h"

/// A model for tests of the sentinel: it thinks until the test resolves `answer`.
class FakeSentinelModel final : public SentinelInferenceClient {
  public:
    explicit FakeSentinelModel(std::optional<Promise<QByteArray>>& answer) : answer_(answer) {}

    QString modelID() const override { return QStringLiteral("fake"); }
    QString modelVersion() const override { return QStringLiteral("1"); }
    Async<> prepare() override { co_return; }
    Async<QByteArray> infer(SentinelObservation) override { return answer_.emplace().future(); }

  private:
    std::optional<Promise<QByteArray>>& answer_;
};
