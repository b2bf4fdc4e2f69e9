/*
 * Builds the configuration tree of one game event from its document and reads typed settings from
 * it by path. Flaw tries such reads ahead of use and turns an exception into a text.
 */
#include "sdk/content/game_events/game_event_tree.h"

#include <algorithm>
#include <cfloat>

#include "sdk/content/config/qv_config_group.h"

namespace lumora {

SpeedGameEvent SpeedGameEvent::Parse(std::string_view text) {
  const Json document = Json::Parse(text);
  return {Read(document), document.At("id").Int64()};
}

GameEventTree::GameEventTree(SdkRuntime& sdk, const IExperimentsTree& experiments, SpeedGameEvent document)
    : ConfigTree(sdk, &experiments), Id(document.Id) {
  // The document is moved away here, so its id comes from the member Id, which was set before.
  SetupTree(std::make_shared<SpeedConfig>(std::move(document)), Id);
}

float GameEventTree::Exposure() const {
  // Casting a double beyond the range of float is undefined, so 1e300 becomes FLT_MAX first.
  return static_cast<float>(std::clamp<double>(GetDouble("general.exposure"), -FLT_MAX, FLT_MAX));
}

// One setting names the entry to use in another: "a" leads to general.leaderboardSegmentation.a.
// Without a name the result is null.
std::shared_ptr<const FormulaSegmentation> GameEventTree::LadderSegmentationOverride() const {
  const auto name = TryGetString("general.leaderboardSegmentationOverride");
  return name ? TryGetFormulaSegmentation("general.leaderboardSegmentation." + *name) : nullptr;
}

QVConfigGroup GameEventTree::Content() const { return GetRootGroup().GetNode("content"); }

// The values are dropped; only the first exception matters, and its message is returned. Duration
// is read only where the event uses it.
std::string GameEventTree::Flaw() const try {
  Content();
  StartDate();
  EndDate();
  if (UseDuration()) Duration();
  Exclusive();
  Exposure();
  TargetSegment();
  return "";
} catch (const std::exception& error) {
  return error.what();
}

}  // namespace lumora
