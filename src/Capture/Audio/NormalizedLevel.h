#pragma once

struct PcmBuffer;

/// How loud the first channel is, for a meter: 0 from -60 dB down, 1 at full scale.
float normalizedLevel(const PcmBuffer& sound);
