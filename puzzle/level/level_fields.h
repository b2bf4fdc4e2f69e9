#pragma once

#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "base/json.h"
#include "base/ordered_map.h"
#include "puzzle/level/generation.h"
#include "puzzle/level/type_names.h"

namespace lumora::puzzle {

// A list within a typed object names its own class, too; a plain one is read as well.
Json Collection(std::string typedName, Json items);
const std::vector<Json>& ItemsOf(const Json& list);

// Reads the keys of a typed object into its fields, or writes them: objects describe themselves once for both. A key
// that is missing leaves its field as it is, and nothing is written for empty references.
class LevelFields final : public DocumentFields {
 public:
  // Within a level: features are names, of the catalogue or of the level's own.
  LevelFields(const FeaturesManager& catalogue, const std::vector<Feature>& additional);
  // Within a resource: features are written out, and some keys are shorter.
  static LevelFields OfResource();
  std::string_view Key(std::string_view inLevels, std::string_view inResources) const {
    return isResource ? inResources : inLevels;
  }

  template <class T>
  void operator()(std::string_view key, T& field) {
    if (in) {
      if (const Json* json = Find(key)) Read(*json, field);
    } else if (Json json = Write(field); !json.IsNull()) {
      (*out)[key] = std::move(json);
    }
  }

  // The same for what an object cannot do without.
  template <class T>
  void Required(std::string_view key, T& field) {
    if (in) {
      const Json* json = Find(key);
      if (!json || json->IsNull()) in->Fail('"' + std::string(key) + "\" is missing");
    }
    (*this)(key, field);
  }

  // Names that are looked up only when the level is played, in the catalogue alone.
  void FeatureNames(std::string_view key, std::vector<std::string>& names);

  // ---- whole objects ----
  template <class T>
  std::shared_ptr<T> ReadObject(const Json& json);  // a step, condition, predicate or goal
  template <std::derived_from<Component> Kind>      // of a piece, of a cell, or of either
  std::unique_ptr<Component> ReadComponent(const Json& json) {
    std::unique_ptr<Component> component = ReadAnyComponent(json);
    if (!dynamic_cast<const Kind*>(component.get())) FailToFit(json);
    return component;
  }
  template <std::derived_from<Component> Kind>
  std::vector<std::unique_ptr<Component>> ReadComponents(const Json& list) {
    std::vector<std::unique_ptr<Component>> components;
    for (const Json& item : ItemsOf(list)) components.push_back(ReadComponent<Kind>(item));
    return components;
  }
  Feature ReadFeature(const Json& json);
  // Of an object that need not name its class: when it does, it has to be this one.
  static void CheckType(const Json& json, std::string_view fullName);
  Json WriteObject(DocumentObject& object);
  Json WriteComponent(Component& component);
  Json WriteFeature(const M3CFeature& feature);
  Json WriteGoal(QuestTargetBase& goal);

  // ---- fields of components and goals ----
  void Field(std::string_view key, bool& value) override { (*this)(key, value); }
  void Field(std::string_view key, int32_t& value) override { (*this)(key, value); }
  void Field(std::string_view key, float& value) override { (*this)(key, value); }
  void Field(std::string_view key, std::string& value) override { (*this)(key, value); }
  void Field(std::string_view key, ChipMatching& value) override { (*this)(key, value); }
  void Field(std::string_view key, std::vector<ChipMatching>& value) override { (*this)(key, value); }
  void Field(std::string_view key, std::unique_ptr<Component>& value) override { (*this)(key, value); }
  void Field(std::string_view key, std::shared_ptr<QuestTargetBase>& value) override { (*this)(key, value); }
  void Object(std::string_view key, std::string_view className, const std::function<void()>& describe) override;
  void References(std::string_view key, const ComponentClass& type, size_t count) override;

 private:
  const Json* Find(std::string_view key) const;  // by its exact name, else without regard to case
  template <class Visit>
  void Reading(const Json& json, Visit visit);
  template <class Visit>
  Json Writing(std::string_view type, Visit visit);
  std::unique_ptr<Component> ReadAnyComponent(const Json& json);
  [[noreturn]] static void FailToFit(const Json& json);

  void Read(const Json& json, bool& field) { field = json.Bool(); }
  void Read(const Json& json, int32_t& field) { field = json.Int(); }
  void Read(const Json& json, float& field) { field = json.Float(); }
  void Read(const Json& json, std::string& field) { field = json.IsNull() ? "" : json.Text(); }
  void Read(const Json& json, ChipMatching& field);
  void Read(const Json& json, Feature& field);
  void Read(const Json& json, std::unique_ptr<Component>& field) {
    field = json.IsNull() ? nullptr : ReadComponent<ChipComponent>(json);
  }
  void Read(const Json& json, OrderedMap<std::string, int32_t>& field);
  void Read(const Json& json, ProbabilityStep::StepWithWeight& field);
  void Read(const Json& json, ProbabilityStepWithConditions::StepWithConditions& field);
  void Read(const Json& json, ProbabilityStepWithConditions::StepInfo& field);
  template <class T>
  requires std::is_enum_v<T>
  void Read(const Json& json, T& field) { field = T(json.Int()); }
  template <class T>
  void Read(const Json& json, std::shared_ptr<T>& field) {
    field = json.IsNull() ? nullptr : ReadObject<T>(json);
  }
  template <class T>
  void Read(const Json& json, std::vector<T>& field) {
    field.clear();
    field.reserve(ItemsOf(json).size());
    for (const Json& item : ItemsOf(json)) {
      if (item.IsNull()) item.Fail("expected an entry, found null");
      Read(item, field.emplace_back());
    }
  }

  Json Write(bool field) { return Json(field); }
  Json Write(int32_t field) { return Json(field); }
  Json Write(float field);
  Json Write(const std::string& field) { return Json(field); }
  Json Write(ChipMatching field);
  Json Write(const Feature& field) { return !field ? Json() : isResource ? WriteFeature(*field) : Json(field->Name); }
  Json Write(const std::unique_ptr<Component>& field) { return field ? WriteComponent(*field) : Json(); }
  Json Write(const std::shared_ptr<QuestTargetBase>& field) { return field ? WriteGoal(*field) : Json(); }
  Json Write(OrderedMap<std::string, int32_t>& field);
  Json Write(ProbabilityStep::StepWithWeight& field);
  Json Write(ProbabilityStepWithConditions::StepWithConditions& field);
  Json Write(ProbabilityStepWithConditions::StepInfo& field);
  template <class T>
  requires std::is_enum_v<T> Json Write(T field) { return Json(int32_t(field)); }
  template <std::derived_from<DocumentObject> T>
  Json Write(const std::shared_ptr<T>& field) {
    return field ? WriteObject(*field) : Json();
  }
  template <class T>
  Json Write(std::vector<T>& field) {
    Json items = Json::List();
    for (T& item : field) items.Add(Write(item));
    return Collection(CollectionName(static_cast<T*>(nullptr)), std::move(items));
  }

  // How documents name a list of these.
  static std::string CollectionName(const Feature*) { return ListName(TypedName("Features.M3CFeature")); }
  static std::string CollectionName(const Step*) { return ListName(TypedName("Features.ChipGenerationStep")); }
  static std::string CollectionName(const Condition*) { return ListName(TypedName("Features.AppearanceCondition")); }
  static std::string CollectionName(const ProbabilityStep::StepWithWeight*) {
    return ListName(TypedName("Features.ProbabilityStep+StepWithWeight"));
  }
  static std::string CollectionName(const ProbabilityStepWithConditions::StepInfo*) {
    return ListName(TypedName("Features.ProbabilityStepWithConditions+StepInfo"));
  }
  static std::string CollectionName(const std::string*) { return ListName("System.String, mscorlib"); }
  static std::string CollectionName(const ChipMatching*) {
    return TypedName(GenericName("System.Collections.Generic.HashSet",
                                 {TypedName("M3C.GameplayFeatures.ChipMatching.ExtendableEnum")}),
                     "System.Core");
  }

  const FeaturesManager& catalogue;
  const std::vector<Feature>& additional;  // of the level, which may name them as well
  // By the name as the document writes it: every cell repeats the same few.
  OrderedMap<std::string_view, std::function<std::shared_ptr<DocumentObject>()>> makers;
  bool isResource = false;
  const Json* in = nullptr;
  Json* out = nullptr;
};

template <>
std::shared_ptr<QuestTargetBase> LevelFields::ReadObject(const Json& json);

}  // namespace lumora::puzzle
