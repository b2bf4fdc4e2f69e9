#include "tools/story/missions/stage.h"

#include "base/json_file.h"
#include "base/json_source.h"

namespace lumora::tale {

Stage Stage::Of(const std::filesystem::path& content) {
  Stage stage;
  for (const auto& file : EntriesOf(content / "art/people")) stage.people.insert(file.stem());
  ReadJsonFile(content / "art/cast.json", [&](const Json& cast) {
    for (const auto& [name, mood] : cast.At("moods").Members())
      if (mood.Find("portrait")) stage.moods.insert(name);
    for (const auto& [name, move] : cast.At("moves").Members())
      if (const Json* number = move.Find("number")) stage.gestures[name] = number->Int();
  });
  for (const auto& file : EntriesOf(content / "resources"))
    if (file.filename().string().starts_with("SoundContainer"))
      ReadJsonFile(file, [&](const Json& container) {
        for (const Json& sound : ItemsAt(container, "children")) stage.sounds.insert(sound.At("name").Text());
      });
  ReadJsonFile(content / "backend/items.json", [&](const Json& items) {
    for (const Json& item : items.Items()) stage.items.insert(item.At("name").Text());
  });
  for (const auto& file : EntriesOf(content / "shipped/config/rewards/region"))
    ReadJsonFile(file, [&](const Json& region) {
      for (const auto& [group, tiers] : region.Members())
        for (const auto& [tier, rewards] : tiers.Members())
          stage.rewards[file.stem()][group] += static_cast<int>(rewards.Members().size());
    });
  return stage;
}

const MapFacts::Object& Stage::Object(const Json& id) const {
  const auto found = map.objects.find(id.Text());
  if (found == map.objects.end()) id.Fail(map.scene + " has no object " + Quoted(id.Text()));
  return found->second;
}

Cell Stage::CellOf(const Json& place) const {
  if (place.IsText()) return Object(place).middle;
  if (place.Items().size() != 2) place.Fail("expected a cell like [3, 4], or an object");
  return {place.Items()[0].Float(), place.Items()[1].Float()};
}

std::string Stage::FloorOf(const Json& place) const {
  const auto floor = map.floorAt(CellOf(place));
  if (!floor) place.Fail("this cell lies outside every room");
  if (!map.canBeReached(CellOf(place))) place.Fail("nobody can stand on this cell");
  return *floor;
}

int Stage::Gesture(const Json& name) const {
  const auto found = gestures.find(name.Text());
  if (found == gestures.end()) name.Fail("there is no animation " + Quoted(name.Text()));
  return found->second;
}

void RequireIn(const std::set<std::string>& known, const Json& name, const std::string& what) {
  if (!known.contains(name.Text())) name.Fail("there is no " + what + ' ' + Quoted(name.Text()));
}

}  // namespace lumora::tale
