#include <map>

#include "framework/contracts/inventory.h"
#include "framework/module_frame/bindings.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora {
namespace {

struct AnalyticsMapping {
  int16_t id;
  std::map<std::string, std::string> columns;  // by the names of the values
  std::optional<std::vector<AnalyticsEventTraitData>> traits;
};

const std::map<std::string, AnalyticsMapping> AnalyticsMapper{
    {"Analytics_Event_1", {100, {{"CustomAttribute", "int1"}}, {{{"char1", "$Device.Store"}}}}},
    {"Local_Event_1", {101, {{"SomeIntValue", "int1"}}, {}}},
};

GenericVariable VariableOf(const std::any& value) {
  if (const auto* truth = std::any_cast<bool>(&value)) return {BoolVariable(*truth)};
  if (const auto* number = std::any_cast<double>(&value)) return {Float64Variable(*number)};
  if (const auto* whole = std::any_cast<int64_t>(&value)) return {Int64Variable(*whole)};
  if (const auto* whole = std::any_cast<int>(&value)) return {Int64Variable(*whole)};
  if (const auto* text = std::any_cast<std::string>(&value)) return {StringVariable(*text)};
  if (const auto* time = std::any_cast<DateTime>(&value)) return {DateTimeVariable(*time)};
  throw std::out_of_range("");
}

struct AnalyticsManager : IAnalyticsManager {
  void Log(const AnalyticsEventEntity& event) override {
    const auto mapping = AnalyticsMapper.find(event.Key);
    const auto refuse = [&] { throw std::out_of_range("For event " + event.Key + " id wasn't found"); };
    if (mapping == AnalyticsMapper.end()) refuse();
    const auto& [id, columns, traits] = mapping->second;
    AnalyticsCustomVariables variables;
    for (const auto& data : event.DataToLog) {
      const std::string& column = columns.at(data->Key);
      variables.Add(data->Key, VariableOf(data->GetValue()), column);
    }
    if (!traits) refuse();
    ApiAnalyticsHelper::InternalSubmitEvent(id, variables, *traits);
  }
};

struct AnalyticsProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<AnalyticsProjectInstaller> FullName = "Analytics.Installers.AnalyticsProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<AnalyticsManager, IAnalyticsManager>(module);
  }
};

}  // namespace

// Analytics events by their names, for modules that know no others.
ModuleLibrary AnalyticsModule() { return Library<AnalyticsProjectInstaller>("Zembla-Modules-Analytics"); }

}  // namespace lumora
