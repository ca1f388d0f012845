#include "Core/Models/Bundle/BundlePolicies.h"

#include "Core/Json/JsonRecord.h"

void BundleCapturePolicy::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
    json.member("eventRetention", eventRetention);
    json.member("assetReuse", assetReuse);
    json.member("uncertaintyBehavior", uncertaintyBehavior);
    json.member("parameters", parameters);
}

void BundleTaskAssemblyPolicy::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
    json.member("defaultIntent", defaultIntent);
    json.member("recordedExampleBehavior", recordedExampleBehavior);
    json.member("nextActionBehavior", nextActionBehavior);
    json.member("clarificationBehavior", clarificationBehavior);
}
