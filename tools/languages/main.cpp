// make_languages table OUT      puts the files of each language together into the one that the game loads
// make_languages check          looks for texts without German, and for German that nobody can read
//
// English is what the code and the documents say, but for the steps of a loading screen, whose names are for testers:
// content/languages/english has what players read there.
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

// Files that put the game's texts into a language, or some of them.
struct Source {
  std::string name;
  tongue::Translations texts = tongue::Translations::Of(name);
};

std::string Lacking(const Source& source, const std::vector<tongue::Term>& terms, auto isMeant) {
  std::string mistakes;
  std::set<std::string> told;
  for (const tongue::Term& term : terms)
    if (isMeant(term) && !source.texts.entries.contains(term.text) && told.insert(term.text).second)
      mistakes += term.place + ": error: " + source.name + " lacks " + Json(term.text).Write() + '\n';
  return mistakes;
}

void Check() {
  const Source english{"content/languages/english"}, german{"content/languages/german"},
      live{"content/live/german.json"};
  const tongue::Sources sources = tongue::Sources::Of("");
  std::set<std::string> shipped;
  const auto isLive = [](const tongue::Term& term) { return term.place.starts_with("content/live/"); };
  for (const tongue::Term& term : sources.terms)
    if (!isLive(term)) shipped.insert(term.text);

  std::string mistakes = Lacking(english, sources.terms, [](auto& term) { return term.key == tongue::LoadingStep; }) +
                         Lacking(german, sources.terms, [&](auto& term) { return !isLive(term); }) +
                         Lacking(live, sources.terms, [&](auto& term) { return !shipped.contains(term.text); });
  const std::set<std::string> said(sources.mentions.begin(), sources.mentions.end());
  for (const Source* source : {&english, &german, &live}) {
    mistakes += source->texts.contradictions;
    for (const auto& [text, entry] : source->texts.entries)
      if (!said.contains(text)) mistakes += entry.place + ": error: nothing says " + Json(text).Write() + '\n';
  }
  if (!mistakes.empty()) throw tongue::Mistakes(mistakes);
}

void WriteTable(const char* source, const char* language, const char* code, const std::filesystem::path& file) {
  if (!WriteFile(file, tongue::Translations::Of(source).Table(language, code).Write(true)))
    throw tongue::Mistakes("cannot write " + file.string() + '\n');
}

}  // namespace

int main(int count, char** arguments) try {
  const std::string verb = count > 1 ? arguments[1] : "";
  if (verb == "table" && count == 3) {
    const std::filesystem::path tables = std::filesystem::path(arguments[2]) / "resources/languages";
    WriteTable("content/languages/english", "English", "en", tables / "English.json");
    WriteTable("content/languages/german", "German", "de", tables / "German.json");
  } else if (verb == "check") {
    Check();
  } else {
    return std::fputs("usage: make_languages table OUT | check\n", stderr), 2;
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
