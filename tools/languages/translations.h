#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "base/json.h"

namespace lumora::tongue {

// The English texts that one language has, with the files that say so.
struct Translations {
  struct Entry {
    std::string text;
    std::string place;  // "content/languages/german/shop.json:3:5"
  };
  std::map<std::string, Entry> entries;
  std::vector<std::string> contradictions;  // a line for each text with two translations, of which the first holds

  // A file, or all in a folder, if there are any. Throws a std::runtime_error with a line for each that cannot be read.
  static Translations Of(const std::filesystem::path& source);
  // The table that the game loads.
  Json Table(const std::string& language, const std::string& code) const;
};

std::string PlaceIn(const std::filesystem::path& file, const Json& value);

}  // namespace lumora::tongue
