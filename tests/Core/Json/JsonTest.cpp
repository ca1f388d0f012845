#include "Core/Json/JsonRecord.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

enum class Colour { red, green };
template <>
struct RawValues<Colour> {
    static constexpr std::array texts{"red", "green"};
};

namespace {

struct Part {
    quint16 count = 0;
    bool operator==(const Part&) const = default;
    void describe(JsonMembers& json) { json.member("count", count); }
};

struct Sample {
    QUuid id;
    qint64 size = 0;
    std::optional<double> ratio;
    Colour colour = Colour::red;
    Date at;
    std::vector<Part> parts;
    std::map<QString, JSONValue> payload;
    bool operator==(const Sample&) const = default;
    void describe(JsonMembers& json) {
        json.member("id", id);
        json.member("size", size);
        json.member("ratio", ratio);
        json.member("colour", colour);
        json.member("at", at);
        json.member("parts", parts);
        json.member("payload", payload);
    }
};

const QByteArray canonical =
    R"({"at":"2025-03-04T05:06:07Z","colour":"green","id":"0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",)"
    R"("parts":[{"count":1}],"payload":{"a/b":1,"z":null,"ä":[true,0.1]},"size":9007199254740993})";

QString failureOf(const QByteArray& text) {
    try {
        fromJson<Sample>(text);
    } catch (const JsonError& error) {
        return error.detail();
    }
    return {};
}

}  // namespace

TEST(Json, RecordsReadAndWriteTheSameBytes) {
    const auto sample = fromJson<Sample>(canonical);
    EXPECT_EQ(sample.size, 9007199254740993);
    EXPECT_TRUE(sample.payload.at(QStringLiteral("z")).isNull());
    EXPECT_EQ(writeJson(toJson(sample)), canonical);
    EXPECT_EQ(fromJson<Sample>(writeJson(toJson(sample), JsonStyle::indented)), sample);
}

TEST(Json, MalformedRecordsAreRefusedByName) {
    struct Case {
        const char *from, *to, *message;
    };
    for (const auto& [from, to, message] : std::initializer_list<Case>{
             {R"("size":9007199254740993)", R"("size":1.5)", "size is not a whole number"},
             {R"("size":9007199254740993)", R"("size":1e30)", "size is not a whole number"},
             {R"("size":)", R"("sizes":)", "size is missing"},
             {R"("green")", R"("Green")", "colour is not a known word"},
             {R"("count":1)", R"("count":"1")", "parts.count is not a whole number"},
             {R"("count":1)", R"("count":65537)", "parts.count is not a number within its range"},
             {"6789AB\"", "6789ABCD\"", "id is not an identifier"},
             {"05:06:07Z", "05:06:07", "at is not a date"},
         }) {
        EXPECT_EQ(failureOf(QByteArray(canonical).replace(from, to)), QString::fromUtf8(message));
    }
    EXPECT_EQ(failureOf(QByteArray(canonical).replace("\"size\"", R"("ratio":null,"unknown":{},"size")")), QString());
}

TEST(Json, BareValuesAreDocumentsAndJunkIsNot) {
    EXPECT_TRUE(parseJson(" null\n").isNull());
    EXPECT_EQ(parseJson("12").toInteger(), 12);
    for (const char* text : {"", "1,2", "1],[2", "{} x", "nul", "[1", "\"\xff\""}) {
        EXPECT_THROW(parseJson(text), JsonError) << text;
    }
}

TEST(Json, NumbersKeepTheirValue) {
    for (const double number : {0.1, 1e300, -2.5e-7, 1.0 / 3, 123456789.125}) {
        EXPECT_EQ(parseJson(writeJson(number)).toDouble(), number);
    }
    EXPECT_EQ(writeJson(1.0), "1");
    EXPECT_THROW(toJson(std::nan("")), JsonError);
    EXPECT_THROW(toJson(JSONValue(std::numeric_limits<double>::infinity())), JsonError);
    const auto large = JSONValue::fromQJson(parseJson("9007199254740993"));
    EXPECT_EQ(*large.number(), 9007199254740992.0);
    EXPECT_EQ(JSONValue(-0x1p63).wholeNumber(), std::numeric_limits<qint64>::min());
    EXPECT_EQ(JSONValue(0x1p63).wholeNumber(), std::nullopt);
}

TEST(Json, ValuesOfDifferentKindsDiffer) {
    EXPECT_EQ(JSONValue(0), JSONValue(-0.0));
    EXPECT_EQ(qHash(JSONValue(0)), qHash(JSONValue(-0.0)));
    EXPECT_NE(JSONValue(1), JSONValue(true));
    EXPECT_NE(JSONValue(1), JSONValue(QStringLiteral("1")));
    EXPECT_TRUE(JSONValue(std::optional<qint64>()).isNull());
}

TEST(Json, DatesSurviveEveryForm) {
    // A fraction that a double of seconds can hold must come back bit for bit.
    for (const double seconds : {757382400.123456, -1.5, 820000000.9999999}) {
        EXPECT_EQ(secondsSince2001(*dateFromSecondsSince2001(seconds)), seconds);
        EXPECT_EQ(secondsSince1970(*dateFromSecondsSince1970(seconds)), seconds);
    }
    EXPECT_EQ(isoText(*dateFromSecondsSince1970(-0.5)), QStringLiteral("1969-12-31T23:59:59Z"));
    EXPECT_EQ(dateFromIsoText(QStringLiteral("2025-03-04T13:06:07+08:00")),
              dateFromIsoText(QStringLiteral("2025-03-04T05:06:07Z")));
    EXPECT_FALSE(dateFromIsoText(QStringLiteral("2025-02-30T05:06:07Z")));
    EXPECT_FALSE(dateFromSecondsSince1970(1e300));
}
