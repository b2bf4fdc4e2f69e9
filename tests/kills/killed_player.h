#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "game/killed/testing.h"
#include "sdk/core/json/json_serializer.h"
#include "tests/players/story_player.h"

namespace lumora {

// For tests: somebody who plays the whole game, and whose data can be looked at after any death.
class KilledPlayer : public KilledGame {
 protected:
  using Items = QVInventoryItemsGenerated;
  using Look = std::vector<std::string>;

  KilledPlayer() {
    thrift = 5;
    // Whole seconds: levels are dealt by the fraction, and some deals are won even by poor moves.
    Device::Current().utcNow = [this] {
      const DateTime now = DateTime::UtcNow();
      return now - TimeSpan(now.Ticks() % TimeSpan(std::chrono::seconds(1)).count()) + passed;
    };
  }

  void StartAnew() {
    Start();
    map->Arrive();
    Get<IItemsManager>()->GrantItems({{Items::Crystal_Id, 200}, {Items::Star_Id, 5}}, "", false);
  }
  void Start() {
    KeepRemains(false);
    Begin(home, true, "LumoraPreloader");
    settling = game->world.On(Phase::Input, [this] { game->Sdk().Settle(); });
    player.emplace(*game);
    map.emplace(*player, game->world);
  }
  void Quit() {
    Drain();
    settling.End();
    End();
  }

  // --- what the player does
  void TapTwice(const std::string& what) { TouchTwice(player->PlaceToTap(what)); }
  void TouchTwice(Vec2 place) {
    player->Touch(place);
    player->Touch(place);
  }
  void Pass(TimeSpan time) {
    passed += time;
    server->Local()->MoveClock(time);
  }

  // --- what is saved
  std::string Goods() {
    std::string goods;
    for (const auto& item : QVInventoryItems::GetAllAvailableItems())
      if (const int amount = Get<IInventoryManager>()->AmountOf(item->Id))
        goods += std::to_string(amount) + ' ' + item->Name + ", ";
    return goods;
  }
  template <class Part>
  std::shared_ptr<Part> PartOf() {
    return Get<IPlayerProfileManager>()->GetOrEmpty<Part>();
  }
  template <class... Parts>
  std::function<Look()> GoodsAnd() {
    return [this] { return Look{(Goods() + ... + JsonDotNetSerializer.Serialize(*PartOf<Parts>()))}; };
  }

  const TestFolder folder;
  std::filesystem::path home = folder.path / "data";
  TimeSpan passed{};
  std::optional<Player> player;
  std::optional<StoryPlayer> map;

 private:
  Subscription settling;
};

}  // namespace lumora
