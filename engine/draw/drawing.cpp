#include "engine/draw/drawing.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/draw/font.h"
#include "engine/draw/particles.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"

namespace lumora {

Drawing::Drawing(World& world) : world(world) {
  advancing = world.On(Phase::Particles, [this] {
    const auto delta = static_cast<float>(this->world.clock.delta);
    for (size_t i = 0; i < particleSystems.size(); ++i) particleSystems[i]->Advance(delta);
  });
  painting = world.On(Phase::Draw, [this, &pace = world.Use<FramePace>()] {
    if (pace.IsDrawn()) Draw();
  });
}

Drawing::~Drawing() = default;

void Drawing::SetScreenSize(Vec2 pixels) {
  if (pixels == screenSize) return;
  screenSize = pixels;
  screenChanged.Fire();
}

// --- painting order

static uint64_t PaintKey(SortingLayer layer, int order, float distance) {
  // Larger floats have larger bits once the sign is turned; what is far comes first.
  const auto bits = std::bit_cast<uint32_t>(distance + 0.0f);
  const uint32_t rising = bits ^ (bits >> 31 ? 0xffffffffu : 0x80000000u);
  const auto place = static_cast<uint64_t>(std::clamp(order, -0x80000, 0x7ffff) + 0x80000);
  return static_cast<uint64_t>(layer.Rank()) << 52 | place << 32 | ~rising;
}

void Drawing::Gather(Drawable::Space space, const DrawList& list) {
  constexpr float Margin = 0.12f;  // of the picture's height
  const std::optional<Rect>& sight = list.sight;
  const Rect around = sight ? sight->Grown(sight->height * Margin) : Rect();
  items.clear();
  for (Drawable* drawable : drawables) {
    if (drawable->space != space) continue;
    if (sight) {
      if (const std::optional<Rect> area = drawable->Area(); area && !area->Overlaps(*sight)) {
        if (!list.shown) continue;
        const bool isNear = area->Overlaps(around);
        drawable->isAtHand &= isNear;
        if (isNear && !drawable->isAtHand) beside.push_back(drawable);
        continue;
      }
    }
    const Object& owner = *drawable->owner;
    const float distance = Dot(owner.Position(), sortAxis);
    Add({PaintKey(drawable->sortingLayer, drawable->sortingOrder, distance), owner.Id(), drawable, nullptr}, &owner);
  }
}

// Puts the item into the nearest group at or above an object, and that group into the next one.
void Drawing::Add(PaintItem item, const Object* above) {
  if (!groups.empty()) {
    for (; above; above = above->Parent()) {
      const auto found = groups.find(above);
      if (found == groups.end()) continue;
      SortingGroup& group = *found->second;
      group.items.push_back(item);
      if (group.items.size() > 1) return;
      const float distance = Dot(above->Position(), sortAxis);
      item = {PaintKey(group.sortingLayer, group.sortingOrder, distance), above->Id(), nullptr, &group};
    }
  }
  items.push_back(item);
}

void Drawing::Order(std::vector<PaintItem>& gathered) {
  const auto earlier = [](const PaintItem& a, const PaintItem& b) {
    return a.key != b.key ? a.key < b.key : a.id < b.id;
  };
  if (std::ranges::is_sorted(gathered, earlier)) return;
  // The drawables swap places in their list accordingly: then the next frame has hardly anything to sort.
  places.clear();
  for (const PaintItem& item : gathered)
    if (item.drawable) places.push_back(item.drawable->place);
  std::ranges::sort(gathered, earlier);
  auto place = places.begin();
  for (const PaintItem& item : gathered) {
    if (!item.drawable) continue;
    item.drawable->place = *place++;
    drawables[item.drawable->place] = item.drawable;
  }
}

void Drawing::Paint(std::vector<PaintItem>& gathered, DrawList& list) {
  Order(gathered);
  for (const PaintItem& item : gathered) {
    const DrawList::Whole whole(list, item.id);
    if (item.group) {
      Paint(item.group->items, list);
    } else {
      log::Guarded([&] { item.drawable->Draw(list); });
    }
  }
  gathered.clear();
}

void Drawing::Collect(const Camera& camera, DrawList& list) {
  list.sight = camera.Sight();
  Gather(Drawable::Space::World, list);
  Paint(items, list);
}

void Drawing::CollectScreen(DrawList& list) {
  list.sight.reset();
  Gather(Drawable::Space::Screen, list);
  Paint(items, list);
}

bool Drawing::Has(Drawable& coming) {
  if (!display) return true;  // what nobody takes would pile up
  ahead.Clear();
  ahead.shown = &shown;
  ahead.isNew = true;
  const size_t others = shown.awaited.size();
  log::Guarded([&] { coming.Draw(ahead); });
  ahead.TakeBackIncomplete({});
  return shown.awaited.size() == others;
}

// --- frames

void Drawing::CollectAll() {
  shotCount = 0;
  shown.awaited.clear();
  shown.now.clear();
  beside.clear();
  shown.isPartByPart = display->newPictures == IDisplay::NewPictures::PartByPart;
  const auto next = [this]() -> Shot& {
    if (shotCount == shots.size()) shots.emplace_back();
    Shot& shot = shots[shotCount++];
    shot.list.Clear();
    shot.list.shown = &shown;
    return shot;
  };
  // What lies over everything comes first: who looks at the shop does not see the map.
  Shot& screen = next();
  screen.view = {};
  screen.view.pixels = {0, 0, screenSize.x, screenSize.y};
  screen.view.worldToView = Matrix::Make({-1, -1, 0}, {}, {2 / screenSize.x, 2 / screenSize.y, 1 / Camera::DepthRange});
  CollectScreen(screen.list);
  const bool isCovered = !isBehindLoading && screen.list.DropCovered(screen.view.pixels);
  for (Camera* camera : cameras) {
    if (isCovered && !camera->target) continue;
    Shot& shot = next();
    shot.view = {camera->WorldToView(), camera->PixelRect(), camera->target,
                 camera->clears ? std::optional(camera->background) : std::nullopt};
    Collect(*camera, shot.list);
  }
  isWhole = shown.awaited.empty();
  // What lies just beside the picture asks for its own before it shows: who drags a map finds its things there.
  if (isWhole && shown.isPartByPart)
    for (Drawable* drawable : beside) drawable->isAtHand = Has(*drawable);
  std::rotate(shots.begin(), shots.begin() + 1, shots.begin() + static_cast<std::ptrdiff_t>(shotCount));
  for (size_t i = 0; i < shotCount; ++i) shots[i].list.Join();
}

// A number that changes when a value of any material in use does.
uint64_t Drawing::ValuesOfMaterials() const {
  uint64_t mix = 0xcbf29ce484222325u;
  const auto add = [&mix](const auto& value) {
    char bytes[(sizeof(value) + 7) / 8 * 8] = {};
    std::memcpy(bytes, &value, sizeof(value));
    for (size_t i = 0; i < sizeof(bytes); i += 8) {
      uint64_t word;
      std::memcpy(&word, bytes + i, 8);
      mix = (std::rotl(mix, 5) ^ word) * 0x9e3779b97f4a7c15u;
    }
  };
  const auto addAll = [&](const Properties& properties) {
    for (const auto& [name, value] : properties.colors) add(value);
    for (const auto& [name, value] : properties.numbers) add(value);
    for (const auto& [name, value] : properties.vectors) add(value);
    for (const auto& [name, value] : properties.textures) {
      add(value.get());
      if (value) add(value->Changes());
    }
  };
  bool hasMaterials = false;
  for (size_t i = 0; i < shotCount; ++i) {
    for (const DrawList::Batch& batch : shots[i].list.Batches()) {
      if (batch.texture) add(batch.texture->Changes());
      if (batch.block) addAll(*batch.block);
      if (!batch.material) continue;
      hasMaterials = true;
      add(std::hash<std::string>()(batch.material->shader));
      add(batch.material->blend);
      add(batch.material->stencil);
      addAll(batch.material->properties);
    }
  }
  if (hasMaterials) addAll(globals);  // the wind over the map is nothing to who looks at the shop
  return mix;
}

void Drawing::Draw() {
  if (!display) return;
  // Who comes to a scene finds it whole: its first picture has all that belongs there, and the last one of where he was
  // stays until then. Behind a loading screen it is due when the work is done, before the screen opens.
  using enum IDisplay::NewPictures;
  const bool isHurried = world.Use<FramePace>().IsHurried();
  const int scene = world.ActiveScene().top->Id();
  const bool isFirst = !isHurried && std::exchange(seenScene, scene) != scene;
  isBehindLoading = isHurried || isFirst;
  display->newPictures = !world.Use<Assets>().usesThreads || isFirst ? AtOnce : isHurried ? OnceUnpacked : PartByPart;
  std::ranges::stable_sort(cameras, {}, [](const Camera* camera) {
    return std::pair(camera->target == nullptr, camera->depth);  // what others may show comes first
  });
  const unsigned generation = Font::Generation();
  CollectAll();
  if (Font::Generation() != generation) CollectAll();  // letters moved while the first texts were written already
  shown.NextFrame();

  const uint64_t values = ValuesOfMaterials();
  const bool same = !stale && shown.awaited.empty() && shotCount == lastShotCount && values == lastValues &&
                    std::equal(shots.begin(), shots.begin() + shotCount, lastShots.begin(),
                               [](const Shot& a, const Shot& b) { return a.view == b.view && a.list == b.list; });
  if (same) return;
  stale = false;
  figures = {0, 0, figures.drawnFrames + 1};
  for (size_t i = 0; i < shotCount; ++i) {
    display->Draw(shots[i].view, shots[i].list, globals);
    figures.batches += shots[i].list.Batches().size();
    figures.vertices += shots[i].list.Vertices().size();
  }
  for (const Texture* picture : shown.awaited) display->Take(*picture);
  display->Present();
  lastValues = values;
  lastShotCount = shotCount;
  std::swap(shots, lastShots);
}

}  // namespace lumora
