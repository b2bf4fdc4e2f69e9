#pragma once
#include <string>
#include <string_view>

#include "base/json.h"

namespace lumora::backend {

// Calls that are made before the player has a token carry this value in the header "X-Sig". It binds the body, a JSON
// object, to the time of sending ("2024-03-05T14:07:09.123Z[UTC]"). No secret enters it. Throws JsonError for any other
// body.
std::string ComputeSignature(std::string_view signable, std::string_view timestamp);

// Appends the text that is signed: every value in one fixed form, the members of objects sorted by name.
void FoldJson(const Json& value, std::string& text);

// The order of the backend's texts: by units of UTF-16, in which the letters from U+E000 to U+FFFF come last.
bool IsBeforeInUtf16(std::string_view a, std::string_view b);

// An older form. Unused in this game.
std::string ComputeSignatureObsolete(std::string_view signable, std::string_view salt, std::string_view key);

}  // namespace lumora::backend
