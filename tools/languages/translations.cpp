#include "tools/languages/translations.h"

#include "base/json_file.h"
#include "base/text.h"

namespace lumora::tongue {

std::string PlaceIn(const std::filesystem::path& file, const Json& value) {
  return file.string() + ':' + std::to_string(value.Line()) + ':' + std::to_string(value.Column());
}

Translations Translations::Of(const std::filesystem::path& source) {
  std::vector<std::filesystem::path> files = EntriesOf(source);
  if (std::filesystem::is_regular_file(source)) files.push_back(source);
  Translations made;
  std::vector<std::string> mistakes;
  const auto add = [&](const std::filesystem::path& file, const std::string& english, const Json& translation) {
    if (translation.Text().empty()) translation.Fail("it is empty");
    const auto [entry, isNew] =
        made.entries.try_emplace(english, Entry{translation.Text(), PlaceIn(file, translation)});
    if (!isNew && entry->second.text != translation.Text())
      made.contradictions.push_back(PlaceIn(file, translation) + ": error: " + entry->second.place + " translates " +
                                    Quoted(english) + " in another way");
  };
  for (const std::filesystem::path& file : files) {
    try {
      ReadJsonFile(file, [&](const Json& document) {
        for (const auto& [english, translation] : document.Members()) add(file, english, translation);
      });
    } catch (const std::runtime_error& error) {
      mistakes.push_back(error.what());
    }
  }
  if (!mistakes.empty()) throw std::runtime_error(Join(mistakes, "\n"));
  return made;
}

Json Translations::Table(const std::string& language, const std::string& code) const {
  Json texts = Json::Object();
  for (const auto& [term, entry] : entries) texts.Members().push_back({term, entry.text});
  return Json::Object({{"class", "TextTable"}, {"language", language}, {"code", code}, {"texts", std::move(texts)}});
}

}  // namespace lumora::tongue
