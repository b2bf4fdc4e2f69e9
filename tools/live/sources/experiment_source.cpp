// An experiment gives each of its variants to a share of the players, and each variant other values.
#include <algorithm>
#include <set>

#include "backend/local/content_store.h"
#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"
#include "tools/live/sources/sources.h"

namespace lumora::live {
namespace {

// For each path, a value for each segment: its own, or the variant's, or the one that is there anyway.
Json Treatments(const Json& variant, const std::vector<Json::Member>& segments, const SourceTree& tree,
                ValueReader& values) {
  OrderedMap<std::string, std::vector<Json>> paths;
  // Gives a path its list when it is first met: one slot for each segment, or a single slot
  // without segments, filled with the value in the tree. The path has to exist there.
  const auto valuesOf = [&](const std::string& path) -> std::vector<Json>& {
    if (!paths.Find(path)) paths[path].resize(std::max<size_t>(segments.size(), 1), tree.Find(path)->value);
    return paths[path];
  };
  // The shared values come first and fill all slots, so that a segment's own value can then
  // replace just its slot. With 5 in the tree, segments new and old, a shared 6 and an 8 for old,
  // the list goes from 5, 5 to 6, 6 to 6, 8.
  if (const Json* shared = variant.Find("values"))
    for (const auto& [path, value] : tree.Replacements(*shared, values)) std::ranges::fill(valuesOf(path), value);
  for (const auto& [name, own] : MembersAt(variant, "segments")) {
    const auto segment = std::ranges::find(segments, name, &Json::Member::key);
    if (segment == segments.end()) own.Fail("there is no segment " + Quoted(name));
    for (const auto& [path, value] : tree.Replacements(own, values)) valuesOf(path)[segment - segments.begin()] = value;
  }

  Json treatments = Json::List();
  for (const auto& [path, list] : paths) treatments.Add(Json::Object({{"values", Json::List(list)}, {"path", path}}));
  return treatments;
}

// Refuses an entry that is not a Guid. The record names one segment: the first, or an empty text
// if there are none.
Json Whitelist(const Json& players, int variant, const std::vector<Json::Member>& segments) {
  for (const Json& player : players.Items())
    if (!Guid::Parse(player.Text())) player.Fail("expected a player's id");
  return Json::Object({{"users", players}, {"variant", variant}, {"segment", segments.empty() ? "" : segments[0].key}});
}

}  // namespace

// Game events have to be read before this, and the ids of experiments known, since the event's
// tree and id and the excluded experiments are looked up here by name.
Document Sources::ReadExperiment(const std::string& name, const Json& source) {
  AllowOnly(source, {"event", "starts", "ends", "exposure", "minVersion", "who", "excludes", "segments", "variants"});
  const auto [starts, ends, edition] = ReadPeriod(ContentStore::Experiments, name, source);
  // Has to be set before Treatments reads the values, whose relative dates count from the
  // edition's day.
  values.day = edition.day;
  const FormulaScope scope{values.vocabulary.traits};
  const Json* const event = source.Find("event");
  const SourceTree& tree = event ? Known(eventTrees, *event, "game event") : config;
  const auto& segments = MembersAt(source, "segments");

  Json variants = Json::List(), whitelists = Json::List();
  std::set<int> ids;
  double shares = 0;
  const auto& all = source.At("variants").Members();
  for (const auto& [variantName, variant] : all) {
    AllowOnly(variant, {"share", "players", "values", "segments"});
    // The id depends on the name alone, not on the position: an IdOf of 70000 gives 70000 % 65535
    // + 1 = 4466. Two names can meet in one id, which the set then refuses.
    const int id = IdOf(variantName) % UINT16_MAX + 1;  // players keep their variant when others come and go
    if (!ids.insert(id).second) variant.Fail("this name has the id of another variant: choose a different one");
    // The default is an even part of the whole, not of what the others leave: 0.7 beside a variant
    // without a share makes 0.7 + 0.5, which the check after the loop refuses. Without variants
    // the sum is 0, which fails as well.
    const double share = ShareAt(variant, "share", 1.0 / all.size());
    shares += share;
    // What rounding leaves of the last share would belong to no variant.
    const bool isLast = ids.size() == all.size();
    variants.Add(Json::Object({{"name", variantName},
                               {"distribution", isLast && share > 0 ? std::min(1.0, share + 1e-5) : share},
                               {"id", id},
                               {"treatments", Treatments(variant, segments, tree, values)},
                               {"active", share > 0}}));
    if (const Json* players = variant.Find("players")) whitelists.Add(Whitelist(*players, id, segments));
  }
  if (std::abs(shares - 1) > 1e-6) source.At("variants").Fail("the shares of the variants do not add up to 1");

  Json segmentList = Json::List(), exclusion = Json::List();
  for (const auto& [segment, condition] : segments)
    segmentList.Add(Json::Object({{"name", segment}, {"segment", CompileFormula(condition, scope)}, {"id", segment}}));
  for (const Json& other : ItemsAt(source, "excludes")) exclusion.Add(Known(experimentIds, other, "experiment"));
  Json target = Tagged("config", Tagged("version", 0));
  // Relies on events holding the name that was found in eventTrees above, as the result of Find is
  // followed at once.
  if (event) target = Tagged("gameevent", Json::Object({{"version", 0}, {"id", events.Find(event->Text())->id}}));

  const int32_t id = edition.id;
  const Json general = Json::Object({{"minVersion", MinVersionOf(source)},
                                     {"name", name},
                                     {"endsAt", ends.WireText()},
                                     {"startsAt", starts.WireText()},
                                     {"targetSegment", ConditionAt(source, "who", scope)},
                                     {"tags", Json::List()},
                                     {"exposure", ShareAt(source, "exposure", 1)},
                                     {"meta", Json::Object()},
                                     {"segments", segmentList},
                                     {"exclusion", exclusion},
                                     {"target", target},
                                     {"deterministic", true}});
  return {name, id,
          Json::Object({{"id", id}, {"general", general}, {"whitelists", whitelists}, {"variants", variants}}),
          Json::Object({{"startsAt", starts.WireText()}, {"endsAt", ends.WireText()}, {"id", id}}), edition};
}

}  // namespace lumora::live
