#pragma once
#include <filesystem>

namespace lumora::tongue {

// Looks for texts that lack a language, and for translations of what nobody says. Throws a std::runtime_error with a
// line for each, at its place.
//
// `root` holds "content" and the rooms of the code, `live` what is published. That must also speak to builds that do
// not know it, so its German stands in a file "german.json" of its own.
void Check(const std::filesystem::path& root, const std::filesystem::path& live);

}  // namespace lumora::tongue
