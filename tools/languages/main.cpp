// make_languages table OUT      puts the files of each language together into the one that the game loads
// make_languages check          looks for texts without German, and for German that nobody can read
//
// English is what the code and the documents say, but for the steps of a loading screen, whose names are for testers:
// content/languages/english has what players read there.
//
// Run it from the top of the tree.
#include <cstdio>

#include "base/files.h"
#include "tools/languages/check.h"
#include "tools/languages/translations.h"

using namespace lumora;

namespace {

void WriteTable(const char* source, const char* language, const char* code, const std::filesystem::path& file) {
  if (!WriteFile(file, tongue::Translations::Of(source).Table(language, code).Write(true)))
    throw std::runtime_error("cannot write " + file.string());
}

}  // namespace

int main(int count, char** arguments) try {
  const std::string verb = count > 1 ? arguments[1] : "";
  if (verb == "table" && count == 3) {
    const std::filesystem::path tables = std::filesystem::path(arguments[2]) / "resources/languages";
    WriteTable("content/languages/english", "English", "en", tables / "English.json");
    WriteTable("content/languages/german", "German", "de", tables / "German.json");
  } else if (verb == "check") {
    tongue::Check("", "content/live");
  } else {
    return std::fputs("usage: make_languages table OUT | check\n", stderr), 2;
  }
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
