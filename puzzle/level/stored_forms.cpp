#include "puzzle/level/stored_forms.h"

#include "puzzle/level/level_fields.h"

namespace lumora::puzzle {

Json WriteCatalogue(const FeaturesManager& catalogue) {
  LevelFields fields = LevelFields::OfResource();
  const std::string dictionary =
      GenericName("System.Collections.Generic.Dictionary",
                  {TypedName("System.String", "mscorlib"), TypedName("Features.M3CFeature")});
  Json json = Json::Object({{"$type", Json(TypedName(dictionary, "mscorlib"))}});
  for (const auto& [name, feature] : catalogue.AllFeatures()) json[name] = fields.WriteFeature(*feature);
  return json;
}

FeaturesManager ReadCatalogue(const Json& json) {
  LevelFields fields = LevelFields::OfResource();
  FeaturesManager catalogue;
  for (const auto& [name, feature] : json.Members())
    if (name != "$type")
      catalogue.AddFeature(name, fields.ReadComponents<GameBoardComponent>(feature.At("Components")));
  return catalogue;
}

Json WriteAppearance(ProbabilityStep& step) { return LevelFields::OfResource().WriteObject(step); }

std::shared_ptr<ProbabilityStep> ReadAppearance(const Json& json) {
  const auto step =
      std::dynamic_pointer_cast<ProbabilityStep>(LevelFields::OfResource().ReadObject<ChipGenerationStep>(json));
  if (!step) json.At("$type").Fail("expected a Features.ProbabilityStep");
  return step;
}

Json WritePattern(const MatchPattern& pattern) {
  Json deltas = Json::List();
  for (Vec2Int delta : pattern.Deltas)
    deltas.Add(Json::Object({{"$type", TypedName("M3C.Vec2Int")}, {"X", delta.X}, {"Y", delta.Y}}));
  return Json::Object({{"$type", TypedName("M3C.MatchPattern")},
                       {"Name", pattern.Name},
                       {"Priority", pattern.Priority},
                       {"Height", pattern.Height},
                       {"Width", pattern.Width},
                       {"MatchMeterPoints", pattern.MatchMeterPoints},
                       {"Deltas", std::move(deltas)}});
}

MatchPattern ReadPattern(const Json& json) {
  MatchPattern pattern{.Width = json.At("Width").Int(),
                       .Height = json.At("Height").Int(),
                       .Name = json.At("Name").Text(),
                       .MatchMeterPoints = json.At("MatchMeterPoints").Int(),
                       .Priority = json.At("Priority").Int()};
  for (const Json& delta : ItemsOf(json.At("Deltas")))
    pattern.Deltas.push_back({delta.At("X").Int(), delta.At("Y").Int()});
  return pattern;
}

}  // namespace lumora::puzzle
