#pragma once

#include <QJsonObject>
#include <QObject>

#include <mutex>
#include <optional>
#include <variant>

/// The user's choices and other small things that last from one start to the next, each under a key such as
/// "brivanta.selectedPersona.v1".
///
/// The process has one store. It is read once, when it is created, and every change is on the disk before the call
/// returns, in a file for the user alone. Tests use a real one in a temporary folder. Usable from any thread.
class Settings final : public QObject {
    Q_OBJECT

  public:
    /// What can be kept. Values of different kinds are never taken for each other: 1 is not true.
    using Value = std::variant<bool, qint64, QString, QByteArray>;

    /// Throws FileError when the file can't be read. A damaged one is set aside, and the store starts with the values
    /// that can still be read in it.
    explicit Settings(const QString& path);
    /// The name under which a damaged file was kept by this object.
    const std::optional<QString>& damagedFile() const { return damagedFile_; }

    /// Nothing when the key is absent or holds another kind of value.
    template <typename Kind>
    std::optional<Kind> value(const QString& key) const {
        const auto found = find(key);
        const auto* value = found ? std::get_if<Kind>(&*found) : nullptr;
        return value ? std::optional<Kind>(*value) : std::nullopt;
    }

    /// Both throw FileError when the change can't be stored; the old value then stays.
    void set(const QString& key, const Value& value);
    void remove(const QString& key);

  Q_SIGNALS:
    /// A key has a new value or none any more.
    void changed(const QString& key);

  private:
    QJsonObject read();
    QJsonObject allValues() const;
    std::optional<Value> find(const QString& key) const;
    void store(const QString& key, const QJsonValue& value);

    const QString path_;
    std::optional<QString> damagedFile_;
    std::mutex writing_;       // one change after the other
    mutable std::mutex lock_;  // for the values; never held while something else is called
    QJsonObject values_;
};
