#include "Bundle/BySequence.h"

#include "Core/Uuid.h"

bool BySequence::operator()(const SessionEvent& a, const SessionEvent& b) const {
    if (a.seq != b.seq) return a.seq < b.seq;
    if (a.offsetMs != b.offsetMs) return a.offsetMs < b.offsetMs;
    return uuidText(a.id) < uuidText(b.id);
}
