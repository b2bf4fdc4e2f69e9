#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/assets/asset.h"
#include "framework/utilities/lists.h"
#include "story/groundwork/map_kinds.h"

// For an editor: which variant of an object, picture or animation fits a cell's neighbours, as pieces of a wall do.
//
//   {"class": "MapObjectRules", "defaultMapObject": "wall", "mapObjectRules": [
//     {"variant": "corner", "neighbors": ["NotThis", "DontCare", "NotThis"]}]}
namespace lumora {

class Rig;
class Sprite;
class Template;
class Texture;
class UpgradableMapObject;

enum class RuleNeighbor { DontCare, This /*its flag is set*/, NotThis };
template <>
inline constexpr std::string_view EnumNames<RuleNeighbor>[] = {"DontCare", "This", "NotThis"};

struct RulePattern {
  std::vector<RuleNeighbor> neighbors{8, RuleNeighbor::DontCare};  // as NeighboursOf(); missing ones do not matter
  bool Matches(const NeighboursStatus& flags) const;
};

template <class Variant>
struct ConcreteRule : RulePattern {
  Variant variant;
  void Describe(Fields& fields) {
    fields("neighbors", neighbors);
    fields(std::is_same_v<Variant, std::string> ? "animationName" : "variant", variant);
  }
};
using ConcreteMapObjectRule = ConcreteRule<std::shared_ptr<Template>>;
using ConcreteMapSpriteRule = ConcreteRule<std::shared_ptr<Sprite>>;
using ConcreteAnimationRule = ConcreteRule<std::string>;

class IMapEntityRules : public Asset {
 public:
  bool randomize = true;  // among the rules that have the pattern of the first that matches
  SeededRandom random = ClockRandom();

  virtual bool IsValid() const = 0;
  virtual std::type_index GetRulesType() const = 0;  // of what it chooses
  virtual std::shared_ptr<Texture> GetPreviewTexture() const { return nullptr; }
  void Describe(Fields& fields) override { fields("randomize", randomize); }
};

template <class Variant>
class RulesOf : public IMapEntityRules {
 public:
  Variant fallback;  // when no rule matches
  std::vector<ConcreteRule<Variant>> rules;

  const Variant& GetVariant(const NeighboursStatus& flags) {
    std::vector<const ConcreteRule<Variant>*> alike;
    for (const auto& rule : rules)
      if (alike.empty() ? rule.Matches(flags) : rule.neighbors == alike.front()->neighbors) alike.push_back(&rule);
    return alike.empty() ? fallback : alike[randomize ? random.NextInt(static_cast<int>(alike.size())) : 0]->variant;
  }
  std::vector<Variant> GetAllVariants() const {  // each once, the fallback first
    std::vector<Variant> all{fallback};
    for (const auto& rule : rules)
      if (!std::ranges::count(all, rule.variant)) all.push_back(rule.variant);
    return all;
  }
  virtual bool IsSuitableForTemplate(const Variant& value) const { return std::ranges::count(GetAllVariants(), value); }
};

class MapObjectRules final : public RulesOf<std::shared_ptr<Template>> {
 public:
  static const UpgradableMapObject* ObjectOf(const std::shared_ptr<Template>& variant);  // may be null
  bool ContainTarget(const UpgradableMapObject& object) const;  // a rule's variant has its first picture

  bool IsValid() const override { return ObjectOf(fallback) && !rules.empty(); }
  std::type_index GetRulesType() const override;
  std::shared_ptr<Texture> GetPreviewTexture() const override;
  void Describe(Fields& fields) override;
};

// Unused in this game.
class MapSpriteRules final : public RulesOf<std::shared_ptr<Sprite>> {
 public:
  bool ContainTarget(const std::shared_ptr<Sprite>& sprite) const;
  bool IsSuitableForTemplate(const std::shared_ptr<Sprite>& sprite) const override;  // by its texture

  bool IsValid() const override { return fallback && !rules.empty(); }
  std::type_index GetRulesType() const override;
  std::shared_ptr<Texture> GetPreviewTexture() const override;
  void Describe(Fields& fields) override;
};

// Unused in this game.
class RigAnimationRules final : public RulesOf<std::string> {
 public:
  RigAnimationRules() { fallback = "None"; }
  std::shared_ptr<Rig> animation;

  bool IsValid() const override { return animation && !rules.empty(); }
  std::type_index GetRulesType() const override;
  void Describe(Fields& fields) override;
};

}  // namespace lumora
