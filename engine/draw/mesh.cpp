#include "engine/draw/mesh.h"

#include <algorithm>

#include "base/log.h"
#include "engine/assets/content_check.h"
#include "engine/objects/own_fields.h"

namespace lumora {

// --- documents

namespace {

// A part as it is written: vectors stand in one flat list, which is far quicker to read than a list of lists.
struct WrittenPiece {
  std::string bone;
  Color color;
  std::optional<Color> outline;
  std::vector<float> points, normals, uvs;
  std::vector<uint32_t> triangles;

  void Describe(Fields& fields) {
    fields("bone", bone);
    fields("color", color);
    fields("outline", outline);
    fields("points", points);
    fields("normals", normals);
    fields("uvs", uvs);
    fields("triangles", triangles);
  }
};

template <class Vector>
std::vector<Vector> Gathered(const std::vector<float>& numbers) {
  using Traits = FieldTraits<Vector>;
  std::vector<Vector> vectors(numbers.size() / Traits::Numbers);
  for (size_t i = 0; i < numbers.size(); ++i)
    Traits::Set(vectors[i / Traits::Numbers], static_cast<int>(i % Traits::Numbers), numbers[i]);
  return vectors;
}

template <class Vector>
std::vector<float> Flattened(const std::vector<Vector>& vectors) {
  std::vector<float> numbers;
  for (const Vector& vector : vectors)
    for (int i = 0; i < FieldTraits<Vector>::Numbers; ++i) numbers.push_back(FieldTraits<Vector>::Get(vector, i));
  return numbers;
}

}  // namespace

void FieldTraits<Mesh::Piece>::Read(Mesh::Piece& field, const Json& json, FieldReader& reader) {
  WrittenPiece read;
  LayoutOf<WrittenPiece>().Read(&read, json, reader);
  const size_t count = read.points.size() / 3;
  if (!count || read.points.size() % 3) json.At("points").Fail("points have three numbers each");
  if (!read.normals.empty() && read.normals.size() != count * 3) json.At("normals").Fail("each point has one normal");
  if (!read.uvs.empty() && read.uvs.size() != count * 2) json.At("uvs").Fail("each point has two of these numbers");
  if (read.outline && read.normals.empty()) json.At("outline").Fail("an outline needs normals");
  if (read.triangles.empty() || read.triangles.size() % 3)
    json.At("triangles").Fail("triangles have three points each");
  for (size_t i = 0; i < read.triangles.size(); ++i)
    if (read.triangles[i] >= count) json.At("triangles").Items()[i].Fail("there is no such point");
  field = {read.bone,
           read.color,
           read.outline,
           Gathered<Vec3>(read.points),
           Gathered<Vec3>(read.normals),
           Gathered<Vec2>(read.uvs),
           std::move(read.triangles)};
}

void FieldTraits<Mesh::Piece>::Write(const Mesh::Piece& field, JsonWriter& out) {
  const WrittenPiece written{
      field.bone,           field.color,    field.outline, Flattened(field.points), Flattened(field.normals),
      Flattened(field.uvs), field.triangles};
  LayoutOf<WrittenPiece>().Write(&written, out);
}

void Mesh::Describe(Fields& fields) { fields("parts", parts); }

std::shared_ptr<Mesh> Mesh::ReadLater(std::function<std::string()> read) {
  auto mesh = std::make_shared<Mesh>();
  mesh->read = std::move(read);
  return mesh;
}

void Mesh::Complete() const {
  if (!read) return;
  const Json document = Json::Parse(read());
  Mesh whole;
  FieldReader reader;
  ReadOwnFields(LayoutOf<Mesh>(), static_cast<Described*>(&whole), document, reader, {"class"});
  parts = std::move(whole.parts);
  read = nullptr;
}

const std::vector<Mesh::Piece>& Mesh::Parts() const {
  try {
    if (!isBroken) Complete();
  } catch (const std::exception& error) {
    isBroken = true;
    log::Error("Cannot load the mesh \"" + name + "\": " + error.what());
  }
  return parts;
}

// --- bones

static Object* FindBone(Object& below, const std::string& name) {
  if (below.name == name) return &below;
  for (size_t i = 0; i < below.ChildCount(); ++i)
    if (Object* found = FindBone(below.Child(i), name)) return found;
  return nullptr;
}

void MeshRenderer::Describe(Fields& fields) {
  Renderer::Describe(fields);
  fields("mesh", mesh);
  fields("sprite", sprite);
  fields("color", color);
  fields("outlineWidth", outlineWidth);
}

void MeshRenderer::CheckContent(ContentCheck& check) const {
  // A piece of clothing without a group or bones of its own finds them where it is put on.
  if (!mesh || (!Top().Get<SortingGroup>() && !Top().ChildCount())) return;
  for (const Mesh::Piece& part : mesh->Parts())
    if (!part.bone.empty() && !FindBone(Top(), part.bone))
      return check.Refuse(*this, "there is no object for the bone \"" + part.bone + "\" of " + mesh->name);
}

Object& MeshRenderer::Top() const {
  const SortingGroup* group = Owner().InParents<SortingGroup>(Include::Inactive);
  return group ? group->Owner() : Owner();
}

void MeshRenderer::HangOn(Object* root, std::vector<Ref<Object>> hangsOn) {
  rootBone = root;
  bones = std::move(hangsOn);
  boundMesh = nullptr;
}

// The names of a mesh's bones, each once.
static std::vector<std::string_view> BonesOf(const Mesh& mesh) {
  std::vector<std::string_view> names;
  for (const Mesh::Piece& part : mesh.Parts())
    if (!part.bone.empty() && !std::ranges::count(names, part.bone)) names.push_back(part.bone);
  return names;
}

size_t MeshRenderer::BoneCount() const { return bones ? bones->size() : mesh ? BonesOf(*mesh).size() : 0; }

void MeshRenderer::Bind() const {
  Object& top = Top();
  if (boundMesh == mesh && boundTop.Get() == &top) return;
  boundMesh = mesh;
  boundTop = &top;
  carried.assign(mesh->Parts().size(), {});
  const std::vector<std::string_view> names = BonesOf(*mesh);
  for (size_t i = 0; i < carried.size(); ++i) {
    const Mesh::Piece& part = mesh->Parts()[i];
    Carried& known = carried[i];
    if (part.bone.empty()) {
      known.bone = rootBone;
    } else if (!bones) {
      known.bone = FindBone(top, part.bone);
    } else if (const size_t place = std::ranges::find(names, part.bone) - names.begin(); place < bones->size()) {
      known.bone = (*bones)[place];
    }
    for (const Vec3& point : part.points) known.center += point / static_cast<float>(part.points.size());
    for (const Vec3& point : part.points) known.radius = std::max(known.radius, (point - known.center).Length());
  }
}

const Matrix& MeshRenderer::PoseOf(size_t part) const {
  const Object* bone = carried[part].bone.Get();
  return (bone ? *bone : Owner()).WorldMatrix();
}

// --- drawing

Rect MeshRenderer::Bounds() const {
  if (!mesh || mesh->Parts().empty()) return {Owner().Position().x, Owner().Position().y, 0, 0};
  Bind();
  Rect all;
  for (size_t i = 0; i < carried.size(); ++i) {
    const Matrix& pose = PoseOf(i);
    const Vec2 center = pose.Point(carried[i].center).XY();
    const Vec2 stretch{Vec3(pose.x.x, pose.y.x, pose.z.x).Length(), Vec3(pose.x.y, pose.y.y, pose.z.y).Length()};
    const Vec2 reach = stretch * (carried[i].radius + outlineWidth);
    const Rect own = Rect::Between(center - reach, center + reach);
    all = i ? all.With(own) : own;
  }
  return all;
}

void MeshRenderer::Draw(DrawList& list) {
  if (!mesh || !mesh->IsAlive() || (sprite && !sprite->IsDrawable())) return;
  list.SetBody(DrawList::Body{Top().Id(), Bounds()});
  Use(list, sprite ? sprite->texture.get() : nullptr);
  for (size_t i = 0; i < mesh->Parts().size(); ++i) AddSurface(list, mesh->Parts()[i], PoseOf(i));
  // Outlines come last, or they would shine through a body that fades.
  Use(list, nullptr);
  for (size_t i = 0; i < mesh->Parts().size(); ++i)
    if (mesh->Parts()[i].outline && outlineWidth > 0) AddOutline(list, mesh->Parts()[i], PoseOf(i));
  list.SetBody(std::nullopt);
}

void MeshRenderer::AddSurface(DrawList& list, const Mesh::Piece& part, const Matrix& pose) const {
  const Rect picture = sprite ? sprite->Uv() : Rect();
  const Pixel tint = Pixel::Of(part.color * color);
  const std::span<Vertex> corners = list.Triangles(part.points.size(), part.triangles);
  for (size_t i = 0; i < corners.size(); ++i) corners[i] = {pose.Point(part.points[i]), picture.Center(), tint};
  if (!part.uvs.empty()) {
    for (size_t i = 0; i < corners.size(); ++i) corners[i].uv = picture.Min() + part.uvs[i] * picture.Size();
    return;
  }
  const Matrix turn{pose.x.Normalized(), pose.y.Normalized(), pose.z.Normalized(), {}};
  const Vec2 ball = picture.Size() * 0.48f;  // short of the rim, beyond which its neighbours in the atlas lie
  for (size_t i = 0; i < part.normals.size(); ++i) corners[i].uv += turn.Direction(part.normals[i]).XY() * ball;
}

// The same triangles once more, swollen and pushed back, so that only a rim of them shows.
void MeshRenderer::AddOutline(DrawList& list, const Mesh::Piece& part, const Matrix& pose) const {
  const Vec3 back{0, 0, 5 * outlineWidth * pose.z.Length()};
  const Pixel tint = Pixel::Of(*part.outline * color);
  const std::span<Vertex> corners = list.Triangles(part.points.size(), part.triangles);
  for (size_t i = 0; i < part.normals.size(); ++i)
    corners[i] = {pose.Point(part.points[i] + part.normals[i] * outlineWidth) + back, {}, tint};
}

}  // namespace lumora
