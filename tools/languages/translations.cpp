#include "tools/languages/translations.h"

#include <algorithm>
#include <vector>

#include "base/files.h"
#include "base/json_source.h"

namespace lumora::tongue {

std::string PlaceIn(const std::filesystem::path& file, const Json& value) {
  return file.string() + ':' + std::to_string(value.Line()) + ':' + std::to_string(value.Column());
}

Translations Translations::Of(const std::filesystem::path& source) {
  std::vector<std::filesystem::path> files;
  if (std::filesystem::is_directory(source)) {
    for (const auto& file : std::filesystem::directory_iterator(source)) files.push_back(file.path());
  } else {
    files.push_back(source);
  }
  std::ranges::sort(files);
  Translations made;
  std::string mistakes;
  for (const std::filesystem::path& file : files) {
    try {
      const Json document = ParseJsonSource(ReadFile(file).value());
      for (const Json::Member& member : document.Members()) {
        const auto [entry, isNew] =
            made.entries.try_emplace(member.key, Entry{member.value.Text(), PlaceIn(file, member.value)});
        if (isNew || entry->second.text == member.value.Text()) continue;
        made.contradictions += PlaceIn(file, member.value) + ": error: " + entry->second.place + " translates \"" +
                               member.key + "\" in another way\n";
      }
    } catch (const JsonError& error) {
      mistakes += file.string() + ':' + std::to_string(error.line) + ':' + std::to_string(error.column) +
                  ": error: " + error.reason + '\n';
    }
  }
  if (!mistakes.empty()) throw Mistakes(mistakes);
  return made;
}

Json Translations::Table(const std::string& language, const std::string& code) const {
  Json texts = Json::Object();
  for (const auto& [term, entry] : entries) texts.Members().push_back({term, entry.text});
  return Json::Object({{"class", "TextTable"}, {"language", language}, {"code", code}, {"texts", std::move(texts)}});
}

}  // namespace lumora::tongue
