#include "engine/draw/draw_list.h"

#include <cstring>

namespace lumora {

bool DrawList::Batch::SameState(const Batch& other) const {
  return texture == other.texture && material == other.material && block == other.block && clip == other.clip &&
         depthTest == other.depthTest;
}

void DrawList::Use(const Texture* texture, const Material* material, const Properties* block) {
  if (next.texture == texture && next.material == material && next.block == block) return;
  next.texture = texture;
  next.material = material;
  next.block = block;
  changed = true;
}

void DrawList::Clip(const Rect& area) {
  Rect visible = area;
  if (!clips.empty()) {
    const Rect& outer = clips.back();
    visible.x = std::max(area.x, outer.x);
    visible.y = std::max(area.y, outer.y);
    visible.width = std::max(0.0f, std::min(area.Max().x, outer.Max().x) - visible.x);
    visible.height = std::max(0.0f, std::min(area.Max().y, outer.Max().y) - visible.y);
  }
  clips.push_back(visible);
  next.clip = visible;
  changed = true;
}

void DrawList::Unclip() {
  clips.pop_back();
  next.clip = clips.empty() ? std::nullopt : std::optional(clips.back());
  changed = true;
}

void DrawList::SetDepthTest(bool on) {
  changed |= next.depthTest != on;
  next.depthTest = on;
}

void DrawList::Begin() {
  if (!changed) return;
  changed = false;
  if (!batches.empty() && batches.back().SameState(next)) return;
  next.firstIndex = static_cast<uint32_t>(indices.size());
  batches.push_back(next);
}

std::span<Vertex, 4> DrawList::Quad() {
  Begin();
  const auto first = static_cast<uint32_t>(vertices.size());
  vertices.resize(first + 4);
  const size_t index = indices.size();
  indices.resize(index + 6);
  uint32_t* to = &indices[index];
  to[0] = to[3] = first;
  to[1] = first + 1;
  to[2] = to[4] = first + 2;
  to[5] = first + 3;
  batches.back().indexCount += 6;
  return std::span<Vertex, 4>(&vertices[first], 4);
}

void DrawList::AddRect(const Rect& place, const Rect& uv, Pixel color, float z) {
  const std::span<Vertex, 4> corners = Quad();
  const Vec2 far = place.Max(), uvFar = uv.Max();
  corners[0] = {{place.x, place.y, z}, {uv.x, uv.y}, color};
  corners[1] = {{place.x, far.y, z}, {uv.x, uvFar.y}, color};
  corners[2] = {{far.x, far.y, z}, {uvFar.x, uvFar.y}, color};
  corners[3] = {{far.x, place.y, z}, {uvFar.x, uv.y}, color};
}

void DrawList::Add(std::span<const Vertex> corners, std::span<const uint32_t> order) {
  if (order.empty()) return;
  Begin();
  const auto first = static_cast<uint32_t>(vertices.size());
  vertices.insert(vertices.end(), corners.begin(), corners.end());
  for (const uint32_t index : order) indices.push_back(first + index);
  batches.back().indexCount += static_cast<uint32_t>(order.size());
}

bool DrawList::operator==(const DrawList& other) const {
  static_assert(sizeof(Vertex) == 24, "vertices are compared as bytes");
  return batches == other.batches && indices == other.indices && vertices.size() == other.vertices.size() &&
         (vertices.empty() || !std::memcmp(vertices.data(), other.vertices.data(), vertices.size() * sizeof(Vertex)));
}

void DrawList::Clear() {
  next = {};
  changed = true;
  clips.clear();
  batches.clear();
  vertices.clear();
  indices.clear();
}

}  // namespace lumora
