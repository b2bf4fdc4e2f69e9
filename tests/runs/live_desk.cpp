#include "tests/runs/live_desk.h"

#include "base/json_file.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/device/device.h"
#include "tests/players/player.h"
#include "tools/live/live.h"

namespace lumora {
namespace {

int64_t IdOf(const Json& event) {
  const std::string& wireId = event.At("id").Text();
  return std::stoll(wireId.substr(wireId.find(':') + 1));
}

std::string PlaceOf(const Json& event) {
  return std::string(ContentStore::GameEvents) + '/' + std::to_string(IdOf(event)) + '/' + event.At("version").Number();
}

}  // namespace

LiveDesk::LiveDesk(const std::filesystem::path& journey)
    : folder(journey / "live"), store(journey / "data/backend/datastorage") {
  if (std::filesystem::exists(folder)) return;
  std::filesystem::create_directories(folder);
  std::filesystem::copy("content/live", folder, std::filesystem::copy_options::recursive);
}

void LiveDesk::Write(const std::string& file, const std::string& text) const { WriteFile(folder / file, text); }

void LiveDesk::WriteSeason(const std::string& name, int firstDay, int end, int crystals, int coins) const {
  constexpr int OutOfReach = 5000;
  const auto day = [](int number) { return '+' + std::to_string(number) + 'd'; };
  const auto tier = [](int place, int coins, int crystals) {
    const Json reward = Json::Object({{"Item", Json::Object({{"$item", "Crystal"}})}, {"Quantity", crystals}});
    return Json::Object(
        {{"RequiredCoins", coins}, {"IsMilestone", place > 1}, {"Order", place}, {"genericReward", reward}});
  };
  Json content = Json::Object({{"eventType", "RelicTrails"},
                               {"title", name},
                               {"description", "A season of " + name},
                               {"popup_id", "RelicTrail_Harvest"},
                               {"skipCost", crystals + 1}});
  content["thresholds"] =
      Json::Object({{"tier_1", tier(1, coins, crystals)}, {"tier_2", tier(2, OutOfReach, crystals)}});
  Write("events/" + name + ".json",
        Json::Object({{"starts", day(firstDay)}, {"ends", day(end)}, {"content", content}}).Write(true));
}

void LiveDesk::Withdraw(const std::string& file) const {
  if (!std::filesystem::remove(folder / file)) throw Disappointment("there is no such file");
}

void LiveDesk::Restore(const std::string& file) const { std::filesystem::copy("content/live/" + file, folder / file); }

void LiveDesk::PutInto(const std::string& experiment, const std::string& variant, const Guid& player) const {
  Write(experiment, ReadJsonFile(folder / experiment, [&](Json source) {
          source.At("variants").At(variant);
          source["variants"][variant]["players"].Add(player.Text());
          return source.Write(true);
        }));
}

void LiveDesk::Publish(DateTime now) const {
  live::Publish({.made = Device::FindShippedFiles().parent_path() / "made/shipped"}, folder, store, now);
}

void LiveDesk::Misprint(const std::string& from, const std::string& to) const {
  const std::string kind(ContentStore::GameEvents);
  bool isSaid = false;
  for (const Json& event : store.Promoted(kind)) {
    const std::string document = store.Read(PlaceOf(event) + "/config.json").value();
    if (document.find(from) == document.npos) continue;
    store.PutBundle(kind, IdOf(event), static_cast<uint32_t>(event.At("version").Int64()),
                    {Replace(document, from, to)});
    isSaid = true;
  }
  if (!isSaid) throw Disappointment("no event says so");
}

void LiveDesk::LoseFiles(const std::string& name) const {
  for (const Json& event : store.Promoted(ContentStore::GameEvents))
    if (event.At("name") == name && std::filesystem::remove_all(store.folder / PlaceOf(event))) return;
  throw Disappointment("there is no such event");
}

void LiveDesk::FalsifyConfig(const std::string& from, const std::string& to) const {
  const Json promoted = Json::Parse(store.Read("config/promoted.json").value_or("{}"));
  const std::string file = "config/" + promoted.At("version").Number() + "/config.json";
  const std::string honest = store.Read(file).value(), falsified = Replace(honest, from, to);
  if (falsified == honest) throw Disappointment("the configuration does not say so");
  store.Put(file, falsified);
  store.Put(file + ".zip", WriteZip({{"config.json", falsified}}));
}
}  // namespace lumora
