#pragma once

#include <QString>

#include <set>

/// The work bundles that this library has written, by the hashes of their ZIPs. What these tell agents is what their
/// pages show; any other has to be told anew before it is handed over.
///
/// No ZIP can say that of itself, nor any file that comes with it. So the list lies in a place of its own, outside the
/// library's folder. Nothing leaves it: a deleted task may come back from the trash or a backup.
class WrittenArchives {
  public:
    /// Without a path it lasts as long as this object.
    explicit WrittenArchives(QString path = {});

    /// False until `begin`, in a library that is older than its list.
    bool hasBegun() const { return hasBegun_; }
    /// Makes the list, with these and all that were added until now.
    void begin(std::set<QString> hashes);

    bool contains(const QString& sha256) const { return hashes_.contains(sha256); }
    /// What can't be stored now is stored with the next one.
    void add(const QString& sha256);

  private:
    void store() const;

    QString path_;
    std::set<QString> hashes_;
    bool hasBegun_ = false;
};
