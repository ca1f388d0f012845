#pragma once

#include "Core/Text/RawValue.h"

#include <QUrl>

#include <vector>

/// How insistently an update is offered.
enum class UpdateReminderPolicy {
    weak,    ///< never shown by itself
    medium,  ///< shown as soon as the user has nothing under way
    strong,  ///< and asked about before a recording
};
template <>
struct RawValues<UpdateReminderPolicy> {
    static constexpr std::array texts{"weak", "medium", "strong"};
};

/// One version in the feed.
struct AppcastItem {
    QString version;  ///< for comparing
    QString displayVersion;
    UpdateReminderPolicy policy = UpdateReminderPolicy::medium;
    QString notes;  ///< what is new
    QUrl package;
    qint64 packageBytes = 0;
    QByteArray packageSignature;
};

/// The list of versions that scripts/make-appcast writes: RSS, and in its last line a signature of all before it.
namespace Appcast {

/// Looks at nothing before the signature has been checked. Throws Error.
std::vector<AppcastItem> read(QByteArrayView feed, QByteArrayView publicKey);

/// "medium" when the text says nothing known.
UpdateReminderPolicy policy(const QString& text);

}  // namespace Appcast
