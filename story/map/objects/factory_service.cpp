#include "story/map/objects/factory_service.h"

#include <stdexcept>

#include "engine/objects/world.h"
#include "story/map/objects/placement_rules.h"

namespace lumora {

Component* IFactoryCreator::Create(IServices&, MapObjectRules&, Vec3Int, FloorLevel) {
  throw std::logic_error(TypeName(typeid(*this)) + " does not create by rules");
}

void IFactoryCreator::SubstituteTemplateSamplesByRules(IServices&, MapObjectRules&, const std::vector<Component*>&,
                                                       FloorLevel) {
  throw std::logic_error(TypeName(typeid(*this)) + " does not substitute by rules");
}

IFactoryCreator* FactoryService::GetCreator(std::type_index type) const {
  const auto found = creators.find(type);
  return found == creators.end() ? nullptr : found->second.get();
}

IFactoryCreator& FactoryService::CreatorOf(std::type_index type) const {
  if (IFactoryCreator* creator = GetCreator(type)) return *creator;
  throw std::invalid_argument(std::string("The factory has no creator for ") + type.name());
}

Component* FactoryService::Create(IServices& services, const Component& sample, MapObjectRules* rules, Vec3Int cell,
                                  FloorLevel floor) const {
  IFactoryCreator& creator = CreatorOf(typeid(sample));
  return rules ? creator.Create(services, *rules, cell, floor) : creator.Create(services, sample, cell.ToVec3(), floor);
}

void FactoryService::SubstituteTemplateSamplesByRules(IServices& services, MapObjectRules& rules,
                                                      const std::vector<Component*>& entities, FloorLevel floor) const {
  CreatorOf(rules.GetRulesType()).SubstituteTemplateSamplesByRules(services, rules, entities, floor);
}

void FactoryService::Destroy(Object* object) {
  if (object && object->IsAlive()) object->GetWorld().Destroy(*object);
}

}  // namespace lumora
