#pragma once
#include <filesystem>
#include <map>
#include <stdexcept>
#include <string>

#include "base/json.h"

namespace lumora::tongue {

// Tells all mistakes, a line for each: "content/languages/german/shop.json:3:5: error: ...".
struct Mistakes : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The English texts that one language has, with the files that say so.
struct Translations {
  struct Entry {
    std::string text;
    std::string place;  // "content/languages/german/shop.json:3:5"
  };
  std::map<std::string, Entry> entries;
  std::string contradictions;  // files that translate one text in two ways, told like Mistakes; the first holds

  static Translations Of(const std::filesystem::path& source);  // a file, or all in a folder; throws Mistakes
  // The table that the game loads.
  Json Table(const std::string& language, const std::string& code) const;
};

std::string PlaceIn(const std::filesystem::path& file, const Json& value);

}  // namespace lumora::tongue
