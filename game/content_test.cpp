#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "framework/module_frame/install_modules.h"
#include "game/game.h"

namespace lumora {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

void Remove(Json& json, const std::string& call) {
  if (json.IsObject())
    for (Json::Member& member : json.Members()) Remove(member.value, call);
  if (!json.IsList()) return;
  std::erase_if(json.Items(), [&](const Json& item) {
    const Json* called = item.IsObject() ? item.Find("call") : &item;
    return called && called->IsText() && called->Text().ends_with(call);
  });
  for (Json& item : json.Items()) Remove(item, call);
}

// The puzzle's scene and popups as they are, but for one call.
std::vector<std::string> MistakesWithout(const std::string& call) {
  const std::filesystem::path content = Device::FindShippedFiles();
  std::vector<ZipFile> pack;
  const auto add = [&](const std::filesystem::path& archive, const std::string& only) {
    std::string error;
    const auto files = ZipReader::Open(archive, error);
    for (const std::string& name : files->Names()) {
      if (!name.ends_with(only)) continue;
      pack.push_back({name, files->Read(name).value()});
      if (call.empty() || !name.ends_with(".json")) continue;
      Json document = Json::Parse(pack.back().content);
      Remove(document, call);
      pack.back().content = document.Write();
    }
  };
  add(content / "AssetBundles/zudader_module", "");
  add(content / "resources", "ZudaDerGameScene.json");

  World world;
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  AddClasses(GameModules(), assets.classes);
  EXPECT_TRUE(OpenContent(world, content));
  std::vector<std::string> reasons;
  for (const AssetBundle::Mistake& mistake : assets.OpenBundle("test", WriteZip(pack))->Check())
    reasons.push_back(mistake.file + ": " + mistake.reason);
  return reasons;
}

// The player would be stuck without any of them: no time-out stands behind.
class NecessaryCall : public testing::TestWithParam<const char*> {};

TEST_P(NecessaryCall, IsMissed) { EXPECT_THAT(MistakesWithout(GetParam()), Contains(HasSubstr(GetParam()))); }
INSTANTIATE_TEST_SUITE_P(Content, NecessaryCall,
                         testing::Values("AllowTapToContinue", "OnCollectedAnimationComplete", "OnContinueHandler",
                                         "OnExitHandler", "OnReplayHandler", "OnPlayButtonHandler", "FailLevel",
                                         "Close", "InvokeCachedCallback", "OnLevelExitHandler", "OnPlayButtonClicked"),
                         [](const auto& call) { return std::string(call.param); });

TEST(Content, OfThePuzzleHasNoMistakes) { EXPECT_THAT(MistakesWithout(""), IsEmpty()); }

}  // namespace
}  // namespace lumora
