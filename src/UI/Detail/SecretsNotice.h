#pragma once

#include "Bundle/Inspection/VantleBundleInspection.h"

#include <QtQmlIntegration>

/// Tells the user what in a work bundle looks like a secret, before an agent gets to read it. Empty when nothing does.
///
/// It says of what kind the secret is and where it stands, never the secret itself. Addresses and telephone numbers are
/// no secrets here: they stand in nearly all office work.
struct SecretsNotice {
    Q_GADGET
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString message MEMBER message)

  public:
    static SecretsNotice of(const VantleBundleInspection& bundle);

    QString title;
    QString message;
};
