#include "Bundle/BySequence.h"

#include "Core/Uuid.h"

#include <tuple>

bool BySequence::operator()(const SessionEvent& a, const SessionEvent& b) const {
    const auto key = [](const SessionEvent& event) {
        return std::tuple(event.seq, event.offsetMs, uuidText(event.id));
    };
    return key(a) < key(b);
}
