#pragma once

#include "Core/Error.h"

#include <optional>
#include <vector>

class JsonMembers;

namespace SemanticTaskCompiler {

/// What a language model is told about one recorded task: evidence it may cite, targets it may name, and the
/// examples and confirmations that its answer has to carry over.
///
/// Reading one from JSON also checks it with validateInput.
struct Input {
    struct Evidence {
        QString ref;
        QString kind;
        QString content;

        bool operator==(const Evidence&) const = default;
        void describe(JsonMembers& json);
    };

    struct AllowedTarget {
        QString ref;
        QString kind;
        QString value;
        std::optional<QString> displayName;
        QString evidenceRef;  ///< the evidence that shows the target

        bool operator==(const AllowedTarget&) const = default;
        void describe(JsonMembers& json);
    };

    struct HistoricalExampleConstraint {
        QString id;
        bool mustNotRepeat = false;
        QString evidenceRef;

        bool operator==(const HistoricalExampleConstraint&) const = default;
        void describe(JsonMembers& json);
    };

    QString schemaVersion;  ///< one of inputSchemaV1 and inputSchemaV2
    QString sourceTaskID;
    QString title;
    QString mode;
    bool requiresNewInstance = false;  ///< the next run picks a new instance instead of reusing a recorded one
    std::vector<Evidence> evidence;
    std::vector<AllowedTarget> allowedTargets;
    std::vector<HistoricalExampleConstraint> historicalExamples;
    std::vector<QString> requiredConfirmationGates;
    /// Names of recorded targets, for checks on this computer only: never written to JSON.
    std::vector<QString> localHistoricalTargetTokens;

    bool operator==(const Input&) const = default;
    void describe(JsonMembers& json);
};

/// Made by the compiler from a task document, and made by the recording organiser.
inline constexpr QLatin1StringView inputSchemaV1("semantic-task-input.v1");
inline constexpr QLatin1StringView inputSchemaV2("semantic-task-input.v2");

/// An input that must not be sent. Its text reads `exceedsLimit("Too many evidence items.")`.
class InputError final : public Error {
  public:
    enum class Kind { invalid, exceedsLimit };

    InputError(Kind kind, const QString& reason);

    Kind kind() const { return kind_; }
    const QString& reason() const { return reason_; }

  private:
    Kind kind_;
    QString reason_;
};

/// Throws an InputError for the first limit or rule that the input breaks.
void validateInput(const Input& input);

}  // namespace SemanticTaskCompiler
