/*
 * Enters the drawing components, and the sprites, atlases, materials and meshes that they use,
 * into the caller's table, one call for each type.
 */
#include "engine/draw/draw.h"

namespace lumora {

void AddDrawClasses(ClassTable& classes) {
  classes.Add<Camera>();
  classes.Add<SortingGroup>();
  classes.Add<SpriteRenderer>();
  classes.Add<LineRenderer>();
  classes.Add<TrailRenderer>();
  classes.Add<ParticleSystem>();
  classes.Add<MeshRenderer>();
  classes.Add<SortingLayers>();
  classes.Add<Sprite>();
  classes.Add<SpriteAtlas>();
  classes.Add<Material>();
  classes.Add<Mesh>();
}

}  // namespace lumora
