/*
 * Keeps one table of terms and texts for each language and translates through the current one. A
 * new table or a change of language fires changed, so that listeners can fetch their texts again.
 * Before a change, the old texts are noted with their terms, which lets TellAnew translate what
 * was already told.
 */
#include "engine/assets/texts.h"

#include <algorithm>

namespace lumora {

void TextTable::Describe(Fields& fields) {
  fields("language", language);
  fields("code", code);
  fields("texts", texts);
}

// Table 0 is always there, as current and FollowSystem's fallback rely on it. While it has no
// texts, Translate gives back the terms themselves.
Texts::Texts(World&) {
  tables.emplace_back();
  tables[0].language = "English";
  tables[0].code = "en";
}

void Texts::Add(const TextTable& table) {
  auto known = std::ranges::find(tables, table.language, &TextTable::language);
  if (known == tables.end()) {
    tables.push_back(table);
  } else {
    for (const auto& [term, text] : table.texts) known->texts[term] = text;
  }
  changed.Fire();
}

std::vector<std::string> Texts::Languages() const {
  std::vector<std::string> names;
  for (const TextTable& table : tables) names.push_back(table.language);
  return names;
}

bool Texts::SetLanguage(std::string_view language) {
  const auto wanted = std::ranges::find(tables, language, &TextTable::language);
  if (wanted != tables.end()) Speak(wanted - tables.begin());
  return wanted != tables.end();
}

void Texts::FollowSystem(std::string_view code) {
  const auto wanted = std::ranges::find(tables, code, &TextTable::code);
  Speak(wanted == tables.end() ? 0 : wanted - tables.begin());
}

void Texts::Speak(size_t table) {
  if (current == table) return;
  termsBefore.Clear();
  // Only the language just left is remembered. When two terms share a text, the later one wins.
  for (const auto& [term, text] : tables[current].texts) termsBefore[text] = term;
  current = table;
  changed.Fire();
}

std::string Texts::Translate(std::string_view term) const {
  const std::string* text = tables[current].texts.Find(term);
  return text ? *text : std::string(term);
}

std::string Texts::TellAnew(const std::string& toldBefore) const {
  const std::string* term = termsBefore.Find(toldBefore);
  return Translate(term ? *term : toldBefore);
}

std::string Texts::Fill(std::string_view text, bool translatesValues) const {
  std::string filled;
  while (!text.empty()) {
    // With name giving "Ann" and x unknown, "Hi {name}, {x}" becomes "Hi Ann, {x}". After an
    // unknown name only its brace is passed, so "{a {name}" still becomes "{a Ann".
    const size_t open = text.find('{'), close = text.find('}', open);
    if (close == text.npos) break;
    filled += text.substr(0, open);
    const std::string_view name = text.substr(open + 1, close - open - 1);
    if (const auto* value = values.Find(name)) {
      filled += translatesValues ? Translate((*value)()) : (*value)();
      text.remove_prefix(close + 1);
    } else {
      filled += '{';
      text.remove_prefix(open + 1);
    }
  }
  return filled.append(text);
}

}  // namespace lumora
