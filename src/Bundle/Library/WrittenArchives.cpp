#include "Bundle/Library/WrittenArchives.h"

#include "Core/Files/InputFile.h"
#include "Core/Files/OutputFile.h"
#include "Core/Json/JsonRecord.h"

WrittenArchives::WrittenArchives(QString path) : path_(std::move(path)) {
    if (path_.isEmpty()) return;
    ignoringErrors([this] {
        constexpr qint64 largest = 16 << 20;  // a quarter of a million
        const auto stored = fromJson<std::vector<QString>>(InputFile(path_).readAll(largest));
        hashes_ = {stored.begin(), stored.end()};
        hasBegun_ = true;
    });
}

void WrittenArchives::begin(std::set<QString> hashes) {
    hashes_.merge(hashes);
    hasBegun_ = true;
    store();
}

void WrittenArchives::add(const QString& sha256) {
    if (hashes_.insert(sha256).second && hasBegun_) store();
}

void WrittenArchives::store() const {
    if (path_.isEmpty()) return;
    ignoringErrors(
        [this] { Files::write(path_, writeJson(toJson(std::vector<QString>(hashes_.begin(), hashes_.end())))); });
}
