/*
 * Turns the typed JSON of level and resource documents into steps, conditions, predicates, goals,
 * components and features, and back again. The pointer `in` decides the direction: while it is
 * set, keys are read from that object, and while it is null, they are written into `out`, so one
 * Describe per class serves both ways. Reading and Writing swap these pointers for the length of
 * one visit and then put the outer ones back, which lets objects nest. Classes are found by the
 * text under "$type": steps, conditions and predicates through a table of makers, components and
 * goals through registries of their own. Mistakes are raised on the JSON value at fault, so that
 * the message can tell its place.
 */
#include "puzzle/level/level_fields.h"

#include <functional>
#include <map>

#include <fmt/format.h>

#include "base/text.h"
#include "puzzle/core/board/feature.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/features/features.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

constexpr std::string_view FeatureName = "Features.M3CFeature";

using Made = std::shared_ptr<DocumentObject>;
using Maker = std::function<Made(const WrittenName& type)>;

// The written name is ignored, because the table has already been searched by it and these classes
// take nothing from its type arguments.
template <class T>
Maker Plain() {
  return [](const WrittenName&) -> Made { return std::make_shared<T>(); };
}
// For classes over one type argument; null when the argument does not fit.
std::string_view Argument(const WrittenName& type) { return type.arguments.size() == 1 ? type.arguments[0] : ""; }
// The type argument becomes a constructor argument: a name such as
// Features.HasPieceOfColor`1[[...Green...]] ends as T(Green). A colour that is not known gives
// null, which ReadObject reports as a missing class.
template <class T>
Maker OverColour() {
  return [](const WrittenName& type) -> Made {
    const ChipMatching colour = ColourOfName(Argument(type));
    return colour == ChipMatching::None ? nullptr : std::make_shared<T>(colour);
  };
}
// One maker serves both finder predicates, and the flag tells the predicate whether it is the one
// for slots (true) or for chips (false).
Maker OverComponent(bool onSlot) {
  return [onSlot](const WrittenName& type) -> Made {
    const ComponentClass* wanted = ComponentClass::Find(Argument(type));
    return wanted ? std::make_shared<ComponentClassFinderPredicate>(*wanted, onSlot) : nullptr;
  };
}

// Keys are full names without module or type arguments. ReadObject keeps references to the makers
// in this map, so it has to stay static and unchanged after it is built.
const std::map<std::string, Maker, std::less<>>& Makers() {
  static const std::map<std::string, Maker, std::less<>> makers = {
      {"Features.SimpleStep", Plain<SimpleStep>()},
      {"Features.ProbabilityStep", Plain<ProbabilityStep>()},
      {"Features.CompositeStepAnd", Plain<CompositeStepAnd>()},
      {"Features.CompositeStepOr", Plain<CompositeStepOr>()},
      {"Features.CommonRandomProbabilityStep", Plain<CommonRandomProbabilityStep>()},
      {"Features.ProbabilityStepWithConditions", Plain<ProbabilityStepWithConditions>()},
      {"Features.AndCondition", Plain<AndCondition>()},
      {"Features.OrCondition", Plain<OrCondition>()},
      {"Features.NotCondition", Plain<NotCondition>()},
      {"Features.IsTargetCondition", Plain<IsTargetCondition>()},
      {"Features.IsNotTargetCondition", Plain<IsNotTargetCondition>()},
      {"Features.CheckGameBoardAmount", Plain<CheckGameBoardAmount>()},
      {"Features.SingleProbability", Plain<SingleProbability>()},
      {"Features.HasPieceOfColor", OverColour<HasPieceOfColor>()},
      {"Features.DoesTargetOfTypeExistCondition",
       [](const WrittenName& type) -> Made {
         // An unknown goal class gives null here, so the condition fails as "there is no class"
         // while the document is read and not when the condition is first checked.
         const QuestTargetClass* wanted = QuestTargetClass::Find(Argument(type));
         return wanted ? std::make_shared<DoesTargetOfTypeExistCondition>(*wanted) : nullptr;
       }},
      {"Features.ProbabilityStepWithConditions+DropPieceFinderPredicate", Plain<DropPieceFinderPredicate>()},
      {"Features.ProbabilityStepWithConditions+ColorComponentFinderPredicate",
       OverColour<ColorComponentFinderPredicate>()},
      {"Features.ProbabilityStepWithConditions+ChipComponentFinderPredicate", OverComponent(false)},
      {"Features.ProbabilityStepWithConditions+SlotComponentFinderPredicate", OverComponent(true)},
  };
  return makers;
}

// Older documents use these.
const std::map<std::string, std::string, std::less<>>& ShortNames() {
  // The values are parsed like any written name, which is why one of them can carry a type
  // argument. Some have no maker, such as M3C.ScoreSettings; they matter to CheckType, which
  // compares full names after this translation.
  static const std::map<std::string, std::string, std::less<>> names = {
      {"SimpleStep", "Features.SimpleStep"},
      {"ProbStp", "Features.ProbabilityStep"},
      {"IsTargetCond", "Features.IsTargetCondition"},
      {"CompStpOr", "Features.CompositeStepOr"},
      {"CompStpAnd", "Features.CompositeStepAnd"},
      {"V2I", "M3C.Vec2Int"},
      {"ProbStpWithWeight", "Features.ProbabilityStep+StepWithWeight"},
      {"LimitationSettings", "M3C.LimitationSettings"},
      {"ColorPieceTarget", "M3C.Managers.Quests.Targets.ColorPieceCollectedTarget"},
      {"ScoreSettings", "M3C.ScoreSettings"},
      {"SproutTarget", "M3C.Managers.Quests.Targets.SproutCollectedTarget"},
      {"DoesTarExist.SprColTar",
       "Features.DoesTargetOfTypeExistCondition`1[[M3C.Managers.Quests.Targets.SproutCollectedTarget]]"},
      {"ComRandProbStp", "Features.CommonRandomProbabilityStep"},
  };
  return names;
}

// Short names are tried first and skip the module check. Of the others, a name without a module is
// accepted, while one that names a module other than PuzzleModule fails at "$type".
WrittenName TypeOf(const Json& json) {
  const Json& name = json.At("$type");
  WrittenName type = ParseTypeName(name.Text());
  const auto known = ShortNames().find(type.fullName);
  if (known != ShortNames().end()) return ParseTypeName(known->second);
  if (!type.module.empty() && type.module != PuzzleModule)
    name.Fail(fmt::format("there is no class \"{}\" in {}", type.fullName, type.module));
  return type;
}

[[noreturn]] void FailToFind(const Json& feature) {
  feature.Fail("Could not find feature with name: " + feature.Text());
}

}  // namespace

// Takes both forms of a list: the items of a plain one, or those under "$values" of a typed one.
// The result refers into the document, which has to outlive its use.
const std::vector<Json>& ItemsOf(const Json& list) { return (list.IsObject() ? list.At("$values") : list).Items(); }

Json Collection(std::string typedName, Json items) {
  return Json::Object({{"$type", Json(std::move(typedName))}, {"$values", std::move(items)}});
}

// Both arguments are kept by reference and have to outlive this object. The static below runs the
// two registrations once per process, whichever instance comes first.
LevelFields::LevelFields(const FeaturesManager& catalogue, const std::vector<Feature>& additional)
    : catalogue(catalogue), additional(additional) {
  // Documents find classes by name, so all have to be known before the first is read.
  [[maybe_unused]] static const bool once = (RegisterCoreComponents(), RegisterFeatureComponents(), true);
}

LevelFields LevelFields::OfResource() {
  // Static, because the returned object goes on referring to this empty list after the call has
  // ended.
  static const std::vector<Feature> none;
  LevelFields fields(FeaturesManager::Default(), none);
  fields.isResource = true;
  return fields;
}

// The slower scan runs only when no key matches exactly. If several keys differ from the wanted
// one in case alone, the first in the document wins.
const Json* LevelFields::Find(std::string_view key) const {
  if (const Json* exact = in->Find(key)) return exact;
  for (const Json::Member& member : in->Members())
    if (EqualsIgnoreCase(member.key, key)) return &member.value;
  return nullptr;
}

template <class Visit>
void LevelFields::Reading(const Json& json, Visit visit) {
  json.Members();  // it has to be an object
  // The outer object is remembered here and restored after the visit, so that a parent can go on
  // with its next key once a nested object has been read.
  const Json* const outer = std::exchange(in, &json);
  visit();
  in = outer;
}

template <class Visit>
Json LevelFields::Writing(std::string_view type, Visit visit) {
  // "$type" is put in before the visit, so it comes ahead of the fields.
  Json json = Json::Object({{"$type", Json(TypedName(type))}});
  // `in` has to be null during the visit, or operator() would read instead of write. `out` points
  // at the local object, so it is valid for this visit alone.
  const Json* const outerIn = std::exchange(in, nullptr);
  Json* const outer = std::exchange(out, &json);
  visit();
  out = outer;
  in = outerIn;
  return json;
}

// ---- objects ----

template <class T>
std::shared_ptr<T> LevelFields::ReadObject(const Json& json) {
  // The entry is created empty the first time a name is seen and filled below, so later objects of
  // the same name skip parsing and searching. The keys are views of the document's own text, which
  // therefore has to live as long as this object is used for reading.
  auto& make = makers[json.At("$type").Text()];
  if (!make) {
    WrittenName type = TypeOf(json);
    const auto maker = Makers().find(type.fullName);
    // Binds the parsed name to a reference to the maker, so neither is copied or looked up again.
    // An unknown class leaves the entry empty.
    if (maker != Makers().end()) make = std::bind_front(std::cref(maker->second), std::move(type));
  }
  // Null has two causes, no maker for the class or a maker that refused the type argument, and
  // both get the same message.
  const Made made = make ? make() : nullptr;
  if (!made) json.At("$type").Fail("there is no class \"" + json.At("$type").Text() + '"');
  // The class exists but may be of the wrong kind, such as a condition in a list of steps. This is
  // settled before Describe, so nothing is read into an object that will be refused.
  auto fitting = std::dynamic_pointer_cast<T>(made);
  if (!fitting) FailToFit(json);
  Reading(json, [&] { made->Describe(*this); });
  return fitting;
}
// Goals are not in the table of makers, so they need their own version. The goal is made with 0
// and then takes whatever keys the document has.
template <>
std::shared_ptr<QuestTargetBase> LevelFields::ReadObject(const Json& json) {
  const WrittenName type = TypeOf(json);
  std::shared_ptr<QuestTargetBase> goal = MakeQuestTarget(type.fullName, 0);
  if (!goal) json.At("$type").Fail(fmt::format("there is no goal \"{}\"", type.fullName));
  Reading(json, [&] { goal->Describe(*this); });
  return goal;
}
// The template's body is in this file alone, so every type that the header reads through a shared
// pointer has to be instantiated here, or linking fails.
template std::shared_ptr<ChipGenerationStep> LevelFields::ReadObject(const Json&);
template std::shared_ptr<AppearanceCondition> LevelFields::ReadObject(const Json&);
template std::shared_ptr<ComponentFinderPredicate> LevelFields::ReadObject(const Json&);

Json LevelFields::WriteObject(DocumentObject& object) {
  return Writing(object.FullName(), [&] { object.Describe(*this); });
}

// Progress is added after the goal's own fields and straight into `out`. A goal that passes both
// casts gets both keys, with the same amount.
Json LevelFields::WriteGoal(QuestTargetBase& goal) {
  return Writing(goal.FullName(), [&] {
    goal.Describe(*this);
    if (const auto* counting = dynamic_cast<const GameBoardCollectableTarget*>(&goal))
      (*out)["CurrentAmount"] = Json(counting->CurrentAmount());
    if (const auto* ofColour = dynamic_cast<const ColorPieceCollectedTarget*>(&goal))
      (*out)["CurrentScore"] = Json(ofColour->CurrentAmount());
    (*out)["IsComplete"] = Json(goal.IsComplete());
  });
}

void LevelFields::FailToFit(const Json& json) {
  const Json& name = json.At("$type");
  name.Fail('"' + name.Text() + "\" does not fit here");
}

// An object without "$type" passes. The comparison goes through TypeOf, so a short name counts as
// the full name it stands for.
void LevelFields::CheckType(const Json& json, std::string_view fullName) {
  if (json.Find("$type") && TypeOf(json).fullName != fullName) FailToFit(json);
}

std::unique_ptr<Component> LevelFields::ReadAnyComponent(const Json& json) {
  const Json& name = json.At("$type");
  // Cuts the module off at the last comma, as in "M3C.GameplayFeatures.Crate.CrateComponent,
  // Zembla-Modules-PuzzleCore". Without a comma rfind gives npos and the whole text is kept. Short
  // names are not tried for components.
  const std::string full = name.Text().substr(0, name.Text().rfind(','));
  const ComponentClass* type = ComponentClass::Find(Trim(full));
  if (!type || !type->make) name.Fail("there is no component \"" + full + '"');
  std::unique_ptr<Component> component = type->make();
  Reading(json, [&] {
    // Keys are exchanged in the order of the class's list, not in that of the document. The
    // resource keys follow, and within a level they are passed over.
    for (const ComponentClass::DocumentKey& key : type->keys)
      if (key.isRead) key.exchange(*component, key.name, *this);
    if (!isResource) return;
    for (const ComponentClass::DocumentKey& key : type->resourceKeys) key.exchange(*component, key.name, *this);
  });
  return component;
}

// Mirrors ReadAnyComponent, but goes by isWritten, so a key may be read without being written or
// the other way round.
Json LevelFields::WriteComponent(Component& component) {
  return Writing(component.Class().fullName, [&] {
    for (const ComponentClass::DocumentKey& key : component.Class().keys)
      if (key.isWritten) key.exchange(component, key.name, *this);
    if (!isResource) return;
    for (const ComponentClass::DocumentKey& key : component.Class().resourceKeys)
      key.exchange(component, key.name, *this);
  });
}

Feature LevelFields::ReadFeature(const Json& json) {
  CheckType(json, FeatureName);
  return std::make_shared<M3CFeature>(json.At("Name").Text(),
                                      ReadComponents<GameBoardComponent>(json.At("Components")));
}

Json LevelFields::WriteFeature(const M3CFeature& feature) {
  Json components = Json::List();
  // Each component is finished before the feature's own object is begun; the list is then moved
  // into it, which is fine because Writing runs its visit once.
  for (const auto& component : feature.Components) components.Add(WriteComponent(*component));
  return Writing(FeatureName, [&] {
    (*out)["Name"] = Json(feature.Name);
    (*out)["Components"] = Collection(ListName(TypedName("M3C.Components.GameBoardComponent")), std::move(components));
  });
}

// ---- values and records ----

void LevelFields::Read(const Json& json, ChipMatching& field) {
  // Null means no colour, and None is written as null in turn. A colour that is named but unknown
  // also comes out as None, so it has to fail separately below.
  if (json.IsNull()) {
    field = ChipMatching::None;
    return;
  }
  field = ColourOfName(TypeOf(json).fullName);
  if (field == ChipMatching::None) json.At("$type").Fail("there is no colour \"" + json.At("$type").Text() + '"');
}
Json LevelFields::Write(ChipMatching field) {
  if (field == ChipMatching::None) return {};
  return Json::Object({{"$type", Json(TypedName(ColourName(field)))}});
}

void LevelFields::Read(const Json& json, Feature& field) {
  if (json.IsNull() || isResource) {
    field = json.IsNull() ? nullptr : ReadFeature(json);
    return;
  }
  // The catalogue goes first, then the level's own features in their order; the test for an empty
  // field keeps the first match.
  field = catalogue.Find(json.Text());
  for (const Feature& own : additional)
    if (!field && own->Name == json.Text()) field = own;
  if (!field) FailToFind(json);
}

void LevelFields::FeatureNames(std::string_view key, std::vector<std::string>& names) {
  (*this)(key, names);
  // By now the names have been read as plain texts. While reading, each is also looked up in the
  // catalogue, so a wrong one fails at its place in the document; while writing, `in` is null and
  // this ends here.
  const Json* list = in ? Find(key) : nullptr;
  if (!list) return;
  for (const Json& name : ItemsOf(*list))
    if (!catalogue.Find(name.Text())) FailToFind(name);
}

void LevelFields::Object(std::string_view key, std::string_view className, const std::function<void()>& describe) {
  if (!in) {
    // The nested object is completed first, because Writing redirects `out` while it runs; only
    // afterwards does `out` mean the parent again.
    Json object = Writing(className, describe);
    (*out)[key] = std::move(object);
  } else if (const Json* json = Find(key); json && !json->IsNull()) {
    Reading(*json, describe);
  }
}

// Writes `count` equal objects that hold nothing but their class, and reads nothing back: a count
// of 2 gives two identical entries, and 0 still gives an empty list.
void LevelFields::References(std::string_view key, const ComponentClass& type, size_t count) {
  if (in) return;
  const Json item = Writing(type.fullName, [] {});
  (*out)[key] = Collection(ListName(TypedName(type.fullName)), Json::List(std::vector(count, item)));
}

// The shortest text that reads back as the same single-precision number.
Json LevelFields::Write(float field) { return Json(std::stod(fmt::format("{}", field))); }

// The document replaces the old entries and does not add to them. "$type" names the class of the
// map and must not become an entry.
void LevelFields::Read(const Json& json, OrderedMap<std::string, int32_t>& field) {
  field.Clear();
  for (const Json::Member& member : json.Members())
    if (member.key != "$type") field[member.key] = member.value.Int();
}
Json LevelFields::Write(OrderedMap<std::string, int32_t>& field) {
  Json json = Json::Object(
      {{"$type", Json(TypedName("System.Collections.Generic.Dictionary`2[[System.String, mscorlib],[System.Int32, "
                                "mscorlib]]",
                                "mscorlib"))}});
  for (const auto& [name, amount] : field) json[name] = Json(amount);
  return json;
}

namespace {
// The first and the last of these names also stand in CollectionName in the header, so they have
// to be changed together.
constexpr std::string_view StepWithWeightName = "Features.ProbabilityStep+StepWithWeight";
constexpr std::string_view StepWithConditionsName = "Features.ProbabilityStepWithConditions+StepWithConditions";
constexpr std::string_view StepInfoName = "Features.ProbabilityStepWithConditions+StepInfo";

void Describe(LevelFields& fields, ProbabilityStep::StepWithWeight& record) {
  fields.Required(fields.Key("Step", "Stp"), record.Step);
  fields("Weight", record.Weight);
}
// The order of these lines is the order of the keys in written documents. An entry without a step
// cannot be read, while the other keys may be missing and then keep their defaults.
void Describe(LevelFields& fields, ProbabilityStepWithConditions::StepWithConditions& record) {
  fields.Required("Step", record.Step);
  fields("FinderPredicate", record.FinderPredicate);
  fields("MaxPerMove", record.MaxPerMove);
  fields("SpawnInterval", record.SpawnInterval);
  fields("MaximumOnBoard", record.MaximumOnBoard);
  fields("MinimumOnBoard", record.MinimumOnBoard);
  fields("TotalSpawned", record.TotalSpawned);
  fields("Weight", record.Weight);
}
}  // namespace

void LevelFields::Read(const Json& json, ProbabilityStep::StepWithWeight& field) {
  CheckType(json, StepWithWeightName);
  Reading(json, [&] { Describe(*this, field); });
}
void LevelFields::Read(const Json& json, ProbabilityStepWithConditions::StepWithConditions& field) {
  CheckType(json, StepWithConditionsName);
  Reading(json, [&] { Describe(*this, field); });
}
void LevelFields::Read(const Json& json, ProbabilityStepWithConditions::StepInfo& field) {
  CheckType(json, StepInfoName);
  // There is a single key, and the inner Read moves `in` by itself, so this needs no Reading of
  // its own.
  Read(json.At("StepWithConditions"), field.StepWithConditions);
}
Json LevelFields::Write(ProbabilityStep::StepWithWeight& field) {
  return Writing(StepWithWeightName, [&] { Describe(*this, field); });
}
Json LevelFields::Write(ProbabilityStepWithConditions::StepWithConditions& field) {
  return Writing(StepWithConditionsName, [&] { Describe(*this, field); });
}
Json LevelFields::Write(ProbabilityStepWithConditions::StepInfo& field) {
  // The right side of an assignment is evaluated first, so the inner Write has put `out` back
  // before the key is added to it.
  return Writing(StepInfoName, [&] { (*out)["StepWithConditions"] = Write(field.StepWithConditions); });
}

// ---- what each class holds ----

void AndCondition::Describe(LevelFields& fields) { fields("List", List); }
void OrCondition::Describe(LevelFields& fields) { fields("List", List); }
// Required, unlike the lists of the two conditions above, which may be missing or empty.
void NotCondition::Describe(LevelFields& fields) { fields.Required("inner", inner); }
void IsTargetCondition::Describe(LevelFields& fields) { fields.Required("featureToCheck", featureToCheck); }
void CheckGameBoardAmount::Describe(LevelFields& fields) {
  fields("condition", condition);
  fields.Required("feature", feature);
  fields("value", value);
}
void HasPieceOfColor::Describe(LevelFields& fields) {
  fields.Required(fields.Key("featureToCheck", "FeatToChck"), featureToCheck);
}
void DropPieceFinderPredicate::Describe(LevelFields& fields) { fields("targetType", targetType); }

// The one key that the steps share. The derived steps call this last, so the condition follows
// their own keys.
void ChipGenerationStep::Describe(LevelFields& fields) { fields(fields.Key("Condition", "Cond"), Condition); }
void SimpleStep::Describe(LevelFields& fields) {
  fields(fields.Key("Features", "Feats"), Features);
  ChipGenerationStep::Describe(fields);
}
void ProbabilityStep::Describe(LevelFields& fields) {
  fields(fields.Key("StepsWithProbability", "SWP"), StepsWithProbability);
  ChipGenerationStep::Describe(fields);
}
void CompositeStep::Describe(LevelFields& fields) {
  fields(fields.Key("InnerSteps", "InStps"), InnerSteps);
  ChipGenerationStep::Describe(fields);
}
void CommonRandomProbabilityStep::Describe(LevelFields& fields) {
  // Unlike SimpleStep's features, these stay texts, so they go through FeatureNames to be checked
  // while reading.
  fields.FeatureNames(fields.Key("allChipFeatures", "AllFeats"), allChipFeatures);
  fields(fields.Key("Bubble", "Bbl"), Bubble);
  fields(fields.Key("SpawnGroupIndex", "SpG"), SpawnGroupIndex);
  ChipGenerationStep::Describe(fields);
}
// Apart from the shared condition, these keys have no shorter form and are the same in levels and
// resources.
void ProbabilityStepWithConditions::Describe(LevelFields& fields) {
  fields("StepInfos", StepInfos);
  fields("SpawnGroupIndex", SpawnGroupIndex);
  fields("TotalChipsAmount", TotalChipsAmount);
  fields("StartGame", StartGame);
  ChipGenerationStep::Describe(fields);
}

}  // namespace lumora::puzzle
