/*
 * Spoils copies of the game's content, or adds modules that use wrong names, and checks that the
 * game's own checks name each mistake. An EditedContent runs an Edit over the JSON documents,
 * writes the result to a temporary folder and makes the current Device ship that folder until it
 * is destroyed. Mistakes() then checks the bundles and some resources, while CheckProfile and
 * CheckedGame look at a whole profile. The folder and Device::Current() are shared by the whole
 * process, so only one EditedContent may be alive at a time.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <functional>

#include "base/files.h"
#include "base/log_recorder.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/install_modules.h"
#include "framework/popups/popup.h"
#include "game/checks/checked_game.h"
#include "game/checks/profile_check.h"
#include "game/game.h"
#include "ui/hud/hud_element.h"

namespace lumora {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Takes a call out of each list in the document, at any depth. An item may be the call's text
// itself or an object with a "call" member. Only the ending is compared, so "Close" removes
// "MessagePopupView.Close" and also a name such as "View.OnClose". A text that is a member's value
// and not a list's item stays.
void Remove(Json& json, const std::string& call) {
  if (json.IsObject())
    for (Json::Member& member : json.Members()) Remove(member.value, call);
  if (!json.IsList()) return;
  std::erase_if(json.Items(), [&](const Json& item) {
    const Json* called = item.IsObject() ? item.Find("call") : &item;
    return called && called->IsText() && called->Text().ends_with(call);
  });
  // Runs after the erasing, so that only the items that stay are searched.
  for (Json& item : json.Items()) Remove(item, call);
}

using Edit = std::function<void(const std::string& file, std::string& text)>;

// The game's content with some documents changed, in a folder that the device ships.
class EditedContent {
 public:
  // The edit is used only during construction, so it may refer to the caller's locals.
  explicit EditedContent(const Edit& edit, const std::vector<ZipFile>& moreResources = {}) {
    const std::filesystem::path content = Device::FindShippedFiles();
    // Copies one pack. It starts with the files to be added, if there are any, and these alone
    // make it count as edited.
    const auto copy = [&](const std::filesystem::path& name, std::vector<ZipFile> pack) {
      std::string error;
      const auto files = ZipReader::Open(content / name, error);
      bool isEdited = !pack.empty();
      for (const std::string& file : files->Names()) {
        // The reference points into the pack and holds only until the next emplace_back, which may
        // move the entries.
        std::string& text = pack.emplace_back(file, files->Read(file).value(), false).content;
        if (!file.ends_with(".json")) continue;
        const std::string before = text;
        edit(file, text);
        // The texts are compared, because the edit is called for every JSON document and leaves
        // many of them alone.
        isEdited |= text != before;
      }
      if (isEdited) {
        WriteFile(folder / name, WriteZip(pack));
      } else {
        // An unchanged pack is only linked, which saves writing it again.
        create_symlink(content / name, folder / name);
      }
    };
    // Makes the folder itself too, and must come before the first pack is written or linked there.
    create_directories(folder / "AssetBundles");
    copy("resources", moreResources);
    for (const auto& bundle : std::filesystem::directory_iterator(content / "AssetBundles"))
      copy("AssetBundles" / bundle.path().filename(), {});
    // Starts from a fresh Device, so that nothing set by an earlier test remains beside the new
    // folder.
    Device::Current() = Device();
    Device::Current().shippedFiles = folder;
  }
  ~EditedContent() {
    // This removes the links but not the shipped packs behind them.
    std::filesystem::remove_all(folder);
    Device::Current() = Device();
  }

  // Of all bundles, the puzzle's scene and the HUD's templates, each as "file: reason".
  std::vector<std::string> Mistakes() const {
    World world;
    Assets& assets = world.Use<Assets>();
    // The classes of the engine and of the game's modules are added before any content is opened,
    // as the documents name them.
    AddEngineContent(assets);
    AddClasses(GameModules(), assets.classes);
    EXPECT_TRUE(OpenContent(world, folder));
    std::vector<std::shared_ptr<AssetBundle>> bundles;
    for (const auto& file : std::filesystem::directory_iterator(folder / "AssetBundles"))
      bundles.push_back(assets.OpenBundle(file.path()));
    std::string error;
    const auto resources = ZipReader::Open(folder / "resources", error);
    // The chosen resources are packed again as a bundle of their own, so that they go through the
    // same Check as the others. No prefix here begins another one, so a file is taken once at
    // most. The dot in "HudCanvas." allows any extension but no longer name.
    std::vector<ZipFile> chosen;
    for (const std::string& file : resources->Names())
      for (const char* start : {"scenes/ZudaDerGameScene.", "HudCanvas.", "UI/Hud/", "MapObjectBubbles/",
                                "CostCalloutText.", "UI/FloatingTexts/", "UI/NotEnoughCurrency.", "scenes/ShellGame.",
                                "ShellGame/", "scenes/YatzyGameScene.", "UI/Dice/"})
        if (file.starts_with(start)) chosen.push_back({file, *resources->Read(file)});
    bundles.push_back(assets.OpenBundle("chosen", WriteZip(chosen)));
    std::vector<std::string> reasons;
    for (const auto& bundle : bundles)
      for (const AssetBundle::Mistake& mistake : bundle->Check())
        reasons.push_back(mistake.file + ": " + mistake.reason);
    return reasons;
  }

 private:
  // The process id keeps test processes that run side by side apart. Within one process the path
  // is the same each time.
  const std::filesystem::path folder = testing::TempDir() + "lumora_content_test" + std::to_string(getpid());
};

// Makes an Edit for the one document with exactly this name. The old text is expected to be there,
// so a test fails if the content has changed and its slip would no longer do anything. Everything
// is captured by value, because the Edit outlives this call.
Edit Replacing(std::string file, std::string text, std::string with) {
  return [=](const std::string& name, std::string& document) {
    if (name != file) return;
    EXPECT_THAT(document, HasSubstr(text));
    document = Replace(document, text, with);
  };
}

std::vector<std::string> MistakesWithout(const std::vector<std::string>& calls) {
  const auto remove = [&](const std::string&, std::string& text) {
    Json document = Json::Parse(text);
    for (const std::string& call : calls) Remove(document, call);
    text = document.Write();
  };
  // The temporary lives until the end of the statement, so its folder is still there while
  // Mistakes() reads it.
  return EditedContent(remove).Mistakes();
}

// The player would be stuck without any of them: no time-out stands behind.
TEST(Content, NecessaryCallsAreMissed) {
  const std::vector<std::string> calls{"AllowTapToContinue",
                                       "OnCollectedAnimationComplete",
                                       "OnContinueHandler",
                                       "OnExitHandler",
                                       "OnReplayHandler",
                                       "OnPlayButtonHandler",
                                       "FailLevel",
                                       "Close",
                                       "Leave",
                                       "InvokeCachedCallback",
                                       "OnLevelExitHandler",
                                       "OnPlayButtonClicked"};
  const std::vector<std::string> mistakes = MistakesWithout(calls);
  // All the calls were removed together, so each must be named in some message of the same list.
  for (const std::string& call : calls) EXPECT_THAT(mistakes, Contains(HasSubstr(call)));
}

TEST(Content, HasNoMistakes) {
  // This edit changes nothing, so the packs are linked and the shipped content itself is checked.
  const EditedContent content([](auto&, auto&) {});
  EXPECT_THAT(content.Mistakes(), IsEmpty());
  EXPECT_THAT(CheckProfile("story", GameModules()), IsEmpty());
}

TEST(Content, EveryPopupNeedsItsWayOut) {
  const std::vector<std::string> mistakes = MistakesWithout({"Close"});
  // The message must begin its reason right after the popup's own file, so a complaint about
  // another popup does not count.
  for (const char* popup :
       {"NotEnoughCurrency", "MessagePopup", "PreloaderCompletedPopup", "QuitGamePopup", "OOMPopup"})
    EXPECT_THAT(mistakes, Contains(HasSubstr(popup + std::string(".json: nothing here calls"))));
}

// One mistake to make: in the given file, text is replaced by with, and told is a piece of the
// message expected for it.
struct Slip {
  const char *file, *text, *with, *told;
};

TEST(Content, WhatLeavesThePlayerStuckIsRefused) {
  const Slip slips[] = {
      {"WinPopup.json", R"("sourceName": "WinPrize")", R"("sourceName": "Prize")", R"(no source "Prize")"},
      {"RewardScreenAnimator.json", R"("from": "Flyoff")", R"("from": "Still")", R"(to rest in the state "Outro")"},
      {"FlowAnimator.json", R"("from": "ToResults")", R"("from": "Intro")", R"(in "ResultsLoop" after)"},
      {"CardAnimator.json", R"("from": "Intro", "to": "Outro")", R"("from": "Outro", "to": "Intro")", R"(to "Outro")"},
      {"MapObjectBubbles/BubbleAnimator.json", "OnStartMissionAnimationComplete", "Nothing",
       "calls MapObjectBubbleView.OnStartMission"},
      {"UI/FloatingTexts/Cost.json", "AnimationCompleted", "Done", R"(nothing here says "AnimationCompleted")"},
      {"TaskAnimator.json", "OnStartTaskAnimationEvent", "Nothing", "calls TaskView.OnStartTaskAnimationEvent"},
      {"UI/Hud/OptionAnimator.json", R"({"class": "OnStateCompleteBehaviour"})", "", R"(needs a state "callout")"},
      {"AllowTap.json", "AllowTapToContinue", "Nothing", "calls MiniGameRewardPopupView.AllowTapToContinue"},
      {"scenes/ShellGame.json", R"(["Canvas:ReadyCallout.Close"])", "[]", "calls ReadyCallout.Close"},
      {"ShellGame/ChestAnimator.json", R"("label": "chest_closed")", R"("label": "closed")", R"(state "chest_closed")"},
      {"ShellGame/ChestAnimator.json", R"("from": "click_empty_chest")", R"("from": "Shown")",
       R"(through "click_empty_chest")"},
      {"ShellGame/Settings.json", R"("MissesAmount": 2)", R"("MissesAmount": 0)", "one miss or more must end it"},
      {"scenes/YatzyGameScene.json", R"(["Canvas/Settings:SettingsViewManager.OnOpenSettingsClick"])", "[]",
       "calls SettingsViewManager.OnOpenSettingsClick"},
      {"MessagePopup.json", R"(["MessagePopupView.Close"]}, "Label:Text": {"text": "OK"})",
       R"([]}, "Label:Text": {"text": "Close"})", "nothing here calls MessagePopupView.Close"}};
  // All slips are made in one copy, since each Replacing passes over the documents of the others.
  // ChestAnimator.json gets two of them, one after the other. Contains is used below because the
  // list holds the messages of all slips together.
  const EditedContent content([&](const std::string& name, std::string& document) {
    for (const Slip& slip : slips) Replacing(slip.file, slip.text, slip.with)(name, document);
  });
  const std::vector<std::string> mistakes = content.Mistakes();
  for (const Slip& slip : slips) EXPECT_THAT(mistakes, Contains(HasSubstr(slip.told)));
}

TEST(Profiles, NamesInTheContentMustBeThoseOfTheCode) {
  const Slip slips[] = {
      {"ZudaDerPopupsConfig.json", R"("popupId": "OOMPopup")", R"("popupId": "OomPopup")",
       "\"OOMPopup\" of ZudaDerOutOfMovesPopup stands in no list"},
      {"ZudaDerPopupsConfig.json", R"("templateToInstantiate": "WinPopup")", R"("templateToInstantiate": "LosePopup")",
       "template \"LosePopup\", whose top has no such component"},
      {"PreloaderPopupsConfig.json", R"("templatePath": "Preloader)", R"("templatePath": "Loader)",
       "has no template \"LoaderCompletedPopup\""},
      {"profiles/story.json", "[", R"(["Zembla-Modules-Nothing",)",
       "leaves out \"Zembla-Modules-Nothing\", but there is no such module"},
      {"profiles/story.json", "[", R"(["Zembla-Modules-Scenes",)", "which every game needs"},
      {"profiles/story.json", "[", R"(["Zembla-Modules-Brackwater",)", R"(which "Zembla-Modules-VarovUvazede" needs)"},
      {"profiles/story.json", "[", R"(["Zembla-Modules-Audio",)", "its full name is \"Zembla-Modules-Audio, Version="}};
  // Here each slip gets its own content, and ElementsAre with one matcher demands a single
  // message: neither silence nor a trail of further complaints will do.
  for (const Slip& slip : slips) {
    const EditedContent content(Replacing(slip.file, slip.text, slip.with));
    EXPECT_THAT(CheckProfile("story", GameModules()), ElementsAre(HasSubstr(slip.told)));
  }
}

TEST(Profiles, WhatCanBeWonNeedsItsPlaces) {
  const Slip slips[] = {
      {"FountainConfig.json", R"("id": "BronzeChest")", R"("id": "GoldenChest")",
       "\"BronzeChest\" can be won, but FountainConfig has no entry"},
      {"ItemTypesConfig.json", R"("Id": "BronzeChest")", R"("Id": "GoldenChest")",
       "\"BronzeChest\" can be won, but ItemTypesConfig has no type"},
      {"ChestFeast.json", R"("bounce": 0.3)", R"("lifetime": {"min": 2, "max": 2})", "\"ChestFeast\" would be gone"}};
  for (const Slip& slip : slips) {
    const EditedContent content(Replacing(slip.file, slip.text, slip.with));
    const log::Recorder silence;
    // Set up before the game is built, so that errors logged while it starts are counted as well.
    const log::Errors mistakes;
    CheckedGame game({.profile = "story", .modules = GameModules()});
    // Runs the checks that the modules have bound in the project. With the first slip the chest
    // can still be won, but its entry is now called "GoldenChest", so the check for "BronzeChest"
    // must complain.
    for (const auto& check : game.Project().All<ConfigCheck>()) check->run();
    EXPECT_THAT(mistakes, ElementsAre(HasSubstr(slip.told)));
  }
}

// Three names that the content does not have: a bundle to load from, a config, and the bundle for
// a config that does exist. The command classes are declared on the spot and have no definition
// here, as only their names are needed for the messages.
struct MisspeltInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "popup_module");
    InstallConfig<class ListCommand>(module, "NoList", "popups_module");
    InstallConfig<class BundleCommand>(module, "ZudaDerPopupsConfig", "zudader");
  }
};
// Two HUD entries go wrong, one by its place and one by its template. The bundle "lives_module" is
// right and must bring no message.
struct MisplacedInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "lives_module");
    AddToHud(module, "PlayGroup/Puls", "HudLives");
    AddToHud(module, "PlayGroup", "HudLifes");
  }
};
// A popup with an id that no list in the content has.
struct UnlistedPopup : Popup<"Unlisted"> {};

TEST(Profiles, NamesInTheCodeMustBeThoseOfTheContentUnlessTheModuleIsLeftOut) {
  ModuleLibraries modules = GameModules();
  modules.push_back(Library<MisspeltInstaller, MisplacedInstaller, UnlistedPopup>("Misspelt"));
  // Adds a second profile that leaves out the module just added, by its full name. That is why the
  // module is pushed before the content is made.
  const EditedContent content([](auto&, auto&) {}, {{"profiles/without.json", R"({"class": "ModulesSettingsInstaller",
      "ModulesSettings": {"ModulesToIgnore": [")" + modules.back().FullName() + R"("]}})"}});
  // Six messages, in this order: five for the two installers and one for the popup.
  EXPECT_THAT(
      CheckProfile("story", modules),
      ElementsAre(HasSubstr("bundle \"popup_module\""), HasSubstr("BundleCommand loads from the bundle \"zudader\""),
                  HasSubstr("ListCommand installs \"NoList\""), HasSubstr("\"Unlisted\""),
                  HasSubstr("no \"PlayGroup/Puls\" to hold \"HudLives\"; \"PlayGroup\" has Pulse"),
                  HasSubstr("no template \"HudLifes\"")));
  // With its module left out, the same wrong code brings no message at all.
  EXPECT_THAT(CheckProfile("without", modules), IsEmpty());
  EXPECT_THAT(CheckProfile("other", modules), ElementsAre(HasSubstr("There is no profile \"other\"; choose one of: ")));
}

// Has the same id as the game's own message popup, but is another view.
struct OtherMessagePopup : Popup<"MessagePopup", BaseMessagePopupDataEntity> {};

TEST(Profiles, TheListChoosesAmongTheViewsOfOneId) {
  ModuleLibraries modules = GameModules();
  modules.push_back(Library<OtherMessagePopup>("Other"));
  const EditedContent content([](auto&, auto&) {});
  // Two views for one id are no mistake, and neither is the one that the list does not choose.
  EXPECT_THAT(CheckProfile("story", modules), IsEmpty());
}

}  // namespace
}  // namespace lumora
