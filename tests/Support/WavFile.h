#pragma once

#include "Support/CraftedArchive.h"

/// A WAV file with 10,000 samples a second.
inline QByteArray wavFile(quint32 sampleCount) {
    const auto number = [](auto... numbers) { return CraftedArchive::record(numbers...); };
    const quint32 rate = 10'000;
    const quint16 bytesPerSample = 2;
    const quint32 size = sampleCount * bytesPerSample;
    return "RIFF" + number(36 + size) + "WAVEfmt " +
           number(quint32{16}, quint16{1}, quint16{1}, rate, rate * bytesPerSample, bytesPerSample, quint16{16}) +
           "data" + number(size) + QByteArray(size, '\0');
}
