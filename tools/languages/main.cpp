// make_languages table OUT      puts the files of content/languages/german together into the one that the game loads
// make_languages check          looks for texts without German, and for German that nobody can read
//
// What is published must also speak to builds that do not know it: its German stands in content/live/german.json.
//
// Run it from the top of the tree.
#include <cstdio>
#include <set>

#include "base/files.h"
#include "tools/languages/terms.h"
#include "tools/languages/translations.h"

using namespace lumora;

namespace {

void Check(const tongue::Translations& shipped) {
  const auto live = tongue::Translations::Of("content/live/german.json");
  const tongue::Sources sources = tongue::Sources::Of("");
  std::set<std::string> said(sources.mentions.begin(), sources.mentions.end());
  std::string mistakes = shipped.contradictions;
  std::set<std::string> known;  // to the build, or told
  for (const bool isLive : {false, true}) {
    const tongue::Translations& german = isLive ? live : shipped;
    for (const tongue::Term& term : sources.terms) {
      if (term.place.starts_with("content/live/") != isLive || !known.insert(term.text).second) continue;
      if (!german.entries.contains(term.text))
        mistakes += term.place + ": error: content/" + (isLive ? "live/german.json" : "languages/german") + " lacks " +
                    Json(term.text).Write() + '\n';
    }
    for (const auto& [text, entry] : german.entries)
      if (!said.contains(text)) mistakes += entry.place + ": error: nothing says " + Json(text).Write() + '\n';
  }
  if (!mistakes.empty()) throw tongue::Mistakes(mistakes);
}

}  // namespace

int main(int count, char** arguments) try {
  const std::string verb = count > 1 ? arguments[1] : "";
  const auto german = tongue::Translations::Of("content/languages/german");
  if (verb == "table" && count == 3) {
    const std::filesystem::path file = std::filesystem::path(arguments[2]) / "resources/languages/German.json";
    if (!WriteFile(file, german.Table("German", "de").Write(true)))
      throw tongue::Mistakes("cannot write " + file.string() + '\n');
  } else if (verb == "check") {
    Check(german);
  } else {
    return std::fputs("usage: make_languages table OUT | check\n", stderr), 2;
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
