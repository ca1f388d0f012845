#pragma once

#include "Core/Error.h"
#include "Platform/InputTap.h"

#include <set>

/// A keyboard and a pointer in the hands of a test.
class FakeInputTap final : public InputTap {
  public:
    bool refuses = false;
    Observer observer;
    Observer menuObserver;
    Interceptor interceptor;
    std::function<void()> lost;
    std::set<quint32> typedIn;  ///< windows
    std::chrono::nanoseconds marked{}, typed{};

    void observe(Observer given, Observer givenForMenus) override {
        if (refuses) throw Error(QStringLiteral("refused"));
        observer = std::move(given);
        menuObserver = std::move(givenForMenus);
    }
    std::optional<Typing> takeTyping(quint32 window) override {
        return typedIn.erase(window) > 0 ? std::optional(Typing()) : std::nullopt;
    }
    std::chrono::nanoseconds lastTyping() const override { return typed; }
    std::chrono::nanoseconds lastMarking() const override { return marked; }
    void intercept(Interceptor given, std::function<void()> whenLost) override {
        if (refuses) throw Error(QStringLiteral("refused"));
        lost = std::move(whenLost);
        interceptor = std::move(given);
    }
    void stopObserving() override { observer = nullptr; }
    void stopIntercepting() override { interceptor = nullptr; }
};
