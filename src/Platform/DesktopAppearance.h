#pragma once

#include <QDBusVariant>
#include <QObject>

/// Whether the user likes light or dark windows, as set for the whole desktop. For the interface thread.
class DesktopAppearance final : public QObject {
    Q_OBJECT
    Q_PROPERTY(ColorScheme colorScheme READ colorScheme NOTIFY colorSchemeChanged)

  public:
    enum class ColorScheme { Unknown, Light, Dark };
    Q_ENUM(ColorScheme)

    /// The scheme is unknown until the desktop has answered, a moment later, and stays so where it has no such setting.
    DesktopAppearance();

    ColorScheme colorScheme() const { return colorScheme_; }

  Q_SIGNALS:
    void colorSchemeChanged();

  private Q_SLOTS:
    void noticeSetting(const QString& group, const QString& key, const QDBusVariant& value);

  private:
    void take(const QVariant& value);

    ColorScheme colorScheme_ = ColorScheme::Unknown;
};
