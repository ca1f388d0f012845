#pragma once

#include <QUrl>

class JsonMembers;

/// Who receives the text: a provider at one address.
struct AIDataSharingRecipient {
    QString providerName;
    QUrl endpoint;
    bool isHosted = false;  ///< part of what is stored; no recipient is

    /// Whether it is encrypted and names its host and nothing else.
    bool hasSafeEndpoint() const;
    /// The host first, as a look-alike of a known provider must show.
    QString destinationDescription() const;
    /// The whole address, in the form in which it is used.
    QString address() const;

    bool operator==(const AIDataSharingRecipient&) const = default;
    void describe(JsonMembers& json);
};
