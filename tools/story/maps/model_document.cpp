/*
 * Builds the solid view of one look of an object: a node with a body for the figure and, where
 * there is a leaf, a second one. The node stands in the middle of the footprint and the solids are
 * moved back by as much, so they keep their place but turn about that middle. Meshes go out
 * through `keep`, and the renderers hold the names it returns.
 */
#include "tools/art/meshes.h"
#include "tools/story/maps/object_documents.h"

namespace lumora::tale {
namespace {

constexpr float ModelDetail = 0.5f;

// An object that shows the figure's solids, with its origin at `around`.
Json Body(const char* name, const Figure& figure, const std::string& look, Vec2 around, const KeepResource& keep) {
  Json parts = Json::List();
  // Like falls back to the first look, so a leaf with fewer looks still has a body for each look
  // of the object.
  for (art::Solid& solid : figure.thing->SolidsOf(figure.Like(look), art::Thing::Facing::Front, ModelDetail)) {
    // A footprint of 2 by 1 has its middle at (1, 0.5), so its solids move by -1 and -0.5.
    solid.Move(art::Moved(-Vec3(around)));
    parts.Add(art::MeshPart(std::move(solid)));
  }
  Json renderer = Json::Parse(R"({"class": "MeshRenderer", "sprite": "Map/ModelLight", "outlineWidth": 0.0095})");
  renderer["mesh"] = keep(look + '_' + name, art::MeshDocument(std::move(parts)));
  return Json::Object({{"name", name}, {"components", Json::List({renderer})}});
}

}  // namespace

Json ModelDocument(const PlannedObject& object, const std::string& look, const KeepResource& keep) {
  const Vec2 middle = Vec2(object.area.width, object.area.depth) / 2;
  Json model = Json::Parse(R"({"name": "Model", "components": [
      {"class": "SortingGroup"}, {"class": "ViewRenderModel3D", "indoorRenders": ["Base"]}]})");
  model["position"] = PositionOf(middle);
  model["children"].Add(Body("Base", object.inside, look, middle, keep));
  if (object.leaf.thing) {
    model["children"].Add(Body("Leaf", object.leaf, look, middle, keep));
    Json& components = model["components"];
    // Index 1 is ViewRenderModel3D in the text above. The clip player is added behind it and does
    // not shift it.
    components.Items()[1]["indoorRenders"].Add("Leaf");
    // The leaf's look decides, not that of the base.
    if (!object.leaf.Like(look).worn)
      components.Add(Json::Parse(R"({"class": "ClipPlayer", "playsOnEnable": true, "clips": {"Wind": "Map/Wind"}})"));
  }
  return model;
}

}  // namespace lumora::tale
