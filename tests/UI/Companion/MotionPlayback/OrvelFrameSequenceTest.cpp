#include "Support/CharacterPictures.h"

#include <gtest/gtest.h>
#include <limits>

using namespace Qt::StringLiterals;
using Fault = OrvelFrameSequence::Fault;
using Points = OrvelFrameSequence::Points;

namespace {

OrvelFrameSequence goodSequence() {
    const QString digest(64, u'a');
    return CharacterPictures::sequence(u"orvel-yawn"_s, {{u"a.webp"_s, digest, 20, 40}, {u"b.webp"_s, digest, 20, 40}});
}

QString faultOf(const OrvelFrameSequence& sequence, bool requireReviewedGeometry = true) {
    try {
        sequence.validate(requireReviewedGeometry);
    } catch (const OrvelFrameSequence::ValidationError& error) {
        return error.message();
    }
    return {};
}

Points circle(int points) {
    Points result;
    for (int i = 0; i < points; ++i) {
        const double angle = 2 * 3.14159265 * i / points;
        result.push_back({0.5 + std::cos(angle) / 2, 0.5 + std::sin(angle) / 2});
    }
    return result;
}

}  // namespace

TEST(OrvelFrameSequence, NamesTheFirstFault) {
    constexpr double infinite = std::numeric_limits<double>::infinity();
    const auto geometry = [](OrvelFrameSequence& s) -> auto& { return s.frames[1].geometry; };
    const std::vector<std::tuple<const char*, QString, std::function<void(OrvelFrameSequence&)>>> cases{
        {"good", u""_s, [](auto&) {}},
        {"version", u"invalidSequence"_s, [](auto& s) { s.schemaVersion = 2; }},
        {"no name", u"invalidSequence"_s, [](auto& s) { s.id.clear(); }},
        {"other character", u"invalidSequence"_s, [](auto& s) { s.persona = u"Orvel"_s; }},
        {"fastest", u""_s, [](auto& s) { s.sourceFPS = 240; }},
        {"too fast", u"invalidSequence"_s, [](auto& s) { s.sourceFPS = 240.5; }},
        {"endlessly fast", u"invalidSequence"_s, [=](auto& s) { s.sourceFPS = infinite; }},
        {"no frames", u"invalidSequence"_s, [](auto& s) { s.frames.clear(); }},
        {"most frames", u""_s,
         [](auto& s) {
             s.frames[0].duration = 0.01;
             s.frames.resize(36'000, s.frames[0]);
         }},
        {"too many frames", u"invalidSequence"_s,
         [](auto& s) {
             s.frames[0].duration = 0.01;
             s.frames.resize(36'001, s.frames[0]);
         }},
        {"longest", u""_s, [](auto& s) { s.frames[0].duration = s.frames[1].duration = 300; }},
        {"too long", u"invalidSequence"_s, [](auto& s) { s.frames[0].duration = 600; }},
        {"no time at all", u"invalidSequence"_s, [](auto& s) { s.frames[0].duration = s.frames[1].duration = 0; }},
        {"one frame without time", u"invalidFrame"_s, [](auto& s) { s.frames[0].duration = 0; }},
        {"end without time", u"invalidFrame"_s, [](auto& s) { s.terminal.duration = 0; }},
        {"capital digest", u"invalidResource"_s, [](auto& s) { s.resources[u"a.webp"_s].sha256[0] = u'A'; }},
        {"short digest", u"invalidResource"_s, [](auto& s) { s.resources[u"a.webp"_s].sha256.chop(1); }},
        {"unused wide picture", u"invalidResource"_s,
         [](auto& s) {
             s.resources[u"c"_s] = s.resources[u"a.webp"_s];
             s.resources[u"c"_s].width = 4097;
         }},
        {"missing picture", u"invalidFrame"_s, [](auto& s) { s.fallback.resource = u"c"_s; }},
        {"picture before frame", u"invalidResource"_s,
         [](auto& s) {
             s.frames[0].segment.clear();
             s.resources[u"a.webp"_s].height = 0;
         }},
        {"no segment", u"invalidFrame"_s, [](auto& s) { s.frames[0].segment.clear(); }},
        {"not reviewed", u"unreviewedGeometry"_s, [](auto& s) { s.terminal.geometry.reviewed = false; }},
        {"no objects", u""_s, [=](auto& s) { geometry(s).notebook = geometry(s).badge = {}; }},
        {"finest polygon", u""_s, [=](auto& s) { geometry(s).badge = circle(256); }},
        {"too fine a polygon", u"invalidGeometry"_s, [=](auto& s) { geometry(s).badge = circle(257); }},
        {"two points", u"invalidGeometry"_s, [=](auto& s) { geometry(s).badge = {{0, 0}, {1, 1}}; }},
        {"a flat polygon", u"invalidGeometry"_s, [=](auto& s) { geometry(s).notebook = {{0, 0}, {0.5, 0.5}, {1, 1}}; }},
        {"whole picture", u""_s, [=](auto& s) { geometry(s).notebook = {{0, 0}, {1, 0}, {1, 1}}; }},
        {"beyond the picture", u"invalidGeometry"_s,
         [=](auto& s) { geometry(s).notebook = {{0, 0}, {1.0000001, 0}, {1, 1}}; }},
        {"no number", u"invalidGeometry"_s,
         [=](auto& s) { geometry(s).notebook[0].x = std::numeric_limits<double>::quiet_NaN(); }},
        {"a line to glow", u""_s, [=](auto& s) { geometry(s).badgeGlow = {{{0, 0}, {1, 1}}}; }},
        {"a dot to glow", u"invalidGeometry"_s, [=](auto& s) { geometry(s).badgeGlow = {{{0, 0}}}; }},
        {"too many lines", u"invalidGeometry"_s,
         [=](auto& s) { geometry(s).notebookGlow = std::vector<Points>(33, {{0, 0}, {1, 1}}); }},
    };
    for (const auto& [name, fault, change] : cases) {
        OrvelFrameSequence sequence = goodSequence();
        change(sequence);
        EXPECT_EQ(faultOf(sequence), fault) << name;
    }

    OrvelFrameSequence unreviewed = goodSequence();
    unreviewed.terminal.geometry.reviewed = false;
    EXPECT_EQ(faultOf(unreviewed, false), QString());
}

TEST(OrvelFrameSequence, TakesOnlyPathsThatLeadDeeper) {
    const std::vector<std::pair<QString, bool>> cases{
        {u"a/b.png"_s, true},
        {u"..a.png"_s, true},
        {u"a\\b.png"_s, true},
        {u"/a.png"_s, false},
        {u"a//b.png"_s, false},
        {u"a/"_s, false},
        {u""_s, false},
        {u"./a.png"_s, false},
        {u"a/./b.png"_s, false},
        {u"a/../b.png"_s, false},
        {QString(u"a"_s + QChar(0) + u".png"_s), false},
    };
    for (const auto& [path, isGood] : cases) {
        OrvelFrameSequence sequence = goodSequence();
        sequence.resources[u"a.webp"_s].path = path;
        EXPECT_EQ(faultOf(sequence), isGood ? QString() : u"invalidResource"_s) << path.toStdString();
    }
}

TEST(OrvelFrameSequence, IsStoredUnderItsNames) {
    OrvelFrameSequence sequence = goodSequence();
    sequence.frames[0].geometry.badgeGlow = {{{0, 0}, {1, 0.5}}};
    const QJsonObject json = toJson(sequence).toObject();
    EXPECT_EQ(json[u"resources"].toObject()[u"a.webp"].toObject().keys(),
              (QStringList{u"height"_s, u"path"_s, u"sha256"_s, u"width"_s}));
    EXPECT_EQ(json[u"frames"][0][u"geometry"].toObject().keys(),
              (QStringList{u"badge"_s, u"badgeGlow"_s, u"notebook"_s, u"reviewed"_s}));
    const auto read = fromJson<OrvelFrameSequence>(writeJson(json));
    EXPECT_EQ(read.resources, sequence.resources);
    EXPECT_EQ(read.frames, sequence.frames);

    QJsonObject incomplete = json;
    incomplete.remove(u"fallback");
    EXPECT_THROW(fromJson<OrvelFrameSequence>(incomplete), JsonError);
}
