#include "tools/languages/check.h"

#include <functional>
#include <set>

#include "base/json_source.h"
#include "base/text.h"
#include "tools/languages/terms.h"
#include "tools/languages/translations.h"

namespace lumora::tongue {

void Check(const std::filesystem::path& root, const std::filesystem::path& live) {
  const Sources sources = Sources::Of(root, live);
  const std::set<std::string> mentions(sources.mentions.begin(), sources.mentions.end());
  const auto isLive = [&](const Term& term) { return term.place.starts_with((live / "").string()); };
  std::set<std::string> shipped;
  for (const Term& term : sources.terms)
    if (!isLive(term)) shipped.insert(term.text);

  std::vector<std::string> mistakes;
  const auto look = [&](const std::filesystem::path& translations, auto mustHave) {
    const auto [entries, contradictions] = Translations::Of(translations);
    mistakes.insert(mistakes.end(), contradictions.begin(), contradictions.end());
    for (const auto& [text, entry] : entries)
      if (!mentions.contains(text)) mistakes.push_back(entry.place + ": error: nothing says " + Json(text).Write());
    std::set<std::string> lacking;
    for (const Term& term : sources.terms)
      if (mustHave(term) && !entries.contains(term.text) && lacking.insert(term.text).second)
        mistakes.push_back(term.place + ": error: " + translations.string() + " lacks " + Json(term.text).Write());
  };
  look(root / "content/languages/english", [](const Term& term) { return term.key == LoadingStep; });
  look(root / "content/languages/german", std::not_fn(isLive));
  look(live / "german.json", [&](const Term& term) { return !shipped.contains(term.text); });
  if (!mistakes.empty()) throw std::runtime_error(Join(mistakes, "\n"));
}

}  // namespace lumora::tongue
