#include "tests/players/stale.h"

#include <algorithm>
#include <map>
#include <vector>

#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/assets/texts.h"
#include "engine/objects/scenes.h"
#include "engine/services/container.h"
#include "engine/widgets/text.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "game/game.h"
#include "modules/level_tools/level_tools.h"
#include "modules/lives/lives_manager.h"
#include "modules/lives/lives_views.h"
#include "tests/players/sight.h"
#include "ui/audio/audio_player_profile.h"
#include "ui/audio/sound_container.h"
#include "ui/hud/hud_buttons.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

std::string TrackOf(Game& game) {
  static const std::map<std::string, std::string> Tracks{{"GameScene", "GamePlay"},
                                                         {"ZudaDerGameScene", "GamePlay"},
                                                         {"ShellGame", "ShellGamePlay"},
                                                         {"YatzyGameScene", "DiceGame"}};
  const auto track = Tracks.find(game.world.Use<Scenes>().ActiveName());
  if (track != Tracks.end()) return track->second;
  const auto profiles = game.world.PersistentScene().container->Get<IPlayerProfileManager>();
  const std::string ofStory = profiles->GetOrEmpty<AudioPlayerProfile>()->MapMusic;
  return ofStory.empty() ? "Map" : ofStory;
}

std::string StaleMusic(Game& game) {
  const std::string track = TrackOf(game), heard = HeardBeside(game, track);
  return heard == track ? "" : "the music is \"" + heard + "\", not " + track;
}

std::string StaleCounter(Game& game) {
  Container& project = *game.world.PersistentScene().container;
  std::string stale;
  const auto compare = [&stale](const Object* place, const std::string& truth) {
    const Text* const text = place && place->IsActive() ? place->Get<Text>() : nullptr;
    if (text && text->text != truth) stale += place->Parent()->name + " says " + text->text + ", not " + truth + ". ";
  };
  for (const auto* counter : game.world.All<HudResourceView>())
    compare(counter->Owner().FindChild("Amount"),
            std::to_string(project.Get<IInventoryManager>()->SpendableAmountOf(counter->itemId.Guid)));
  auto* const lives = dynamic_cast<LivesManager*>(project.Get<ILivesManager>().get());
  if (const auto state = lives ? lives->GetState() : std::nullopt)
    for (const auto* counter : game.world.All<LivesContainerView>())
      compare(counter->Owner().FindChild("Heart/Count"), std::to_string(state->Lives));
  const auto* const play = game.world.First<HudPlayButtonContainerView>();
  if (const Level next = play ? project.Get<ILevelManager>()->GetCurrentLevel() : nullptr)
    compare(play->Owner().FindChild("Pulse/Play/Label"),
            game.world.Use<Texts>().Translate("Level ") + std::to_string(next->levelId.Index));
  return stale;
}

// Says the same as an English text that is worded otherwise in the player's language; of one with values in it, only
// how it begins counts.
bool IsEnglish(World& world, const std::string& wording) {
  const auto isSaid = [&](const auto& entry) {
    const auto& [term, text] = entry;
    const std::string begin = term.substr(0, term.find('{'));
    if (text.starts_with(begin)) return false;
    return begin == term ? wording == term : begin.size() > 3 && wording.starts_with(begin);
  };
  return std::ranges::any_of(world.Use<Assets>().LoadAll<TextTable>("languages"),
                             [&](const auto& table) { return std::ranges::any_of(table->texts, isSaid); });
}

std::string StaleText(Game& game) {
  if (game.world.Use<Texts>().Language() == "English") return "";
  for (Text* text : game.world.All<Text>())
    if (const std::string wording = Wording(*text);
        IsEnglish(game.world, wording) && Sight::Now(game.world).Reads(*text, wording))
      return "this is English: " + wording;
  return "";
}

}  // namespace

std::string HeardBeside(Game& game, const std::string& track) {
  std::vector<std::string> heard;
  for (const auto* sounds : game.world.All<SoundContainer>()) {
    if (!sounds->Owner().FindChild(track)) continue;
    for (const AudioSource* source : sounds->Owner().All<AudioSource>())
      if (source->IsPlaying() && source->volume > 0) heard.push_back(source->Owner().name);
  }
  return Join(heard, " ");
}

std::string FindStale(Game& game) {
  if (game.world.PersistentScene().container->Find<LevelTools>()) return "";  // they have no music and no progress
  for (const auto find : {StaleMusic, StaleCounter, StaleText})
    if (const std::string stale = find(game); !stale.empty()) return stale;
  return "";
}

}  // namespace lumora
