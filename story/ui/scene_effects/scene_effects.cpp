/*
 * Registers the components of this folder with a module library, so that scene documents can name
 * them as the class of a component.
 */
#include "story/ui/scene_effects/scene_effects.h"

#include "framework/module_frame/module.h"
#include "story/ui/scene_effects/material_scripts.h"
#include "story/ui/scene_effects/shadows.h"

namespace lumora {

void AddSceneEffectClasses(ModuleLibrary& library) {
  library.Add<FlowMapControlScript>();
  library.Add<SetShaderProperty>();
  library.Add<ShaderSwapper>();
  library.Add<GrabPassHelper>();
  library.Add<ShadowManager>();
  library.Add<ShadowObject>();
}

}  // namespace lumora
