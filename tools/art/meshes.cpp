/*
 * Writes solids as the JSON of engine meshes, each part with its color, points and triangles, and
 * with either normals or uvs.
 */
#include "tools/art/meshes.h"

#include "tools/art/painting/tones.h"
#include "tools/art/people/skeleton.h"
#include "tools/art/source.h"

namespace lumora::art {

void AddNumbers(Json& list, std::initializer_list<float> numbers) {
  for (Json written = WriteNumbers(numbers); Json & number : written.Items()) list.Add(std::move(number));
}

Json MeshPart(Solid solid, const Json& uvs) {
  const bool isLit = uvs.IsNull();
  Json part = Json::Object({{"color", solid.color.Text()}});
  if (solid.hasLine && isLit) part["outline"] = LineOf(solid.color).Text();
  // Welding renumbers the corners and drops some. The uvs are matched to corners by their order,
  // so a part that has them must keep its corners as they are.
  if (isLit)
    solid.form.Weld();
  else
    part["uvs"] = uvs;
  solid.form.Move(ToEngine);
  for (const auto& [point, normal] : solid.form.corners) {
    AddNumbers(part["points"], {point.x, point.y, point.z});
    if (isLit) AddNumbers(part["normals"], {normal.x, normal.y, normal.z});
  }
  for (const uint32_t corner : solid.form.triangles) part["triangles"].Add(corner);
  return part;
}

Json MeshDocument(Json parts) { return Json::Object({{"class", "Mesh"}, {"parts", std::move(parts)}}); }

}  // namespace lumora::art
