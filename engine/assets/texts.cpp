#include "engine/assets/texts.h"

#include <algorithm>

namespace lumora {

void TextTable::Describe(Fields& fields) {
  fields("languages", languages);
  fields("terms", terms);
}

void Texts::Add(const TextTable& table) {
  for (const std::string& added : table.languages)
    if (!std::ranges::count(languages, added)) languages.push_back(added);
  if (language.empty() && !languages.empty()) language = languages.front();
  for (const auto& [term, translations] : table.terms)
    for (const auto& [in, text] : translations) terms[term][in] = text;
  changed.Fire();
}

bool Texts::SetLanguage(std::string_view wanted) {
  if (!std::ranges::count(languages, wanted)) return false;
  if (language != wanted) {
    language = wanted;
    changed.Fire();
  }
  return true;
}

const std::string* Texts::Translate(std::string_view term) const {
  const auto* translations = terms.Find(term);
  if (!translations) return nullptr;
  const std::string* text = translations->Find(language);
  return text || languages.empty() ? text : translations->Find(languages.front());
}

std::string Texts::Fill(std::string_view text, bool translatesValues) const {
  std::string filled;
  while (!text.empty()) {
    const size_t open = text.find('{'), close = text.find('}', open);
    if (close == text.npos) break;
    filled += text.substr(0, open);
    const std::string_view name = text.substr(open + 1, close - open - 1);
    if (const auto* value = values.Find(name)) {
      std::string put = (*value)();
      const std::string* translated = translatesValues ? Translate(put) : nullptr;
      filled += translated ? *translated : put;
      text.remove_prefix(close + 1);
    } else {
      filled += '{';
      text.remove_prefix(open + 1);
    }
  }
  return filled.append(text);
}

}  // namespace lumora
