#include "Platform/AccessibleChanges.h"
#include "Platform/ProgramKinds.h"
#include "Support/DescribedWindow.h"
#include "Support/RunAsync.h"

#include <QDBusConnectionInterface>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(AccessibleChanges, AreToldByTheNextServiceWhenOneEnds) {
    int heard = 0;
    const AccessibleChanges changes([&](const AccessibleChange&) { ++heard; });
    const QJsonArray gotKeyboard{u"StateChanged"_s, u"focused"_s, u"window"_s};
    const QJsonArray hasEnded{u"StateChanged"_s, u"defunct"_s, u"window"_s};
    const QJsonObject elements{{u"root"_s, QJsonObject{{u"toolkit"_s, u"gtk"_s},
                                                       {u"children"_s, QJsonArray{u"window"_s}},
                                                       {u"events"_s, QJsonArray{gotKeyboard, hasEnded}}}},
                               {u"window"_s, QJsonObject()}};
    const auto isHeard = [&](const DescribedWindow& program) {
        program.tellEvents();
        return heard > 0;
    };
    const DescribedWindow old(elements);
    waitUntil([&] { return isHeard(old); });

    const auto* const session = QDBusConnection::sessionBus().interface();
    const uint service = session->servicePid(u"org.a11y.Bus"_s);
    ASSERT_GT(service, 1u);
    ::kill(static_cast<pid_t>(service), SIGTERM);
    waitUntil([&] { return session->servicePid(u"org.a11y.Bus"_s) != service; });
    waitUntil([&] { return ProgramKinds::hasLostService(old.shown().processIdentifier); });
    heard = 0;
    const DescribedWindow next(elements);
    waitUntil([&] { return isHeard(next); });
    EXPECT_FALSE(ProgramKinds::hasLostService(next.shown().processIdentifier));
}
