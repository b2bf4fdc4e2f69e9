#pragma once
#include <filesystem>
#include <functional>

#include "base/json.h"

namespace lumora {

// Hands to `take` what an earlier run saved in the file, if there is one. A file that cannot be opened, or that `take`
// refuses by throwing, is logged and kept as `aside`: the next save must not wipe out what somebody may still mend.
// Other users of the machine cannot read it any more.
void ReadSavedJson(const std::filesystem::path& file, const std::filesystem::path& aside,
                   const std::function<void(const Json& saved)>& take);

}  // namespace lumora
