#include "sdk/content/config/testing.h"
#include "sdk/content/experiments/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

struct ConfigStory : DriverTest {};

TEST_F(ConfigStory, ANewerOneIsFoundWithinADayAndItsLayersOutliveTheNetwork) {
  using namespace formula_json;
  DrivenPhone ann(server, {"watch-config", "init", "login", "wait 1"});
  EXPECT_EQ(ann("config gameplay.out_of_moves.first_offer.moves_to_add"), "5");
  const std::string shipped = ann("config-version");
  const uint32_t newer = std::stoul(shipped) + 1;

  const Json isNewer = Json::Parse(FormulaJson(Op(Member("$Device.ConfigVersion"), "==", Literal(int64_t{newer}))));
  const Json mutation = ConfigMutation("kind", "offer", isNewer, Json::Object({{"moves", 8}, {"price", 1}}));
  const Json offer = Json::Parse(R"({"offer": {"moves": 6, "price": 12, "title": "More"}})");
  server.Store().PutConfig(newer, {ConfigDocument(offer, newer, Json::List({mutation})).Write()});
  server.Store().PromoteConfig(newer);
  PublishExperiments(server.Store(), {TestExperiment(3, "offer.price", {10})});

  ann.Do({"shift-clock 25", "wait 1"});
  EXPECT_EQ(ann("config-version"), shipped + ", one waits");
  EXPECT_EQ(ann("apply-config"), "yes");
  EXPECT_EQ(ann("config offer.moves"), "6") << "the trait changes after the mutations were judged";
  EXPECT_EQ(ann("mutate-config"), "yes");
  EXPECT_EQ(ann("news"), "config downloaded, config applied, config mutated");

  server.GoDown();
  ann.Restart({"init", "mutate-config"});
  EXPECT_EQ(ann("config offer"), R"({"moves":8,"price":10,"title":"More"})");
  for (const auto& [name, layer] : {std::pair{"title", "document"}, {"moves", "mutation"}, {"price", "experiment"}})
    EXPECT_EQ(ann(std::string("config-source offer.") + name), layer);
}

}  // namespace
}  // namespace lumora::driver
