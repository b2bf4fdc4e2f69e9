// Somebody slips in what is really published.
#include <gmock/gmock.h>

#include <algorithm>

#include "backend/local/content_store.h"
#include "base/files.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "engine/draw/texture.h"
#include "puzzle/level/sources/level_source.h"
#include "sdk/testing.h"
#include "tools/live/live.h"
#include "tools/live/publisher/game_reader.h"

namespace lumora::live {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

// One change to one file of the copied folder: the first place where the text stands gets the
// replacement. The file and the text are borrowed pointers, so a string behind them must outlive
// the edit; the replacement is owned, because some are put together at run time.
struct Edit {
  const char *file, *text;  // without a text the file is new
  std::string with;
};

// Gives each test its own copy of content/live and a store that does not exist yet, so that edits
// never reach the real content. The tests must run where the relative path content/live leads to
// it. Publish turns a refusal into text, PublishWith tries one edit and takes it back, and PlaceOf
// tells where the complaint about that edit should point.
class Publisher : public testing::Test {
 protected:
  Publisher() {
    // Device::Current() is shared by the whole process. It starts fresh here and is reset in the
    // destructor, so no test sees the shipped files that another one has set.
    Device::Current() = Device();
    Device::Current().shippedFiles = Device::FindShippedFiles();
    std::filesystem::copy("content/live", folder, std::filesystem::copy_options::recursive);
  }
  ~Publisher() override { Device::Current() = Device(); }

  // What is told, if it is refused.
  std::string Publish(DateTime now = DateTime::UtcNow()) {
    try {
      // The qualified name is needed, since the method of the same name hides the function. An
      // empty answer means that the content was taken. Exceptions other than std::runtime_error
      // are not turned into text, so they fail the test.
      live::Publish({.made = Device::FindShippedFiles().parent_path() / "made/shipped"}, folder, store, now,
                    ReadWithGame);
      return "";
    } catch (const std::runtime_error& error) {
      return error.what();
    }
  }
  std::string PublishWith(const Edit& edit) {
    const auto file = folder / edit.file;
    // Without a value the file does not exist yet: it is then made from the replacement alone and
    // removed again below. Otherwise the old text is kept here, to be written back.
    const auto before = ReadFile(file);
    EXPECT_THAT(before.value_or(""), HasSubstr(edit.text)) << edit.file;
    WriteFile(file, before ? ReplaceFirst(*before, edit.text, edit.with) : edit.with);
    std::string told = Publish();
    if (before) {
      // Only the folder is restored, not the store. An edit that was taken remains the last
      // published state, and the next publication is compared with that. A test that needs a clean
      // start has to remove the store itself.
      WriteFile(file, *before);
    } else {
      std::filesystem::remove(file);
    }
    return told;
  }
  // The file with the line in which the text stands.
  std::string PlaceOf(const Edit& edit) const {
    const std::string text = ReadFile(folder / edit.file).value_or("");
    const auto line = std::ranges::count(text.substr(0, text.find(edit.text)), '\n') + 1;
    return (folder / edit.file).string() + ':' + std::to_string(line) + ':';
  }
  // The text to replace must occur: otherwise find gives npos, and replace throws
  // std::out_of_range.
  static std::string ReplaceFirst(std::string text, const std::string& from, const std::string& to) {
    return text.replace(text.find(from), from.size(), to);
  }

  // The order of these three matters: the folder and the store are built from the path of the test
  // folder, so it has to be made before them and goes after them. All three are ready when the
  // body of the constructor copies into the folder.
  const TestFolder test;
  const std::filesystem::path folder = test.path / "live";
  const ContentStore store{test.path / "store"};
};

// Paths within the copied folder, as Edit::file wants them. Those that the edits use with an empty
// text name files that the copy does not have, so the edit creates them.
constexpr const char *Season = "events/harvest_season.json", *Sale = "events/market_day.json",
                     *Picnic = "events/moonlight_picnic.json", *Levels = "config/gameplay/levels/zudader.json",
                     *Offers = "config/shop_module_config.json", *ShellGame = "config/minigames/shell_game.json",
                     *Gifts = "config/time_bonus_config_module_config.json", *Map = "config/map_module_config.json",
                     *Rebinder = "config/rebind_module_config.json";

// Tries the slips one by one. Each answer must begin with the file and line of the edit and
// contain the words listed beside it, so a slip that is refused for another reason, or blamed on
// another place, fails as well.
TEST_F(Publisher, TellsEachMistakeWithItsLineAndChangesNothing) {
  // Taken from the number of levels in the game, so the slip remains one as levels are added. If
  // there are 12, this is "13", and the edit adds a level_13 for which the map has no place.
  const std::string newLevel = std::to_string(puzzle::LevelsOfGame().size() + 1);
  // Many values lie just past a limit, and neighbours show which rule speaks. A skipCost of 12 is
  // too low for tier_3, which needs 13, while 8 already fails at tier_1, which needs 9; 0 fails
  // earlier, as no price at all. The 3000000000 coins are more than a signed 32-bit number holds,
  // which ends at 2147483647. Where an edit adds a key twice or nests a whole object, it stays on
  // one line to keep the expected line simple.
  const struct {
    Edit edit;
    // A part of the message is enough here, since the place in front of it is compared separately.
    std::string told;
  } slips[] = {
      {{Season, R"("LootBox": "SeasonBox")", R"("LootBox": "SeasonsBox")"}, "there is no loot box \"SeasonsBox\""},
      {{Season, "Female_C_Harvest", "Female_C_Harvset"}, "the wardrobe has no \"Female_C_Harvset\""},
      {{Season, "RelicTrail_Harvest", "RelicTrail_Harvets"}, "there is no such window"},
      {{Season, R"({"genericReward": {"Item": {"$item": "BombPreGameBooster"}, "Quantity": 3}})",
        R"({"outfitReward": {"Female": {"Category": "Clothes", "Item": "Female_C_Lantern", "Title": "Lantern dress"}, "Male": {"Category": "Clothes", "Item": "Male_C_Lantern", "Title": "Lantern coat"}}})"},
       "needs something \"otherwise\""},
      {{Season, "thresholds", "tresholds"}, "nothing reads \"tresholds\", but \"thresholds\" is missing"},
      {{Season, R"("eventType": "RelicTrails")", R"("eventType": "RelicTrail")"}, "there are "},
      {{Season, R"("RequiredCoins": 30)", R"("RequiredCoins": 0)"}, "it must be 1 or more"},
      {{Season, R"("RequiredCoins": 30)", R"("RequiredCoins": -30)"}, "it must be 1 or more"},
      {{Season, R"("RequiredCoins": 30)", R"("RequiredCoins": 3000000000)"}, "it is too large"},
      {{Season, R"("RequiredCoins": 30)", R"("RequiredCoins": "30")"}, "expected a number, found a text"},
      {{Season, R"("Quantity": 2)", R"("Quantity": 0)"}, "it must be 1 or more"},
      {{Season, R"("skipCost": 13)", R"("skipCost": 0)"}, "it must be 1 or more"},
      {{Season, R"("skipCost": 13)", R"("skipCost": 12)"}, "must be 13 or more, or \"tier_3\" is sold below its price"},
      {{Season, R"("skipCost": 13)", R"("skipCost": 8)"}, "must be 9 or more, or \"tier_1\" is sold below its price"},
      {{Season, R"("Order": 2)", R"("Order": 1)"}, "another tier has this place"},
      {{Season, R"("skipCost": 13)", R"("skipCost": 13, "skipPrice": 9)"}, "nothing reads \"skipPrice\""},
      {{Season, R"("ends": "+30d")", R"("ends": "+30d", "minVersion": "abc")"}, "expected a version"},
      {{Season, R"("ends": "+30d")", R"("ends": "20 days")"}, "expected a date"},
      {{Season, R"("tier_2": {)", R"("tier_1": {)"}, "\"tier_1\" stands here twice"},
      {{Sale, R"("packages": {)", R"("packages": {}, "wares": {)"}, "it sells nothing"},
      {{Sale, R"("MarketPouch")", R"("MarketPuoch")"}, "there is no package"},
      {{Sale, R"({"$package": "MarketPouch"})", R"("MarketPouch")"}, "the store has no such package"},
      {{Sale, R"("popup_id": "MarketDay")", R"("popup_id": "MarketDays")"}, "has no such window"},
      {{Sale, R"("asset_bundle_name": "market_day")", R"("asset_bundle_name": "market")"}, "there is no bundle"},
      {{Sale, R"({"$package": "MarketChest"})", R"({"$package": "MarketPouch"})"}, "the sale has this package twice"},
      {{Picnic, R"("title": "Moonlight Picnic")", R"("title": "")"}, "it is empty"},
      {{Picnic, R"("reward_id": "event_level")", R"("reward_id": "event_levels")"}, "there is no pool of rewards"},
      {{Picnic, R"("level_2": {)", R"("level_01": {"reward_id": "event_level"}, "level_2": {)"},
       "another level has this number"},
      {{"bundles/market_day/MarketDay.json", R"("class": "PackagesSalePopup")", R"("class": "PackageSalePopup")"},
       "PackageSalePopup"},
      {{Levels, R"({"level_02")", R"({"level_04": null, "level_02")"}, "players stand at level_04"},
      {{Levels, R"({"level_02")",
        R"({"level_04b": {"reward_id": "level", "config": {"$level": "levels/level_02.json"}}, "level_02")"},
       "levels are numbered without a gap"},
      {{Levels, R"({"level_02")",
        R"({"level_)" + newLevel +
            R"(": {"reward_id": "level", "level_type": "Default", "config": {"$level": "levels/level_02.json", "zip": true}}, "level_02")"},
       "level " + newLevel + " has no place on the map: it needs one in content/map.json"},
      {{Offers, R"("offers": {)", R"("sections": {"specials": {"group_id": "special"}}, "offers": {)"},
       "there is no group \"special\""},
      {{Offers, R"("large_crystals": {)", R"("bombs": {"section_id": "booster"}, "large_crystals": {)"},
       "there is no section \"booster\""},
      {{Offers, R"("large_crystals": {)", R"("bombs": {"template_id": "heap"}, "large_crystals": {)"},
       "no template \"heap\""},
      {{Offers, R"("large_crystals": {)", R"("small_crystals": {"Package": null}, "large_crystals": {)"},
       "\"Package\" is missing"},
      {{Offers, R"("large_crystals": {)",
        R"("bombs": {"soft_currency_package": {"id": "rockets"}}, "large_crystals": {)"},
       "another one has this id"},
      {{Offers, R"("large_crystals": {)",
        R"("bombs": {"soft_currency_package": {"costs": {"crystals": {"amount": 0}}}}, "large_crystals": {)"},
       "it must be 1 or more"},
      {{Offers, R"("large_crystals": {)",
        R"("bombs": {"soft_currency_package": {"costs": {"crystals": {"item": {"$item": "Coin"}}}}}, "large_crystals": {)"},
       "pay for nothing"},
      {{Offers, R"("large_crystals": {)",
        R"("bombs": {"template_id": "pouch", "soft_currency_package": {"items": {"star": {"item": {"$item": "Star"}, "amount": 1}}}}, "large_crystals": {)"},
       "too few places for what this brings"},
      {{Offers, R"("large_crystals": {)",
        R"("bombs": {"soft_currency_package": {"costs": {"star": {"item": {"$item": "Star"}, "amount": 1}}}}, "large_crystals": {)"},
       "the shop shows one cost"},
      {{ShellGame, "", R"({"chest_with_rewards": 0})"}, "one of its chests or more must hold"},
      {{ShellGame, "", R"({"misses_amount": 0})"}, "one miss or more must end it"},
      {{ShellGame, "", R"({"chest_rows": -2})"}, "it needs two chests or more"},
      {{ShellGame, "", R"({"chest_rows": 2000000000})"}, "nobody can keep an eye on"},
      {{ShellGame, "", R"({"swaps_amount": 500})"}, "the player would wait"},
      {{ShellGame, "", R"({"swap_duration": null})"}, "\"swap_duration\" is missing"},
      {{"config/rewards/pools/shell_game_win.json", "", R"({"box": {"Lootbox": "Finds", "Quantity": 1}})"},
       "a mini-game pays nothing but items"},
      {{"config/rewards/pools/level.json", "", R"({"star": null})"}, "it needs a \"Star\", or the story stops"},
      {{"config/preloader_module_config.json", "pictures/lantern_river.svg", "german.json"}, "this is no picture"},
      {{"config/rewards/pools/level.json", "", R"({"crystals": {"Lootbox": "LevlCrystals"}})"}, "there is no loot box"},
      {{"config/rewards/pools/daily_1.json", "", R"({"crystals": null})"}, "there is no reward in it"},
      {{"config/rewards/region/r_01.json", "", R"({"sofa": {"mended": {"found": null}}})"}, "there is no reward in it"},
      {{"config/lootboxes_config.json", "",
        R"({"LevelCrystals": {"Tiers": {"0": {"Random": {"RewardsQuantity": 0}}}}})"},
       "there is nothing in it"},
      {{Map, "", R"({"regions": {"a": {"TemplatePath": "DefaultRegionWithLevels", "LevelIds": [{"Index": 1}]}}})"},
       "level 2 stands in no region"},
      {{Map, "", R"({"regions": {"a": {"TemplatePath": "DefaultRegion", "LevelIds": []}}})"}, "no such template"},
      {{Map, "", R"({"levels": {"a": {"Index": 999}}})"}, "no such place"},
      {{Map, "",
        R"({"levels": {"a": {"Index": 1, "TemplatesConfig": [{"LevelStatus": 1, "TemplatePath": "Level_Active"}]}}})"},
       "a level with the status 2 needs a template"},
      {{Rebinder, "", R"({"rebindings": {"modules_to_rebind": ["Zembla-Modules-Livse"]}})"}, "there is no such module"},
      {{Rebinder, "", R"({"rebindings": {"modules_to_rebind": ["Zembla-Modules-VarovUvazedeUI"], "enabled": true}})"},
       "nobody gets to the map"},
      {{Rebinder, "", R"({"rebindings": {"modules_to_rebind": ["Zembla-Modules-GameField"], "enabled": true}})"},
       "nobody gets to a level"},
      {{Gifts, "", R"({"daily": {"max_claims": 0}})"}, "it must be 1 or more"},
      {{Gifts, "", R"({"daily": {"max_claims": 6}})"}, "the gifts may stop for good"},
      {{Gifts, "", R"({"daily": {"cooldown": {"time": 0.0}}})"}, "without a time between two gifts"},
      {{Gifts, "", R"({"daily": {"cooldown": {"time": -1.0}}})"}, "it must be 0 or more"},
      {{"config/gameplay/boosters.json", "", R"({"rocket": {"Price": {"price_amount": 0}}})"}, "it must be 1 or more"},
      {{"config/languages.json", "German", "Germn"}, "nothing reads \"Germn\"; is \"German\" meant?"},
      {{"german.json", R"("Erntemond",)", R"("Erntemond" "Plum Moon": "Pflaumenmond",)"}, "expected ',' or '}'"},
      {{"german.json", R"("Erntemond")", "12"}, "expected a text, found a number"},
      {{"german.json", R"("Erntemond")", R"("")"}, "it is empty"},
      {{"german.json", "Market Pouch", "Market Puoch"}, "nothing says \"Market Puoch\""},
      {{"german.json", R"("Market Pouch": "Marktbeutel")", R"("Marktbeutel": "Market Pouch")"},
       "nothing says \"Marktbeutel\""},
      {{Season, R"("title": "Harvest Moon")", R"("title": "Harvest Sun")"}, "german.json lacks \"Harvest Sun\""},
      {{Season, "{", "\uFEFF{"}, "this begins with a byte order mark"},
      {{"events/market_day_copy.json", "", R"({"name": "Market Day"})"},
       "market_day.json has the name \"Market Day\", too"},
      {{"config/preloader_module_config.json", "pictures/lantern_river.svg", "pictures/cut_off.png"},
       "broken PNG file"},
      {{"config/preloader_module_config.json", "pictures/lantern_river.svg", "pictures/cut_off.PNG"},
       "broken PNG file"},
      {{"config/lives_modul_config.json", "", R"({"lives": {"max_values": 9}})"},
       "nothing reads \"lives_modul_config\""},
      {{"config/min_version.json", "", R"("abc")"}, "expected a version"},
      {{"mutations/kinder_offer.json", R"("moves_to_add": 7)", R"("moves_to_add": 0)"}, "it must be 1 or more"},
      {{"experiments/offer_price.json", R"("gameplay.out_of_moves.first_offer.crystals_to_dispose": 8)",
        R"("gameplay.out_of_moves.first_offer.crystals_to_dispose": -8)"},
       "it must be 1 or more"},
  };
  // A PNG file begins with 8 bytes of signature and 25 of header. So 45 bytes hold a good
  // beginning and break off in what follows, which a look at the header alone would miss. The two
  // spellings check that the ending is recognised in capitals, too. Both files lie there during
  // all slips, but only the last picture edits refer to them.
  for (const char* const name : {"cut_off.png", "cut_off.PNG"})
    WriteFile(folder / "pictures" / name, Texture(9, 9).EncodePng().substr(0, 45));
  for (const auto& [edit, told] : slips) {
    // The edit is tried before PlaceOf is asked, because PlaceOf needs the restored file.
    const std::string answer = PublishWith(edit);
    EXPECT_THAT(answer, StartsWith(PlaceOf(edit))) << edit.with;
    EXPECT_THAT(answer, HasSubstr(told)) << edit.with;
  }
  // None of the refusals above may have left even an empty store behind.
  EXPECT_FALSE(std::filesystem::exists(store.folder));
}

TEST_F(Publisher, TellsMistakesOfOneKindTogether) {
  const std::string told = PublishWith({"config/gameplay/boosters.json", "", R"({
    "rocket": {"Price": {"price_amount": 0}},
    "bomb": {"Price": {"price_amount": 0}}
  })"});
  for (const char* const place : {"boosters.json:2:", "boosters.json:3:"}) EXPECT_THAT(told, HasSubstr(place));
}

TEST_F(Publisher, RefusesASaleWhoseWindowHidesWhatAPackageBrings) {
  const std::string look = ReadFile(folder / "bundles/market_day/Package.json").value();
  // Cuts from the name of the list through the first closing bracket after it; the + 1 takes the
  // bracket along. This holds as long as no list stands inside the wares.
  const size_t wares = look.find("\"wares\": ["), end = look.find(']', wares) + 1;
  const std::string places = look.substr(wares, end - wares);
  // The complaint names the sale and not the edited window, so PlaceOf is of no use here. The copy
  // in places keeps the text alive to which the edit points.
  EXPECT_THAT(PublishWith({"bundles/market_day/Package.json", places.c_str(), "\"wares\": []"}),
              testing::AllOf(HasSubstr("market_day.json:"), HasSubstr("too few places for what this package brings")));
}

TEST_F(Publisher, TakesWhatDoesNoHarm) {
  // Counterparts of the slips. Six claims are refused there and seven are taken here; a skipCost
  // of 12 is refused and 18 is taken. The picnic gets a title that is in use already, while the
  // unknown "Harvest Sun" fails for want of a German text. The last edit puts a digit in front of
  // the number of moves, so 20 would become 120.
  const Edit changes[] = {
      {Season, R"("RequiredCoins": 30)", R"("RequiredCoins": 35)"},
      {Season, R"("skipCost": 13)", R"("skipCost": 18)"},
      {Picnic, R"("title": "Moonlight Picnic")", R"("title": "Market Day")"},
      {"config/gameplay/out_of_moves.json", "", R"({"first_offer": {"moves_to_add": 6}})"},
      {Gifts, "", R"({"daily": {"max_claims": 7}})"},
      {"config/rewards/pools/shell_game_lose.json", "", R"({"coins": null})"},
      {Rebinder, "",
       R"({"rebindings": {"modules_to_rebind": ["Zembla-Modules-Map-View-SeparatedMap"], "enabled": true}})"},
      {"levels/picnic_1.json", R"("moves": )", R"("moves": 1)"},
  };
  // The unchanged content is published first, so the edits are judged as changes to something that
  // players may have already, and not as a first publication.
  EXPECT_EQ(Publish(), "");
  for (const Edit& edit : changes) EXPECT_EQ(PublishWith(edit), "") << edit.with;

  std::filesystem::remove_all(folder);
  // The folder itself has to be there, but empty: content that was published may be withdrawn
  // completely.
  std::filesystem::create_directory(folder);
  EXPECT_EQ(Publish(), "") << "all of it may go";
}

TEST_F(Publisher, KeepsTheOrderOfARunningSeason) {
  // Both texts put the new tier ahead of tier_1 in the file and differ only in Order. With 0 it
  // comes before the others and moves each of them by one place; with 9 it comes behind them. So
  // the test shows that the number counts and not the position in the file.
  const std::string first = R"("tier_0": {"RequiredCoins": 5, "IsMilestone": false, "Order": 0,
      "genericReward": {"Item": {"$item": "Crystal"}, "Quantity": 1}}, "tier_1": {)",
                    last = ReplaceFirst(first, R"("Order": 0)", R"("Order": 9)");
  const Edit before = {Season, R"("tier_1": {)", first}, behind = {Season, R"("tier_1": {)", last};
  EXPECT_EQ(PublishWith(before), "");  // nobody has it yet
  // The line above has published the season with the extra tier. Without the store that is
  // forgotten, and the plain season becomes the one that is running.
  std::filesystem::remove_all(store.folder);
  EXPECT_EQ(Publish(), "");
  EXPECT_THAT(PublishWith(before), HasSubstr("prizes are counted by their places"));
  EXPECT_EQ(PublishWith(behind), "");

  std::filesystem::rename(folder / Season, test.path / "season");
  // After the second round the version before the last lacks the season as well. A comparison with
  // the latest versions would no longer find it, so its order must be remembered for longer than
  // that.
  for (int twice = 0; twice < 2; ++twice) EXPECT_EQ(Publish(), "");
  std::filesystem::rename(test.path / "season", folder / Season);
  EXPECT_THAT(PublishWith(before), HasSubstr("prizes are counted by their places")) << "it goes on where it was";
}

TEST_F(Publisher, TheBuildAlsoAsksTheGamesOfOtherProfiles) {
  const Places places{.content = test.path / "content",
                      .made = Device::FindShippedFiles().parent_path() / "made/shipped"};
  std::filesystem::create_directory(places.content);
  // The content is rebuilt from links, which spares a full copy. The canonical path makes their
  // targets absolute; a relative one would be looked up from the folder of the link.
  for (const auto& entry : std::filesystem::directory_iterator(std::filesystem::canonical("content")))
    std::filesystem::create_symlink(entry, places.content / entry.path().filename());
  // Removes the link and not what it leads to. This must happen before the copy, which would
  // otherwise go through the link into the real content, as would the file written below.
  std::filesystem::remove(places.content / "shipped");
  std::filesystem::copy("content/shipped", places.content / "shipped", std::filesystem::copy_options::recursive);
  const auto file = places.content / "shipped/config/top_panel_module_config.json";  // players have no such panel
  WriteFile(file, R"({
    "gold": "Coin",
    "gem": 5
  })");
  try {
    Check(places, DateTime::UtcNow(), ReadWithGame);
    FAIL() << "nothing was told";
  } catch (const std::runtime_error& error) {
    EXPECT_EQ(error.what(), file.string() + ":3:12: error: expected a text, found a number");
  }
}

}  // namespace
}  // namespace lumora::live
