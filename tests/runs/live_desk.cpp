#include "tests/runs/live_desk.h"

#include "base/json_file.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/device/device.h"
#include "tests/players/player.h"
#include "tools/live/live.h"

namespace lumora {

LiveDesk::LiveDesk(const std::filesystem::path& journey)
    : folder(journey / "live"), store(journey / "data/backend/datastorage") {
  if (std::filesystem::exists(folder)) return;
  std::filesystem::create_directories(folder);
  std::filesystem::copy("content/live", folder, std::filesystem::copy_options::recursive);
}

void LiveDesk::Write(const std::string& file, const std::string& text) const { WriteFile(folder / file, text); }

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

void LiveDesk::FalsifyConfig(const std::string& from, const std::string& to) const {
  const Json promoted = Json::Parse(store.Read("config/promoted.json").value_or("{}"));
  const std::string file = "config/" + promoted.At("version").Number() + "/config.json";
  const std::string honest = store.Read(file).value(), falsified = Replace(honest, from, to);
  if (falsified == honest) throw Disappointment("the configuration does not say so");
  store.Put(file, falsified);
  store.Put(file + ".zip", WriteZip({{"config.json", falsified}}));
}
}  // namespace lumora
