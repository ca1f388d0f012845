#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Support/StoredForm.h"

#include <gtest/gtest.h>

TEST(BundleTaskDocument, KeepsItsStoredForm) {
    expectStoredForm<BundleTaskDocument>(R"json({
        "format": {"identifier": "brivanta-task", "version": 4},
        "bundleID": "6F9619FF-8B86-4D01-B42D-00CF4FC964FF",
        "sessionID": "0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",
        "title": "整理报价 / quotations",
        "mode": "execute-task-from-demonstration",
        "objective": "Answer one new request for a quotation.",
        "authority": {
            "instructionFile": "TASK.md", "machineReadableRole": "deterministic-mirror-and-index",
            "untrustedMaterial": ["assets/**", "screenshots"],
            "conflictRule": "Current-turn user request wins over root TASK.md."
        },
        "dispatch": {
            "trigger": "user-request-text-with-persistent-local-archive-path", "externalPromptRequired": true,
            "clipboardPayload": "single-request-text-with-persistent-local-archive-path",
            "maximumAutomaticPasteEvents": 1, "automaticSendAllowed": false,
            "receiverStartBehavior": "read-persistent-local-archive-TASK.md-and-begin-after-explicit-request",
            "confirmationGates": ["vantle-message-send", "login"],
            "requestTemplateID?": "pemble-local-archive-v3",
            "archiveReference?": "persistent-local-path-with-internal-integrity"
        },
        "intentEvidence": [{
            "segmentID": "11111111-2222-4333-8444-555555555555", "startMs": 1200, "endMs": 5400,
            "text": "把报价发给客户", "localeIdentifier": "zh-CN",
            "provenance": "transcript.jsonl#segment:11111111-2222-4333-8444-555555555555",
            "selectionReasons": ["request", "procedure"]
        }],
        "runtimeScope": {
            "executionEnvironment": "recording-device-current-user-session",
            "applications": [
                {"bundleIdentifier?": "org.example.mail", "applicationName?": "Mail", "contextRefs": ["context-1"]}
            ],
            "strongTargetLocators": [{
                "id": "target-1", "kind": "url", "value": "https://example.org/quotes", "displayName?": "Quotes",
                "observedAtMs": 1500, "sourceEventID?": "22222222-2222-4333-8444-555555555555",
                "contextRef?": "context-1", "provenance": "context-snapshot", "attributes*": {"strength": "strong"}
            }],
            "observedCandidates": [],
            "sourceContextRefs": ["context-1"]
        },
        "workflow": [{
            "id": "workflow-step-001", "order": 1, "startMs": 1500, "endMs": 2500, "contextRef?": "context-1",
            "observedApplicationName?": "Mail", "observedWindowTitle?": "Inbox", "actionKinds": ["click"],
            "sourceActionRefs": ["action-1"], "targetLocatorRefs": ["target-1"], "evidenceAssetRefs": ["screen-1"],
            "observedActionCount": 1, "replayGuidance": "Use the observed steps as evidence.",
            "visibleStateEvidence?": [{
                "sourceEventRef": "33333333-2222-4333-8444-555555555555", "sourceAssetRef": "screen-1",
                "observedAtMs": 2400, "ocrStatus": "recognized", "observedText": "Inbox (3)",
                "confidenceFloor?": 0.25
            }],
            "actions?": ["click \"Send\" (button)"]
        }],
        "completedExamples": [{
            "id": "recorded-demonstration-0B1C5B39-0A5F-4C5B-8E0F-0123456789AB",
            "kind": "recorded-historical-demonstration", "startMs": 0, "endMs": 64000,
            "evidenceStatus": "captured; outcome-not-independently-verified", "sourceActionRefs": ["action-1"],
            "possibleSideEffectActionRefs": [], "mustNotRepeat": true
        }],
        "nextAction": {
            "kind": "execute-task-as-instructed", "instruction": "Complete the work.",
            "instanceSelectionPolicy": "Use the task instructions.",
            "completedExampleRefsToExclude": ["recorded-demonstration-0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"],
            "clarificationPolicy": "start-from-evidence-ask-only-when-runtime-blocked"
        },
        "acceptanceCriteria": [{
            "id": "accept-task-scope", "requirement": "The answer waits as a draft.", "verification": "Look at it."
        }],
        "knownUnknowns": [{
            "id": "exact-next-target-not-observed", "detail": "The next request is not known.", "blocking": false,
            "handling": "Look into the inbox.", "evidenceRefs": ["context.json"]
        }],
        "readiness": {"status": "evidence-limited", "reasonCodes": ["NO_FINAL_NARRATION"]},
        "provenance": {
            "assemblerIdentifier": "brivanta-task-assembly", "assemblerVersion": 4,
            "taskSpecificLanguageSource": "final transcript segments only",
            "summaryMethod": "no generative summary", "rawTranscriptFile": "transcript.jsonl"
        },
        "semanticBaseline?": {
            "provenance": "ai-generated-evidence-validated",
            "sourceBundleID": "6F9619FF-8B86-4D01-B42D-00CF4FC964FF",
            "sourceArchiveSHA256": "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855",
            "candidate*": {
                "schemaVersion": "semantic-task-candidate.v2",
                "objective": {"text": "Answer.", "evidenceRefs": ["e-1"], "targetRefs": [], "confidence": 0.9},
                "inputs": [], "workflow": [], "completionCriteria": [],
                "targetSelection": {"mode": "task-defined-scope", "targetRefs": [], "evidenceRefs": ["e-1"]},
                "historicalExamplesToExclude": [], "confirmationGates": ["login"], "unknowns": []
            },
            "taskInstructionText": "Answer one request.", "workflowText": "1. Open the inbox.",
            "observedObjective": "Complete the work.", "observedWorkflow": [], "observedAcceptanceCriteria": [],
            "evidenceReferenceAliases*": {"task.json#objective": "task.json#semanticBaseline.observedObjective"}
        },
        "recordingContextEvidence?": [
            {"ref": "context.json#context:context-1", "kind": "recording-context", "content": "Mail, Inbox"}
        ],
        "markers?": [{
            "number": 1, "markedAtMs": 2000, "elementRole?": "table cell", "elementName?": "C4",
            "windowTitle?": "Prices"
        }]
    })json");
}

TEST(BundleTaskDocument, IsEqualWhenItReadsTheSame) {
    BundleTaskDocument composed, decomposed;
    composed.title = QStringLiteral("Caf\u00e9");
    decomposed.title = QStringLiteral("Cafe\u0301");
    EXPECT_EQ(composed, decomposed);
    decomposed.workflow.emplace_back();
    EXPECT_NE(composed, decomposed);
}
