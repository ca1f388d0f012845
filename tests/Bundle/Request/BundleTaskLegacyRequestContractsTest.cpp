#include "Bundle/Request/BundleTaskLegacyRequestContracts.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Json/JsonRecord.h"
#include "Support/Printing.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

/// `dispatch` as the two earlier generations stored it.
BundleTaskDocument::DispatchContract storedDispatch(const char* requestTemplateID, const char* archiveReference) {
    auto dispatch = fromJson<BundleTaskDocument::DispatchContract>(QByteArray(R"json({
        "trigger": "user-request-text-with-persistent-local-archive-path",
        "externalPromptRequired": true,
        "clipboardPayload": "single-request-text-with-persistent-local-archive-path",
        "maximumAutomaticPasteEvents": 1,
        "automaticSendAllowed": false,
        "receiverStartBehavior": "read-persistent-local-archive-TASK.md-and-begin-after-explicit-request",
        "confirmationGates": [
            "vantle-message-send", "login", "system-permission", "payment", "identity-verification",
            "public-representation-or-publication", "final-submission", "irreversible-external-write"
        ]
    })json"));
    dispatch.requestTemplateID = QString::fromUtf8(requestTemplateID);
    dispatch.archiveReference = QString::fromUtf8(archiveReference);
    return dispatch;
}

BundleTaskDocument generation1() {
    return {.authority = {.instructionFile = u"TASK.md"_s},
            .dispatch = storedDispatch("pemble-local-archive-v1", "absolute-path-plus-sha256")};
}

BundleTaskDocument generation2() {
    return {.authority = {.instructionFile = u"TASK.md"_s},
            .dispatch = storedDispatch("pemble-local-archive-v2", "persistent-local-path-with-internal-integrity")};
}

}  // namespace

// A stored bundle is recognised by the wording of its time. When one of these digests changes, it no longer is.
TEST(BundleTaskLegacyRequestContracts, NeverChangeTheirWording) {
    const auto digest = [](const QString& text) { return VantleFileHash::hexDigest(text.toUtf8()); };
    EXPECT_EQ(digest(BundleTaskLegacyRequestV1Contract::authorityAndDispatchMarkdown()),
              u"12e14aaebddf3c22181e2deb4da93bbc18735e8efe0819ea450495d3030f8730"_s);
    EXPECT_EQ(digest(BundleTaskLegacyRequestV2Contract::authorityAndDispatchMarkdown()),
              u"d00256e58d1defb77248256665619ea60b9972c315f7015bb58eb5c5267e3695"_s);
}

TEST(BundleTaskLegacyRequestContracts, RecogniseTheirOwnBundles) {
    const auto taskMarkdown = [](const QString& contract) { return u"# 报价\n\n"_s + contract + u"\n\n更多"_s; };
    const QString text1 = taskMarkdown(BundleTaskLegacyRequestV1Contract::authorityAndDispatchMarkdown());
    const QString text2 = taskMarkdown(BundleTaskLegacyRequestV2Contract::authorityAndDispatchMarkdown());
    EXPECT_TRUE(BundleTaskLegacyRequestV1Contract::matches(generation1(), text1));
    EXPECT_TRUE(BundleTaskLegacyRequestV2Contract::matches(generation2(), text2));
    EXPECT_FALSE(BundleTaskLegacyRequestV1Contract::matches(generation2(), text1 + text2));
    EXPECT_FALSE(BundleTaskLegacyRequestV2Contract::matches(generation1(), text1 + text2));

    QString changed = text2;
    changed.replace(u"`payment`, "_s, QString());
    EXPECT_FALSE(BundleTaskLegacyRequestV2Contract::matches(generation2(), changed));

    using Change = void (*)(BundleTaskDocument&);
    const Change changes[] = {
        [](BundleTaskDocument& task) { task.format.version = 5; },
        [](BundleTaskDocument& task) { task.authority.instructionFile = u"README.md"_s; },
        [](BundleTaskDocument& task) { task.dispatch.archiveReference.reset(); },
        [](BundleTaskDocument& task) { task.dispatch.requestTemplateID = u"pemble-local-archive-v3"_s; },
        [](BundleTaskDocument& task) {
            std::swap(task.dispatch.confirmationGates[0], task.dispatch.confirmationGates[1]);
        },
    };
    for (const Change& change : changes) {
        BundleTaskDocument task = generation2();
        change(task);
        EXPECT_FALSE(BundleTaskLegacyRequestV2Contract::matches(task, text2)) << &change - changes;
    }
}
