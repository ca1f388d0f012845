#pragma once

class Activity;
class PermissionSetup;
class QString;

/// In a few words, what the application does or waits for.
QString statusTitle(const Activity& activity, const PermissionSetup& permissions);
