#pragma once

#include <QDBusVariant>
#include <QObject>

/// How the user likes windows to look, as set for the whole desktop. For the interface thread.
class DesktopAppearance final : public QObject {
    Q_OBJECT
    Q_PROPERTY(ColorScheme colorScheme READ colorScheme NOTIFY colorSchemeChanged)
    Q_PROPERTY(bool reducesMotion READ reducesMotion NOTIFY reducesMotionChanged)

  public:
    enum class ColorScheme { Unknown, Light, Dark };
    Q_ENUM(ColorScheme)

    /// Nothing is known until the desktop has answered, a moment later, or where it has no such settings.
    DesktopAppearance();

    ColorScheme colorScheme() const { return colorScheme_; }
    bool reducesMotion() const { return reducesMotion_; }

  Q_SIGNALS:
    void colorSchemeChanged();
    void reducesMotionChanged();

  private:
    Q_SLOT void noticeSetting(const QString& group, const QString& key, const QDBusVariant& value);
    void ask(const QString& group, const QString& key);

    ColorScheme colorScheme_ = ColorScheme::Unknown;
    bool reducesMotion_ = false;
};
