#pragma once
#include "story/map/objects/factory_service.h"

namespace lumora {

// Makes people, who are named exactly like their templates.
struct NpcViewCreator final : IFactoryCreator {
  using IFactoryCreator::Create;
  Component* Create(const Component& sample) override;
  Component* Create(IServices& services, const Component& sample, Vec3 cell, FloorLevel floor) override;
};

}  // namespace lumora
