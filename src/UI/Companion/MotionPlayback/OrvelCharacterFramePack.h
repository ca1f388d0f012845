#pragma once

#include "UI/Companion/MotionPlayback/OrvelFrameSequence.h"

#include <set>

/// The folder with all that a character needs on the desktop, as its "pack.json" describes it: the neutral picture that
/// it rests on, one clip for each thing that it does, and the badge that is left of it at the screen's edge.
struct OrvelCharacterFramePack {
    struct Clip {
        QString action;
        QString manifest;  ///< the path of its sequence

        void describe(JsonMembers& json);
    };

    enum class Fault {
        incompleteAcceptance,  ///< the list isn't complete, or nobody has looked at the pictures
        invalidManifest,       ///< a path, a file's size or a sequence's name
        wrongPersona,
        invalidEndpoint,  ///< the picture would jump from one clip to the next
    };
    using PackError = CaseError<Fault>;

    struct Sequences {
        OrvelFrameSequence neutral;
        std::vector<OrvelFrameSequence> clips;  ///< in the order of the pack
    };

    static const std::set<QString>& requiredActions();

    int schemaVersion = 1;
    QString persona;
    QString visualReview;
    QString neutral;  ///< the path of the neutral sequence
    QString badge;    ///< the path of the badge's picture
    std::vector<Clip> clips;

    void describe(JsonMembers& json);

    /// Reads the folder's "pack.json". Throws PackError, JsonError or FileError.
    static OrvelCharacterFramePack read(const QString& root);

    /// Where a path of the pack leads below its folder. Throws PackError when that is outside, or FileError.
    static QString containedURL(const QString& path, const QString& root);

    /// All sequences, each one valid, and joined so that the character never jumps: a clip begins and ends on the
    /// neutral picture; only `sleepy` ends where `wake` begins. Throws PackError, ValidationError, JsonError or
    /// FileError.
    Sequences loadSequences(const QString& root) const;

  private:
    OrvelFrameSequence loadSequence(const QString& path, const QString& root, const QString& id) const;
};
template <>
struct RawValues<OrvelCharacterFramePack::Fault> {
    static constexpr std::array texts{"incompleteAcceptance", "invalidManifest", "wrongPersona", "invalidEndpoint"};
};
