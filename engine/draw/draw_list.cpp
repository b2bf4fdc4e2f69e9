/*
 * Collects triangles in painting order and splits them into batches wherever the drawing state
 * changes. Use, Clip, Unclip and SetBody only prepare the next state; a batch opens when the first
 * triangles arrive in it. Whole brackets what one object adds and can take it back while pictures
 * are lacking. Once a frame is filled, DropCovered and Join make the list smaller without changing
 * what it shows. Batches refer to ranges of the shared indices, and those to the shared vertices,
 * so whatever cuts one of the three has to adjust the others.
 */
#include "engine/draw/draw_list.h"

#include <algorithm>
#include <cstring>

namespace lumora {

// Two blocks at different addresses still match when their values are equal. The index range is
// not part of the state.
bool DrawList::Batch::SameState(const Batch& other) const {
  return texture == other.texture && material == other.material && clip == other.clip && body == other.body &&
         (block == other.block || (block && other.block && *block == *other.block));
}

void DrawList::Use(const Texture* texture, const Material* material, const Properties* block) {
  // A default or plain material becomes null, so that it shares batches with sprites that name
  // none and can pass IsOpaque.
  if (material && (material == Material::Default().get() || material->IsPlain())) material = nullptr;
  if (next.texture == texture && next.material == material && next.block == block) return;
  next.texture = texture;
  next.material = material;
  next.block = block;
  changed = true;
}

// The stack holds areas that are already cut, so comparing with the top one is enough. An area
// from 80 to 130 inside one from 0 to 100 becomes 80 with a width of 20; one from 120 on gets a
// width of 0, not a negative one.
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

// Needs an earlier Clip that is still open, as the stack must not be empty here.
void DrawList::Unclip() {
  clips.pop_back();
  next.clip = clips.empty() ? std::nullopt : std::optional(clips.back());
  changed = true;
}

void DrawList::SetBody(std::optional<Body> body) {
  // The shade goes in before the comparison, so a new bodyShade starts a new batch even for the
  // same id.
  if (body) body->shade = bodyShade;
  changed |= next.body != body;
  next.body = body;
}

// Opening a batch this late means that state changes without triangles between them leave no empty
// batches, and that going back to the last batch's state simply continues it.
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
  // Two triangles, 0 1 2 and 0 2 3, counted from the first new corner: after four older vertices
  // they are 4 5 6 and 4 6 7.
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

void DrawList::AddRect(const Matrix& carrier, const Rect& place, const Rect& uv, Pixel color, float z) {
  AddRect(place, uv, color, z);
  // The four corners just added are the last ones in the list.
  for (Vertex& corner : std::span(vertices).last(4)) corner.position = carrier.Point(corner.position);
}

void DrawList::Add(std::span<const Vertex> corners, std::span<const uint32_t> order) {
  // Without indices nothing is added, not even the vertices, which no triangle would use.
  if (!order.empty()) std::ranges::copy(corners, Triangles(corners.size(), order).begin());
}

std::span<Vertex> DrawList::Triangles(size_t corners, std::span<const uint32_t> order) {
  Begin();
  const auto first = static_cast<uint32_t>(vertices.size());
  vertices.resize(first + corners);
  // The caller's indices count from 0; with 10 vertices already in the list, a 2 becomes 12.
  for (auto index = indices.insert(indices.end(), order.begin(), order.end()); index != indices.end(); ++index)
    *index += first;
  batches.back().indexCount += static_cast<uint32_t>(order.size());
  return std::span(vertices).subspan(first);
}

void DrawList::Shown::NextFrame() {
  std::swap(before, now);
  // Whole looks ids up with a binary search, which needs them sorted.
  std::ranges::sort(before);
}

// More than a question: a lacking picture is also noted for the display to take. Without a display
// that works part by part, nothing is ever awaited.
bool DrawList::Awaits(const Texture* texture) const {
  if (!shown || !shown->isPartByPart || !texture || !texture->IsFile() || texture->IsOnDisplay()) return false;
  shown->awaited.push_back(texture);
  return true;
}

bool DrawList::TakeBackIncomplete(const Place& since) {
  bool isIncomplete = false;
  const auto look = [&](const Properties& properties) {
    // The |= calls Awaits even when the answer is already known, so that all lacking pictures are
    // asked for at once and not one per frame.
    for (const auto& [name, texture] : properties.textures) isIncomplete |= Awaits(texture.get());
  };
  // Starts one batch early, because the first new triangles may have continued the batch that was
  // open at that time. The check below skips it if they did not.
  for (size_t i = since.batches - (since.batches > 0); i < batches.size(); ++i) {
    const Batch& batch = batches[i];
    if (batch.firstIndex + batch.indexCount <= since.indices) continue;
    isIncomplete |= Awaits(batch.texture);
    if (batch.block) look(*batch.block);
    if (batch.material) look(batch.material->properties);
  }
  if (!isIncomplete) return false;
  batches.resize(since.batches);
  vertices.resize(since.vertices);
  indices.resize(since.indices);
  if (!batches.empty())  // it may have grown
    batches.back().indexCount = static_cast<uint32_t>(indices.size()) - batches.back().firstIndex;
  // The open batch may be gone; this makes Begin compare with the one that is now last, or open a
  // new one.
  changed = true;
  return true;
}

DrawList::Whole::Whole(DrawList& list, int id) : list(list), start(list.Here()) {
  Shown* const shown = list.shown;
  if (!shown) return;
  place = shown->now.size();
  shown->now.push_back(id);
  // An object that was held back stands in the last frame's list with its id negated, so it is not
  // found and counts as new again. Inside a new object nothing is new by itself: the outermost one
  // decides for all of its contents.
  isNew = shown->isPartByPart && !list.isNew && !std::ranges::binary_search(shown->before, id);
  list.isNew |= isNew;
}

// Objects must end in the reverse order of their start, since the entries after this one's place
// are taken to be those nested in it.
DrawList::Whole::~Whole() {
  if (!list.shown) return;
  std::vector<int>& now = list.shown->now;
  const bool isAlone = now.size() == place + 1;
  const bool isComing = isNew && list.TakeBackIncomplete(start);
  if (isNew) list.isNew = false;
  // Nobody has seen what added nothing. What holds others, such as a canvas for popups, is known while it is empty.
  if (list.Here() != start || !(isNew || isAlone)) return;
  // Drops the nested entries too, as nothing of them shows. Held back, an id of 7 stays as -7; an
  // object that added nothing leaves 0.
  now.resize(place + 1);
  now[place] = isComing ? -now[place] : 0;
}

bool DrawList::DropCovered(const Rect& screen) {
  constexpr float Nearly = 0.01f;  // pixels
  // Slightly smaller than the screen, so that rounding does not disqualify a rectangle that just
  // fills it.
  const Rect all = screen.Grown(-Nearly);
  const Vec2 low = all.Min(), high = all.Max();
  const Vec2 corners[] = {low, {low.x, high.y}, high, low, high, {high.x, low.y}};  // in the order of Quad()
  const auto covers = [&](uint32_t first) {
    for (size_t i = 0; i < std::size(corners); ++i) {
      const Vertex& vertex = vertices[indices[first + i]];
      // Neither product is negative when the vertex lies on the corner or farther from the centre.
      // For a corner at 1080 and a centre at 540, an x of 1100 gives 20 times 540 and passes,
      // while 1000 fails.
      const Vec2 beyond = (vertex.position.XY() - corners[i]) * (corners[i] - all.Center());
      if (vertex.color.a < 255 || beyond.x < 0 || beyond.y < 0) return false;
    }
    return true;
  };
  // From the front to the back, so that the first hit is the topmost cover and the most can go.
  for (size_t i = batches.size(); i-- > 0;) {
    Batch& batch = batches[i];
    if (!batch.IsOpaque()) continue;
    for (uint32_t last = batch.indexCount; last >= 6; last -= 6) {
      if (!covers(batch.firstIndex + last - 6)) continue;
      // The cover becomes the start of its batch: of 18 indices with the cover at 6 to 11, the
      // last 12 remain.
      batch.firstIndex += last - 6;
      batch.indexCount -= last - 6;
      batches.erase(batches.begin(), batches.begin() + static_cast<std::ptrdiff_t>(i));
      DropUntil(batches.front().firstIndex);
      return true;
    }
  }
  return false;
}

// Else what moves there would still make the list look changed.
void DrawList::DropUntil(uint32_t index) {
  indices.erase(indices.begin(), indices.begin() + index);
  // The cover's own indices remain, so there is a smallest one. Vertices before it are used by no
  // triangle any more.
  const uint32_t vertex = *std::ranges::min_element(indices);
  vertices.erase(vertices.begin(), vertices.begin() + vertex);
  for (uint32_t& each : indices) each -= vertex;
  for (Batch& batch : batches) batch.firstIndex -= index;
}

void DrawList::Join() {
  // Begin never leaves two neighbours with the same state, so a join takes at least a third batch
  // between them.
  if (batches.size() < 3) return;
  struct Area {
    Vec2 low{1e30f, 1e30f}, high{-1e30f, -1e30f};
    bool Overlaps(const Area& other) const {
      return low.x < other.high.x && other.low.x < high.x && low.y < other.high.y && other.low.y < high.y;
    }
  };
  std::vector<Area> areas(batches.size());
  for (size_t i = 0; i < batches.size(); ++i) {
    if (batches[i].KeepsItsPlace()) continue;
    for (const uint32_t index : std::span(indices).subspan(batches[i].firstIndex, batches[i].indexCount)) {
      const Vec3& at = vertices[index].position;
      areas[i].low = {std::min(areas[i].low.x, at.x), std::min(areas[i].low.y, at.y)};
      areas[i].high = {std::max(areas[i].high.x, at.x), std::max(areas[i].high.y, at.y)};
    }
  }

  std::vector<std::vector<size_t>> groups;  // the old batches that each new one is made of
  for (size_t i = 0; i < batches.size(); ++i) {
    size_t home = groups.size();
    int looks = 200;  // farther back it is not worth the search
    // Walks back from the newest group until one has the same state. With textures A, B, A, the
    // last batch joins the first only if it does not overlap the second; otherwise it would slip
    // under what it was painted over. Bodies and stencils neither move nor let others pass.
    for (size_t j = groups.size(); j-- > 0 && looks > 0 && !batches[i].KeepsItsPlace();) {
      if (batches[groups[j][0]].SameState(batches[i])) {
        home = j;
        break;
      }
      const auto blocks = [&](size_t k) { return batches[k].KeepsItsPlace() || areas[k].Overlaps(areas[i]); };
      if (std::ranges::any_of(groups[j], blocks)) break;
      looks -= static_cast<int>(groups[j].size());
    }
    if (home == groups.size()) groups.emplace_back();
    groups[home].push_back(i);
  }
  if (groups.size() == batches.size()) return;

  std::vector<Batch> joined;
  std::vector<uint32_t> order;
  order.reserve(indices.size());
  for (const std::vector<size_t>& group : groups) {
    joined.push_back(batches[group[0]]);
    joined.back().firstIndex = static_cast<uint32_t>(order.size());
    // In their old order, so that triangles of one group still cover each other as before.
    // Vertices stay where they are; only indices move.
    for (const size_t i : group) {
      const auto from = indices.begin() + batches[i].firstIndex;
      order.insert(order.end(), from, from + batches[i].indexCount);
    }
    joined.back().indexCount = static_cast<uint32_t>(order.size()) - joined.back().firstIndex;
  }
  batches = std::move(joined);
  indices = std::move(order);
}

bool DrawList::operator==(const DrawList& other) const {
  // 12 bytes of position, 8 of uv and 4 of colour leave no padding, whose bytes could differ
  // between equal vertices.
  static_assert(sizeof(Vertex) == 24, "vertices are compared as bytes");
  return batches == other.batches && indices == other.indices && vertices.size() == other.vertices.size() &&
         (vertices.empty() || !std::memcmp(vertices.data(), other.vertices.data(), vertices.size() * sizeof(Vertex)));
}

// What belongs to the display, and bodyShade, stay as they are. With the batches gone, changed
// must be true, or the next triangles would have no batch to count in.
void DrawList::Clear() {
  sight.reset();
  next = {};
  changed = true;
  clips.clear();
  batches.clear();
  vertices.clear();
  indices.clear();
}

}  // namespace lumora
