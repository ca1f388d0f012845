#include "Core/Text/CodePoints.h"

#include <unicode/uchar.h>

namespace {

bool isOneOf(uint32_t categories, char32_t codePoint) {
    return (U_GET_GC_MASK(static_cast<UChar32>(codePoint)) & categories) != 0;
}

}  // namespace

bool Text::isLetter(char32_t codePoint) { return isOneOf(U_GC_L_MASK | U_GC_M_MASK, codePoint); }

bool Text::isAlphanumeric(char32_t codePoint) { return isOneOf(U_GC_L_MASK | U_GC_M_MASK | U_GC_N_MASK, codePoint); }

bool Text::isControl(char32_t codePoint) { return isOneOf(U_GC_CC_MASK | U_GC_CF_MASK, codePoint); }

bool Text::isIdeograph(char32_t codePoint) {
    return (codePoint >= 0x3400 && codePoint <= 0x4DBF) || (codePoint >= 0x4E00 && codePoint <= 0x9FFF) ||
           (codePoint >= 0xF900 && codePoint <= 0xFAFF);
}
