#include "puzzle/level/document.h"

#include "puzzle/level/level_fields.h"

namespace lumora::puzzle {
namespace {

constexpr int MaxBoardSide = 256;
constexpr std::string_view LimitationName = "M3C.LimitationSettings";
constexpr std::string_view ScoreName = "M3C.ScoreSettings";

std::unique_ptr<Match3Slot> ReadSlot(LevelFields& fields, const Json& json) {
  auto slot = std::make_unique<Match3Slot>();
  json.Members();
  if (const Json* chip = json.Find("Chip"); chip && !chip->IsNull()) {
    auto made = std::make_unique<Match3Chip>(chip->At("ChipId").Int());
    if (const Json* list = chip->Find("ChipComponents"))
      for (auto& component : fields.ReadComponents<ChipComponent>(*list)) made->AddComponent(std::move(component));
    slot->SetChip(std::move(made));
  }
  if (const Json* list = json.Find("SlotComponents"))
    for (auto& component : fields.ReadComponents<SlotComponent>(*list)) slot->AddComponent(std::move(component));
  return slot;
}

template <class T, class Read>
Grid<T> ReadGrid(const Json& json, Read read) {
  if (json.IsNull()) return {};
  const std::vector<Json>& columns = json.Items();
  if (columns.empty()) json.Fail("expected at least one column");
  const size_t height = columns[0].Items().size();
  if (height == 0) columns[0].Fail("expected at least one cell");
  if (columns.size() > MaxBoardSide || height > MaxBoardSide)
    json.Fail("the board is more than 256 cells wide or high");
  Grid<T> grid(int(columns.size()), int(height));
  for (size_t x = 0; x < columns.size(); ++x) {
    const std::vector<Json>& cells = columns[x].Items();
    if (cells.size() > height) columns[x].Fail("this column is longer than the first");
    for (size_t y = 0; y < cells.size(); ++y)
      if (!cells[y].IsNull()) grid(int(x), int(y)) = read(cells[y]);
  }
  return grid;
}

template <class T, class Write>
Json WriteGrid(const Grid<T>& grid, Write write) {
  if (grid.Empty()) return {};
  Json columns = Json::List();
  for (int x = 0; x < grid.Width(); ++x) {
    Json cells = Json::List();
    for (int y = 0; y < grid.Height(); ++y) cells.Add(grid(x, y) ? write(*grid(x, y)) : Json());
    columns.Add(std::move(cells));
  }
  return columns;
}

Json WriteComponents(LevelFields& fields, std::span<Component* const> components) {
  Json list = Json::List();
  for (Component* component : components) list.Add(fields.WriteComponent(*component));
  return list;
}

Json WriteSlot(LevelFields& fields, const Match3Slot& slot) {
  Json json = Json::Object();
  if (const Match3Chip* chip = slot.Chip()) {
    json["Chip"]["ChipId"] = Json(chip->ChipId);
    if (!chip->Components().empty()) json["Chip"]["ChipComponents"] = WriteComponents(fields, chip->Components());
  }
  if (!slot.Components().empty()) json["SlotComponents"] = WriteComponents(fields, slot.Components());
  return json;
}

Json Typed(std::string_view type, std::vector<Json::Member> members) {
  members.insert(members.begin(), {"$type", Json(TypedName(type))});
  return Json::Object(std::move(members));
}

int32_t Whole(const Json& json, std::string_view key) {
  const Json* found = json.Find(key);
  return found ? found->Int() : 0;
}

}  // namespace

std::shared_ptr<Match3Level> ReadLevel(const Json& document, std::shared_ptr<const FeaturesManager> catalogue) {
  auto level = std::make_shared<Match3Level>();
  level->Catalogue = std::move(catalogue);
  const Json& name = document.At("Name");
  level->HasName = !name.IsNull();
  if (level->HasName) level->Name = name.Text();
  level->Version = document.At("Version").Int();
  level->LevelNumber = document.At("LevelNumber").Int();
  level->BackgroundId = document.At("BackgroundId").Int();
  if (const Json* custom = document.Find("UseCustomSeed")) level->UseCustomSeed = custom->Bool();
  level->CustomSeed = Whole(document, "CustomSeed");

  std::vector<Feature> additional;
  LevelFields fields(FeaturesManager::Of(*level), additional);
  const Json* features = document.Find("AdditionalFeatures");
  if (features && !features->IsNull()) {
    level->HasAdditionalFeatures = true;
    for (const Json& json : features->Items()) {
      for (const Feature& other : additional)
        if (other->Name == json.At("Name").Text()) json.Fail("there are two features called " + other->Name);
      additional.push_back(fields.ReadFeature(json));
    }
    level->AdditionalFeatures = additional;
  }

  for (const Json& step : document.At("ChipGenerationSteps").Items())
    level->ChipGenerationSteps.push_back(fields.ReadObject<ChipGenerationStep>(step));
  for (const Json& boost : document.At("AvailablePreGameBoosts").Items()) {
    if (boost.Int() < 0 || boost.Int() > int(PreGameBoosterType::Lightbulb)) boost.Fail("there is no such booster");
    level->AvailablePreGameBoosts.push_back(PreGameBoosterType(boost.Int()));
  }
  if (const Json& limit = document.At("LimitationSetting"); !limit.IsNull()) {
    fields.CheckType(limit, LimitationName);
    const int32_t type = Whole(limit, "LimitType");
    if (type != 0 && type != 1) limit.At("LimitType").Fail("expected 0 for moves or 1 for time");
    level->LimitationSetting = {LimitationType(type), Whole(limit, "LimitValue")};
  }
  for (const Json& goal : document.At("QuestTargets").Items())
    level->QuestTargets.push_back(fields.ReadObject<QuestTargetBase>(goal));
  if (const Json& score = document.At("ScoreSettings"); !score.IsNull()) {
    fields.CheckType(score, ScoreName);
    level->ScoreSettings = {Whole(score, "FirstStar"), Whole(score, "SecondStar"), Whole(score, "ThirdStar")};
  }

  level->Slots = ReadGrid<std::unique_ptr<Match3Slot>>(document.At("Slots"),
                                                       [&](const Json& json) { return ReadSlot(fields, json); });
  for (int x = 0; x < level->Slots.Width(); ++x)
    for (int y = 0; y < level->Slots.Height(); ++y)
      if (level->Slots(x, y)) level->Slots(x, y)->Pos = {x, y};
  level->SlotsGenerationSteps = ReadGrid<Step>(document.At("SlotsGenerationSteps"), [&](const Json& json) {
    return fields.ReadObject<ChipGenerationStep>(json);
  });
  return level;
}

Json WriteLevel(const Match3Level& level) {
  LevelFields fields(FeaturesManager::Of(level), level.AdditionalFeatures);
  Json json;
  json["Name"] = level.HasName ? Json(level.Name) : Json();
  json["Version"] = Json(level.Version);
  json["LevelNumber"] = Json(level.LevelNumber);
  json["BackgroundId"] = Json(level.BackgroundId);
  json["UseCustomSeed"] = Json(level.UseCustomSeed);
  json["CustomSeed"] = Json(level.CustomSeed);
  if (level.HasAdditionalFeatures) {
    Json features = Json::List();
    for (const Feature& feature : level.AdditionalFeatures) features.Add(fields.WriteFeature(*feature));
    json["AdditionalFeatures"] = std::move(features);
  }
  const auto list = [&](std::string_view key, const auto& items, auto write) {
    Json written = Json::List();
    for (const auto& item : items) written.Add(write(item));
    json[key] = std::move(written);
  };
  list("ChipGenerationSteps", level.ChipGenerationSteps, [&](const Step& step) { return fields.WriteObject(*step); });
  list("AvailablePreGameBoosts", level.AvailablePreGameBoosts, [](PreGameBoosterType type) { return Json(int(type)); });
  json["LimitationSetting"] = Typed(LimitationName, {{"LimitType", Json(int(level.LimitationSetting.LimitType))},
                                                     {"LimitValue", Json(level.LimitationSetting.LimitValue)}});
  list("QuestTargets", level.QuestTargets, [&](const auto& goal) { return fields.WriteGoal(*goal); });
  json["ScoreSettings"] = Typed(ScoreName, {{"FirstStar", Json(level.ScoreSettings.FirstStar)},
                                            {"SecondStar", Json(level.ScoreSettings.SecondStar)},
                                            {"ThirdStar", Json(level.ScoreSettings.ThirdStar)}});
  json["Slots"] = WriteGrid(level.Slots, [&](const Match3Slot& slot) { return WriteSlot(fields, slot); });
  json["SlotsGenerationSteps"] =
      WriteGrid(level.SlotsGenerationSteps, [&](ChipGenerationStep& step) { return fields.WriteObject(step); });
  return json;
}

std::shared_ptr<Match3Level> CopyLevel(const Match3Level& level) {
  return ReadLevel(WriteLevel(level), level.Catalogue);
}

}  // namespace lumora::puzzle
