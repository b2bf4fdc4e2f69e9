#pragma once

#include "puzzle/core/events/component.h"

namespace lumora::puzzle {

// Makes the components of all special pieces known to level documents, as RegisterCoreComponents does for the core's.
// A new piece adds its classes to the list of its family, in that family's folder.
void RegisterFeatureComponents();

void RegisterBonusComponents();
void RegisterBoosterComponents();
void RegisterObstacleComponents();

template <class... T>
void RegisterComponents() {
  (ClassOf<T>(), ...);
}

}  // namespace lumora::puzzle
