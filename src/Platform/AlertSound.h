#pragma once

/// The desktop's sound for something that can't be done. Silent where the user has turned it off.
void playAlertSound();
