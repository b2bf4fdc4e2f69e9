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

// The game's English texts in another language, as a document writes them:
//
//   {"class": "TextTable", "language": "German", "code": "de", "texts": {"Lives are full!": "Alle Leben sind da!"}}
class TextTable : public Asset {
 public:
  std::string language, code;  // as the player and ISO 639-1 call it
  OrderedMap<std::string, std::string> texts;
  void Describe(Fields& fields) override;
};

// A file "NAME.txt", as it stands.
struct TextAsset : Asset {
  explicit TextAsset(std::string text) : text(std::move(text)) {}
  std::string text;
};

// The game's texts in the player's language: GetWorld().Use<Texts>().Translate("Lives are full!")
class Texts {
 public:
  explicit Texts(World&);

  void Add(const TextTable& table);  // of two translations the one added later holds

  std::vector<std::string> Languages() const;  // "English" is the first
  const std::string& Language() const { return tables[current].language; }
  bool SetLanguage(std::string_view language);  // false when there is no such table
  void FollowSystem(std::string_view code);     // speaks English where it lacks the system's language
  Event<> changed;                              // another language, or more texts

  // A text without a translation stands for itself.
  std::string Translate(std::string_view term) const;
  // For what still stands on the screen when the language has changed. Other words stay as they are.
  std::string TellAnew(const std::string& toldBefore) const;

  // Puts values in place of "{name}"; names without a value stay as they are. A value may itself be a term, which is
  // then translated.
  std::string Fill(std::string_view text, bool translatesValues = true) const;
  OrderedMap<std::string, std::function<std::string()>> values;

 private:
  void Speak(size_t table);

  std::vector<TextTable> tables;  // that of English is empty
  size_t current = 0;
  OrderedMap<std::string, std::string> termsBefore;  // by what they were in the last language
};

}  // namespace lumora
