#include "Support/StoredForm.h"

#include <gtest/gtest.h>

namespace {

bool isMarked(const QString& key) { return key.endsWith(u'?') || key.endsWith(u'+') || key.endsWith(u'*'); }

QJsonValue withoutMarks(const QJsonValue& sample) {
    if (sample.isArray()) {
        QJsonArray plain;
        for (const QJsonValue element : sample.toArray()) plain.append(withoutMarks(element));
        return plain;
    }
    if (!sample.isObject()) return sample;
    const QJsonObject object = sample.toObject();
    QJsonObject plain;
    for (auto it = object.begin(); it != object.end(); ++it) {
        plain.insert(isMarked(it.key()) ? it.key().chopped(1) : it.key(), withoutMarks(it.value()));
    }
    return plain;
}

/// The whole sample with one member replaced, or left out when the value is undefined.
using Replace = std::function<QJsonValue(const QJsonValue&)>;

/// Visits the members of all records in the sample; of a list, those of its first record.
void forEachMember(const QJsonValue& sample, const Replace& replace,
                   const std::function<void(const QString& key, const Replace&)>& visit) {
    if (sample.isArray() && !sample.toArray().isEmpty()) {
        forEachMember(
            sample.toArray().first(), [&](const QJsonValue& element) { return replace(QJsonArray{element}); }, visit);
    }
    const QJsonObject object = sample.toObject();
    for (const QString& key : object.keys()) {
        const Replace replaceMember = [&](const QJsonValue& value) {
            QJsonObject changed = object;
            changed.insert(key, value);
            return replace(changed);
        };
        visit(key, replaceMember);
        if (!key.endsWith(u'*')) forEachMember(object.value(key), replaceMember, visit);
    }
}

}  // namespace

void StoredForm::expect(const char* sample, const std::function<QJsonValue(const QJsonValue&)>& rewrite) {
    const QJsonValue marked = parseJson(sample);
    // One member a line, so that a failure shows the lines that differ.
    const auto plain = [](const QJsonValue& json) {
        return writeJson(withoutMarks(json), JsonStyle::indented).toStdString();
    };
    const auto rewritten = [&](const QJsonValue& json) { return plain(rewrite(withoutMarks(json))); };
    ASSERT_EQ(rewritten(marked), plain(marked));

    const Replace replaceAll = [](const QJsonValue& json) { return json; };
    forEachMember(marked, replaceAll, [&](const QString& key, const Replace& replace) {
        SCOPED_TRACE(key.toStdString());
        const QJsonValue absent = replace(QJsonValue::Undefined);
        const QJsonValue null = replace(QJsonValue::Null);
        EXPECT_THROW(rewritten(replace(parseJson("[[]]"))), JsonError);
        if (key.endsWith(u'?') || key.endsWith(u'+')) {
            const std::string expected = plain(key.endsWith(u'+') ? replace(QJsonArray()) : absent);
            EXPECT_EQ(rewritten(absent), expected);
            EXPECT_EQ(rewritten(null), expected);
        } else {
            EXPECT_THROW(rewritten(absent), JsonError);
            EXPECT_THROW(rewritten(null), JsonError);
        }
    });
}
