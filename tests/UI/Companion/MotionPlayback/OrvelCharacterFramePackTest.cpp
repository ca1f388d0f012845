#include "Support/CharacterPictures.h"
#include "Support/FailureText.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// A good pack, to be spoiled in one place.
struct Pack {
    Pack() {
        const auto rest = pictures.add(u"rest.png"_s, Qt::red), moved = pictures.add(u"moved.png"_s, Qt::green),
                   asleep = pictures.add(u"asleep.png"_s, Qt::blue);
        auto sequence = [&](const QString& action, const auto& first, const auto& last) {
            auto result = CharacterPictures::sequence(u"orvel-"_s + action, {first, moved});
            result.resources[rest.path] = rest;
            result.resources[last.path] = last;
            result.fallback.resource = rest.path;
            result.terminal.resource = last.path;
            return result;
        };
        sequences[u"neutral"_s] = CharacterPictures::sequence(u"orvel-neutral"_s, {rest});
        for (const QString& action : OrvelCharacterFramePack::requiredActions()) {
            manifest.clips.push_back({action, action + u".json"_s});
            sequences[action] =
                sequence(action, action == u"wake"_s ? asleep : rest, action == u"sleepy"_s ? asleep : rest);
        }
        pictures.add(u"badge.png"_s, Qt::yellow);
    }

    QString fault() {
        for (const auto& [name, sequence] : sequences) {
            pictures.folder.write(name + u".json"_s, writeJson(toJson(sequence)));
        }
        pictures.folder.write(u"pack.json"_s, writeJson(toJson(manifest)));
        return failureTextOf([&] {
            const QString root = pictures.folder.path();
            const auto loaded = OrvelCharacterFramePack::read(root).loadSequences(root);
            EXPECT_EQ(loaded.neutral.id, u"orvel-neutral"_s);
            EXPECT_EQ(loaded.clips.size(), 7u);
            EXPECT_EQ(loaded.clips[3].id, u"orvel-"_s + manifest.clips[3].action);
        });
    }
    OrvelFrameSequence& yawn() { return sequences[u"yawn"_s]; }

    CharacterPictures pictures;
    std::map<QString, OrvelFrameSequence> sequences;
    OrvelCharacterFramePack manifest{.persona = u"orvel"_s,
                                     .visualReview = u"accepted-production"_s,
                                     .neutral = u"neutral.json"_s,
                                     .badge = u"badge.png"_s};
};

}  // namespace

TEST(OrvelCharacterFramePack, AcceptsOnlyClipsThatJoinUp) {
    const std::vector<std::tuple<const char*, QString, std::function<void(Pack&)>>> cases{
        {"good", u""_s, [](Pack&) {}},
        {"version", u"incompleteAcceptance"_s, [](Pack& p) { p.manifest.schemaVersion = 2; }},
        {"nobody looked", u"incompleteAcceptance"_s, [](Pack& p) { p.manifest.visualReview = u"accepted"_s; }},
        {"a clip less", u"incompleteAcceptance"_s, [](Pack& p) { p.manifest.clips.pop_back(); }},
        {"a clip twice", u"incompleteAcceptance"_s,
         [](Pack& p) { p.manifest.clips.push_back(p.manifest.clips.front()); }},
        {"outside", u"invalidManifest"_s, [](Pack& p) { p.manifest.neutral = u"../neutral.json"_s; }},
        {"a badge outside", u"invalidManifest"_s, [](Pack& p) { p.manifest.badge = u"/badge.png"_s; }},
        {"another name", u"invalidManifest"_s, [](Pack& p) { p.yawn().id = u"orvel-wake"_s; }},
        {"another neutral name", u"invalidManifest"_s, [](Pack& p) { p.sequences[u"neutral"_s].id += u'2'; }},
        {"another character", u"wrongPersona"_s, [](Pack& p) { p.yawn().persona = u"irvessa"_s; }},
        {"a larger picture", u"invalidEndpoint"_s, [](Pack& p) { p.yawn().resources[u"moved.png"_s].width = 21; }},
        {"another fallback", u"invalidEndpoint"_s, [](Pack& p) { p.yawn().fallback.resource = u"moved.png"_s; }},
        {"a jump at the start", u"invalidEndpoint"_s, [](Pack& p) { p.yawn().frames[0].resource = u"moved.png"_s; }},
        {"a jump at the end", u"invalidEndpoint"_s, [](Pack& p) { p.yawn().terminal.resource = u"moved.png"_s; }},
        {"wakes elsewhere", u"invalidEndpoint"_s,
         [](Pack& p) { p.sequences[u"wake"_s].frames[0].resource = u"moved.png"_s; }},
        {"the same picture in another file", u""_s,
         [](Pack& p) { p.yawn().resources[u"rest.png"_s].path = u"copy.png"_s; }},
        {"outlines that nobody checked", u"unreviewedGeometry"_s,
         [](Pack& p) { p.yawn().terminal.geometry.reviewed = false; }},
    };
    for (const auto& [name, fault, spoil] : cases) {
        Pack pack;
        spoil(pack);
        EXPECT_EQ(pack.fault(), fault) << name;
    }
}

TEST(OrvelCharacterFramePack, ReadsNothingOutsideItsFolderOrTooLarge) {
    Pack pack;
    ASSERT_EQ(pack.fault(), QString());
    const auto& folder = pack.pictures.folder;
    const TemporaryFolder elsewhere;
    const auto refuses = [&] {
        return failureTextOf([&] { pack.manifest.loadSequences(folder.path()); }) == u"invalidManifest"_s;
    };

    pack.manifest.neutral = u"link/neutral.json"_s;
    elsewhere.write(u"neutral.json"_s, folder.read(u"neutral.json"_s));
    folder.makeLink(u"link"_s, elsewhere.path());
    EXPECT_TRUE(refuses());

    pack.manifest.neutral = u"large.json"_s;
    constexpr int limit = 16 * 1024 * 1024;
    folder.write(u"large.json"_s, folder.read(u"neutral.json"_s).leftJustified(limit));
    EXPECT_FALSE(refuses());
    folder.write(u"large.json"_s, folder.read(u"neutral.json"_s).leftJustified(limit + 1));
    EXPECT_TRUE(refuses());
    folder.write(u"large.json"_s);
    EXPECT_TRUE(refuses());
}
