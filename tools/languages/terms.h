#pragma once
#include <filesystem>
#include <string>
#include <vector>

// Which English texts the player reads, and where they stand.
namespace lumora::tongue {

struct Term {
  std::string text;
  std::string place;  // "content/levels/level_02.json:2:11"
  std::string key;    // of a document, such as "title", or LoadingStep
};
// What the code calls a step of a loading screen. English players read another text, too.
constexpr const char* LoadingStep = "loading step";

struct Sources {
  std::vector<Term> terms;            // without names, numbers and signs, which are the same in every language
  std::vector<std::string> mentions;  // every text at all: code may choose among them at run time

  // `root` holds "content" and the rooms of the code, `live` stands for its content/live.
  static Sources Of(const std::filesystem::path& root, const std::filesystem::path& live);
};

// Some word that could be another one elsewhere: more than a name of this game, numbers, tags and "{0}".
bool HasWords(std::string_view text, const std::vector<std::string>& names);

}  // namespace lumora::tongue
