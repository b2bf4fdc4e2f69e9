#include "story/map/objects/placement_rules.h"

#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "engine/rigs/rig.h"
#include "story/map/objects/upgradable_map_object.h"

namespace lumora {
namespace {
std::shared_ptr<Texture> TextureOfSprite(const std::shared_ptr<Sprite>& sprite) {
  return sprite ? sprite->texture : nullptr;
}
}  // namespace

bool RulePattern::Matches(const NeighboursStatus& flags) const {
  for (size_t i = 0; i < std::min(flags.size(), neighbors.size()); ++i)
    if (neighbors[i] == (flags[i] ? RuleNeighbor::NotThis : RuleNeighbor::This)) return false;
  return true;
}

const UpgradableMapObject* MapObjectRules::ObjectOf(const std::shared_ptr<Template>& variant) {
  return variant ? variant->Top().Get<UpgradableMapObject>() : nullptr;
}

bool MapObjectRules::ContainTarget(const UpgradableMapObject& object) const {
  return std::ranges::any_of(rules, [&](const auto& rule) {
    const auto* sample = ObjectOf(rule.variant);
    return sample && sample->GetStatePreview(0) == object.GetStatePreview(0);
  });
}

std::type_index MapObjectRules::GetRulesType() const {
  const auto* sample = ObjectOf(fallback);
  return sample ? typeid(*sample) : typeid(Object);
}

std::shared_ptr<Texture> MapObjectRules::GetPreviewTexture() const {
  const auto* sample = rules.empty() ? nullptr : ObjectOf(rules.front().variant);
  return sample ? TextureOfSprite(sample->GetStatePreview(0)) : nullptr;
}

void MapObjectRules::Describe(Fields& fields) {
  RulesOf::Describe(fields);
  fields("defaultMapObject", fallback);
  fields("mapObjectRules", rules);
}

bool MapSpriteRules::ContainTarget(const std::shared_ptr<Sprite>& sprite) const {
  return std::ranges::count(rules, sprite, &ConcreteMapSpriteRule::variant);
}

bool MapSpriteRules::IsSuitableForTemplate(const std::shared_ptr<Sprite>& sprite) const {
  return sprite && std::ranges::count(GetAllVariants(), sprite->texture, TextureOfSprite);
}

std::type_index MapSpriteRules::GetRulesType() const { return fallback ? typeid(Sprite) : typeid(Object); }

std::shared_ptr<Texture> MapSpriteRules::GetPreviewTexture() const {
  return TextureOfSprite(fallback || rules.empty() ? fallback : rules.front().variant);
}

void MapSpriteRules::Describe(Fields& fields) {
  RulesOf::Describe(fields);
  fields("defaultMapSprite", fallback);
  fields("mapSpriteRules", rules);
}

std::type_index RigAnimationRules::GetRulesType() const { return typeid(Rig); }

void RigAnimationRules::Describe(Fields& fields) {
  RulesOf::Describe(fields);
  fields("animation", animation);
  fields("animationRules", rules);
}

}  // namespace lumora
