#include "tools/live/sources/vocabulary.h"

#include "base/json_file.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/session/analytics/system_traits.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {

Vocabulary Vocabulary::Of(const std::filesystem::path& content) {
  Vocabulary all;
  for (const auto& [path, kind] : SystemTraitKinds()) all.traits[path] = kind;
  for (const DeclaredEvent& event : QVAnalyticsGenerated::Events()) {
    AnalyticsEvent& known = all.events[event.Name] = {event.Id};
    for (const auto& [field, variable] : event.Fields.Variables) known.fields[field] = variable.Variable.Type();
  }

  ReadJsonFile(content / "resources/QVSettings.json", [&](const Json& settings) {
    const Json& general = settings.At("General");
    all.app = Guid::Parse(general.At("AppIdString").Text()).value_or(Guid());
    if (const Json* id = general.Find("PortalAppId")) all.portalApp = id->Int64();
    for (const auto& [path, trait] : settings.At("Traits").At("Traits").Members()) {
      try {
        all.traits[path] = VariableTypeUtils::Parse(trait.At("Type").Text());
      } catch (const std::invalid_argument& error) {
        trait.Fail(error.what());
      }
    }
  });

  const auto readIds = [&](const char* file, OrderedMap<std::string, std::string>& ids, auto write) {
    ReadJsonFile(content / "backend" / file, [&](const Json& list) {
      for (const Json& entry : list.Items()) ids[entry.At("name").Text()] = write(entry.At("id").Text());
    });
  };
  readIds("items.json", all.items, [&](const std::string& id) { return "ItemID#" + all.app.Text() + ':' + id; });
  readIds("packages.json", all.packages, std::identity());
  readIds("ladders.json", all.ladders, [](const std::string& id) { return id.substr(id.rfind(':') + 1); });
  all.palette = ReadJsonFile(content / "palette.json", [](const Json& palette) { return palette; });
  return all;
}

std::string KindText(VariableType kind) {
  constexpr const char* texts[] = {"a whole number", "a number", "a text", "a Boolean", "a date"};
  return texts[static_cast<int>(kind)];
}

std::string DataTypeText(VariableType kind) {
  constexpr const char* texts[] = {"Long", "Double", "String", "Boolean", "DateTime"};
  return texts[static_cast<int>(kind)];
}

}  // namespace lumora::live
