#include "Bundle/Build/OwnEvidence.h"

#include "Core/Time/Clock.h"
#include "Platform/SelfCaptureExclusion.h"

#include <QCoreApplication>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

/// Read while the program starts, before it can record anything.
const Date processStartedAt = SystemClock().now();

bool namesThisApplication(const JSONValue& identifier) {
    return identifier.string() && SelfCaptureExclusion::isOrvelBundleIdentifier(*identifier.string());
}

bool isThisProcess(const JSONValue& identifier) {
    const auto own = static_cast<double>(QCoreApplication::applicationPid());
    return identifier.number() && std::trunc(*identifier.number()) == own;
}

}  // namespace

OwnEvidence::OwnEvidence(const VantleBundleBuildRequest& request)
    // Process identifiers are given out anew: in an older recording, this one was another program's.
    : isRecordedByThisProcess_(request.session.startedAt >= processStartedAt) {
    for (const ContextSnapshot& context : request.contexts) {
        if (includes(context)) ownContexts_.insert(context.id);
    }
}

bool OwnEvidence::includes(const ContextSnapshot& context) const {
    return SelfCaptureExclusion::isOrvelBundleIdentifier(context.bundleIdentifier);
}

bool OwnEvidence::includes(const SessionEvent& event) const {
    static const QStringList applications{u"bundleIdentifier"_s, u"sourceBundleIdentifier"_s,
                                          u"originBundleIdentifier"_s, u"targetBundleIdentifier"_s};
    static const QStringList processes{u"processIdentifier"_s,
                                       u"sourceProcessIdentifier"_s,
                                       u"originProcessIdentifier"_s,
                                       u"targetProcessIdentifier"_s,
                                       u"targetPID"_s,
                                       u"targetPid"_s};
    const auto valueOf = [&](const QString& key) -> const JSONValue& { return valueIn(event.payload, key); };

    return (event.contextRef && ownContexts_.contains(*event.contextRef)) ||
           std::ranges::any_of(applications, namesThisApplication, valueOf) ||
           (isRecordedByThisProcess_ && std::ranges::any_of(processes, isThisProcess, valueOf));
}
