#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "base/ordered_map.h"
#include "engine/assets/asset.h"

namespace lumora {

class World;

// Translations, as a document writes them:
//
//   {
//     "class": "TextTable",
//     "languages": ["English", "German"],
//     "terms": {"Lives/Full": {"English": "Lives are full, {player}!", "German": "Leben sind voll, {player}!"}}
//   }
class TextTable : public Asset {
 public:
  std::vector<std::string> languages;  // offered to the player
  OrderedMap<std::string, OrderedMap<std::string, std::string>> terms;
  void Describe(Fields& fields) override;
};

// A file "NAME.txt", as it stands.
struct TextAsset : Asset {
  explicit TextAsset(std::string text) : text(std::move(text)) {}
  std::string text;
};

// The game's texts in the player's language: GetWorld().Use<Texts>().Translate("Lives/Full")
class Texts {
 public:
  explicit Texts(World&) {}

  void Add(const TextTable& table);  // of two translations the one added later holds

  const std::vector<std::string>& Languages() const { return languages; }
  const std::string& Language() const { return language; }  // at first the first one added
  bool SetLanguage(std::string_view language);              // false when it is not among them
  Event<> changed;                                          // another language, or more texts

  // Null when the term is unknown; a term that lacks this language is told in the first one.
  const std::string* Translate(std::string_view term) const;

  // Puts values in place of "{name}"; names without a value stay as they are. A value may itself be a term, which is
  // then translated.
  std::string Fill(std::string_view text, bool translatesValues = true) const;
  OrderedMap<std::string, std::function<std::string()>> values;

 private:
  std::vector<std::string> languages;
  std::string language;
  OrderedMap<std::string, OrderedMap<std::string, std::string>> terms;
};

}  // namespace lumora
