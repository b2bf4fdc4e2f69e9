#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/renderers.h"

namespace lumora {

// A body of rigid parts, each of which may hang on a bone. Its document is most often made by a tool:
//
//   {"class": "Mesh", "parts": [
//     {"bone": "Head", "color": "$honey", "outline": "$cocoa",
//      "points": [0, 0, 0,  1, 0, 0,  0, 1, 0], "normals": [0, 0, -1,  1, 0, 0,  0, 1, 0], "triangles": [0, 1, 2]}]}
//
// The renderer's sprite tints the colour. A part with "uvs" wears it like a drawn face. One with "normals" takes its
// light from it: the sprite is the picture of a white ball, and each point looks like the ball where that faces the
// same way.
//
// A file NAME.mesh holds the same, but no names of colours, and is read when somebody first looks at the parts: of all
// that can be worn, most is never seen.
class Mesh final : public Asset {
 public:
  struct Piece {
    std::string bone;  // the name of the object that carries it, in whose units it is; none: the renderer's own
    Color color;
    std::optional<Color> outline;  // needs normals
    std::vector<Vec3> points;
    std::vector<Vec3> normals;        // none, or one of length 1 for each point
    std::vector<Vec2> uvs;            // none, or one for each point: shares of the sprite from its lower left corner
    std::vector<uint32_t> triangles;  // three points each, in any order
  };
  Mesh() = default;
  explicit Mesh(std::vector<Piece> parts) : parts(std::move(parts)) {}
  // Where the document turns out to be broken, that is logged, and there are no parts.
  static std::shared_ptr<Mesh> ReadLater(std::function<std::string()> read);

  const std::vector<Piece>& Parts() const;  // in painting order, which matters only for what is not opaque
  void Complete() const override;
  void Describe(Fields& fields) override;

 private:
  mutable std::vector<Piece> parts;
  mutable std::function<std::string()> read;  // until that has succeeded
  mutable bool isBroken = false;
};
template <>
struct FieldTraits<Mesh::Piece> {
  static void Read(Mesh::Piece& field, const Json& json, FieldReader& reader);
  static void Write(const Mesh::Piece& field, JsonWriter& out);
};

// Shows a mesh, with smooth edges. The renderers below one SortingGroup are one body: they hide each other by their
// depth (a smaller z is nearer), and their bones are the objects of those names below the group's. To all else a body
// is as flat as a sprite. Without a group the renderer's own object takes its place.
class MeshRenderer final : public Renderer {
 public:
  std::shared_ptr<Mesh> mesh;      // may be exchanged, but does not change once it was shown
  std::shared_ptr<Sprite> sprite;  // none: plain colours
  Color color;
  float outlineWidth = 0.015f;  // in the mesh's units

  // Hangs the parts on these objects instead, in the order in which the mesh first names its bones, and on `root` what
  // names none. Where one is missing, the renderer's own object carries the part.
  void HangOn(Object* root, std::vector<Ref<Object>> bones);
  size_t BoneCount() const;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Draw(DrawList& list) override;
  Rect Bounds() const override;

 private:
  // What is known of each part of the mesh.
  struct Carried {
    Ref<Object> bone;  // when it is missing, the renderer's object carries the part
    Vec3 center;       // of a ball around it
    float radius = 0;
  };
  Object& Top() const;
  void Bind() const;
  const Matrix& PoseOf(size_t part) const;
  void AddSurface(DrawList& list, const Mesh::Piece& part, const Matrix& pose) const;
  void AddOutline(DrawList& list, const Mesh::Piece& part, const Matrix& pose) const;

  Ref<Object> rootBone;
  std::optional<std::vector<Ref<Object>>> bones;  // none: they are found by their names
  mutable std::vector<Carried> carried;
  mutable std::shared_ptr<const Mesh> boundMesh;
  mutable Ref<Object> boundTop;
};

}  // namespace lumora
