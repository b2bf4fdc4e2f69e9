#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/zip.h"
#include "engine/assets.h"
#include "engine/content.h"
#include "engine/device.h"
#include "engine/world.h"
#include "framework/modules/install_modules.h"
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
  std::vector<ZipFile> pack;
  const auto add = [&](const std::filesystem::path& file) {
    Json document = Json::Parse(ReadFile(file).value());
    if (!call.empty()) Remove(document, call);
    pack.push_back({file.filename().string(), document.Write()});
  };
  for (const auto& file : std::filesystem::directory_iterator("content/bundles/zudader_module")) add(file.path());
  add("content/resources/scenes/ZudaDerGameScene.json");

  World world;
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  AddClasses(GameModules(), assets.classes);
  EXPECT_TRUE(OpenContent(world, Device::FindShippedFiles()));
  std::vector<std::string> reasons;
  for (const AssetBundle::Mistake& mistake : assets.OpenBundle("test", WriteZip(pack))->Check())
    reasons.push_back(mistake.file + ": " + mistake.reason);
  return reasons;
}

// The player would be stuck without any of them: no time-out stands behind.
class NecessaryCall : public testing::TestWithParam<const char*> {};

TEST_P(NecessaryCall, IsMissed) {
  EXPECT_THAT(MistakesWithout(GetParam()), Contains(HasSubstr(GetParam())));
}
INSTANTIATE_TEST_SUITE_P(Content, NecessaryCall,
                         testing::Values("AllowTapToContinue", "OnCollectedAnimationComplete", "OnContinueHandler",
                                         "OnExitHandler", "OnReplayHandler", "OnPlayButtonHandler", "FailLevel",
                                         "Close", "InvokeCachedCallback", "OnLevelExitHandler", "OnPlayButtonClicked"),
                         [](const auto& call) { return std::string(call.param); });

TEST(Content, OfThePuzzleHasNoMistakes) { EXPECT_THAT(MistakesWithout(""), IsEmpty()); }

}  // namespace
}  // namespace lumora
