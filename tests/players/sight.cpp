#include "tests/players/sight.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "base/text.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"
#include "engine/widgets/body_view.h"
#include "engine/widgets/text.h"

namespace lumora {
namespace {

constexpr float FaintestSeen = 0.25f;  // alpha
constexpr float MostCovered = 0.5f;
constexpr float SmallestLetter = 1.0f / 300;  // of the screen's height

float Across(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

Rect Between(Vec2 a, Vec2 b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

Rect Common(const Rect& a, const Rect& b) {
  const Vec2 low{std::max(a.x, b.x), std::max(a.y, b.y)};
  return {low.x, low.y, std::max(0.0f, std::min(a.Max().x, b.Max().x) - low.x),
          std::max(0.0f, std::min(a.Max().y, b.Max().y) - low.y)};
}

bool IsAtOrBelow(const Component* painter, const Object& top) {
  for (const Object* object = painter ? &painter->Owner() : nullptr; object; object = object->Parent())
    if (object == &top) return true;
  return false;
}

int StencilValueOf(const DrawList::Batch& batch) {
  const float* number = batch.block ? batch.block->numbers.Find("_StencilRef") : nullptr;
  if (!number) number = batch.material->properties.numbers.Find("_StencilRef");
  return number ? static_cast<int>(std::lround(*number)) : 1;
}

// Whether the gap before `at` lies within a number, with its minus sign and its separators.
bool SplitsNumber(std::string_view text, size_t at) {
  const auto letter = [&](size_t i) { return static_cast<unsigned char>(i < text.size() ? text[i] : ' '); };
  const auto digit = [&](size_t i) { return std::isdigit(letter(i)) != 0; };
  const auto separator = [&](size_t i) { return std::string_view(".,:").find(letter(i)) != text.npos; };
  if (digit(at - 1)) return digit(at) || (separator(at) && digit(at + 1));
  if (!digit(at)) return false;
  return letter(at - 1) == '-' ? !std::isalnum(letter(at - 2)) : separator(at - 1) && digit(at - 2);
}

// Also tells the letter of each byte.
std::string Spell(Text& text, std::vector<const Text::Letter*>& letterOf) {
  std::string written;
  for (const Text::Letter& letter : text.Letters()) {
    if (letter.sprite) continue;
    AppendLetter(written, letter.visible ? letter.letter : ' ');
    letterOf.resize(written.size(), &letter);
  }
  return written;
}

}  // namespace

std::string Wording(Text& text) {
  std::vector<const Text::Letter*> letterOf;
  return Spell(text, letterOf);
}

size_t FindWords(std::string_view text, std::string_view words, size_t from) {
  for (size_t at = text.find(words, from); at != text.npos; at = text.find(words, at + 1))
    if (!SplitsNumber(text, at) && !SplitsNumber(text, at + words.size())) return at;
  return text.npos;
}

// --- looking

// Triangles don't tell who painted them. So for the time of a look each painter has materials of its own.
class Sight::Marks {
 public:
  explicit Marks(World& world) {
    for (Graphic* graphic : world.All<Graphic>()) {
      graphics.emplace_back(graphic, graphic->material);
      Mark(*graphic, graphic->material);
    }
    for (Renderer* renderer : world.All<Renderer>()) {
      renderers.emplace_back(renderer, renderer->materials);
      if (renderer->materials.empty()) renderer->materials.emplace_back();
      for (auto& material : renderer->materials) Mark(*renderer, material);
    }
  }
  ~Marks() {
    for (auto& [graphic, own] : graphics) graphic->material = std::move(own);
    for (auto& [renderer, own] : renderers) renderer->materials = std::move(own);
  }
  const Component* Of(const Material* material) const {
    const auto found = painters.find(material);
    return found == painters.end() ? nullptr : found->second;
  }

 private:
  void Mark(const Component& painter, std::shared_ptr<Material>& material) {
    material = (material ? material : Material::Default())->Copy();
    material->SetColor(material->GetColor());  // a list forgets materials that say nothing
    painters[material.get()] = &painter;
  }

  std::unordered_map<const Material*, const Component*> painters;
  std::vector<std::pair<Graphic*, std::shared_ptr<Material>>> graphics;
  std::vector<std::pair<Renderer*, std::vector<std::shared_ptr<Material>>>> renderers;
};

Sight::Sight(World& world) {
  Drawing& drawing = world.Use<Drawing>();
  screen = Between({}, drawing.ScreenSize());
  const Marks marks(world);
  std::vector<Camera*> cameras = drawing.Cameras();
  std::ranges::stable_sort(cameras, {}, &Camera::depth);
  DrawList list;
  for (const Camera* camera : cameras) {
    if (camera->target) continue;
    const Rect pixels = camera->PixelRect(), area = Common(pixels, screen);
    if (camera->clears) AddBackground(area);
    drawing.Collect(*camera, list);
    Add(list, Matrix::Make(pixels.Center(), {}, pixels.Size() / 2) * camera->WorldToView(), area, marks);
    list.Clear();
  }
  drawing.CollectScreen(list);
  Add(list, {}, screen, marks);
}

void Sight::AddBackground(const Rect& area) {
  const Vec2 start = area.Min() - Vec2{1, 1}, reach = area.Size() * 3;  // one triangle that holds all of it
  patches.push_back({.corners = {start, start + Vec2{reach.x, 0}, start + Vec2{0, reach.y}}, .area = area});
}

void Sight::Add(const DrawList& list, const Matrix& toScreen, const Rect& area, const Marks& marks) {
  const auto place = [&](Vec3 point) { return toScreen.Point(point).XY(); };
  for (const DrawList::Batch& batch : list.Batches()) {
    Patch patch{.texture = batch.texture, .painter = marks.Of(batch.material)};
    const Rect open = batch.clip ? Common(area, Between(place(batch.clip->Min()), place(batch.clip->Max()))) : area;
    const Color* color = batch.block ? batch.block->colors.Find("_Color") : nullptr;
    const float alpha = color ? color->a : batch.material ? batch.material->GetColor().a : 1;
    if (batch.material) {
      patch.covers = batch.material->blend == Blend::Normal;
      patch.stencil = batch.material->stencil;
      patch.stencilValue = StencilValueOf(batch);
    }
    for (uint32_t first = batch.firstIndex; first < batch.firstIndex + batch.indexCount; first += 3) {
      for (int i = 0; i < 3; ++i) {
        const Vertex& vertex = list.Vertices()[list.Indices()[first + i]];
        patch.corners[i] = place(vertex.position);
        patch.uvs[i] = vertex.uv;
        patch.alphas[i] = alpha * vertex.color.a / 255;
      }
      const auto [a, b, c] = patch.corners;
      patch.area = Common(open, Between({std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})},
                                        {std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})}));
      if (std::abs(Across(b - a, c - a)) >= 1 && patch.area.width > 0 && patch.area.height > 0)
        patches.push_back(patch);
    }
  }
}

// --- one point

std::optional<float> Sight::Patch::AlphaAt(Vec2 point) const {
  if (!area.Contains(point)) return std::nullopt;
  const Vec2 u = corners[1] - corners[0], v = corners[2] - corners[0], to = point - corners[0];
  const float second = Across(to, v) / Across(u, v), third = Across(u, to) / Across(u, v), first = 1 - second - third;
  if (std::min({first, second, third}) < -1e-5f) return std::nullopt;
  const float alpha = alphas[0] * first + alphas[1] * second + alphas[2] * third;
  if (!texture || texture == Font::Letters().get()) return alpha;  // a letter counts with the gaps in it
  return alpha * texture->GetColor(uvs[0] * first + uvs[1] * second + uvs[2] * third).a;
}

template <class Wanted>
bool Sight::SeesAt(Vec2 point, Wanted wanted) const {
  // Off the seam in the middle of a rectangle, where both of its triangles would count.
  point += {0.013f, 0.029f};
  float uncovered = 0;
  int stencil = 0;
  for (const Patch& patch : patches) {
    const std::optional<float> alpha = patch.AlphaAt(point);
    if (!alpha) continue;
    if (patch.stencil == Stencil::Write) stencil = patch.stencilValue;
    if (patch.stencil == (stencil == patch.stencilValue ? Stencil::Outside : Stencil::Inside)) continue;
    if (wanted(patch)) {
      if (*alpha >= FaintestSeen) uncovered = 1;
    } else if (patch.covers) {
      uncovered *= 1 - *alpha;
    }
  }
  return uncovered > 1 - MostCovered;
}

// --- things

bool Sight::SeesPainting(const Component& painter) const {
  const auto isIts = [&](const Patch& patch) { return patch.painter == &painter; };
  return std::ranges::any_of(patches, [&](const Patch& patch) {
    return isIts(patch) && (SeesAt(patch.Middle(), isIts) || SeesAt(patch.area.Center(), isIts));
  });
}

bool Sight::Sees(const Graphic& graphic) const { return SeesPainting(graphic); }

bool Sight::Sees(const Object& object) const {
  const auto isSeen = [this](const Component* painter) { return SeesPainting(*painter); };
  if (std::ranges::any_of(object.All<Graphic>(), isSeen)) return true;
  return std::ranges::any_of(object.All<BodyView>(), [&](const BodyView* view) {
    return std::ranges::any_of(view->Owner().All<Renderer>(), isSeen);
  });
}

bool Sight::Sees(const Object& object, Vec2 point) const {
  return SeesAt(point, [&](const Patch& patch) { return IsAtOrBelow(patch.painter, object); });
}

bool Sight::FindsTraceOf(const Object& object) const {
  return std::ranges::any_of(patches, [&](const Patch& patch) {
    return std::ranges::max(patch.alphas) > 0 && IsAtOrBelow(patch.painter, object);
  });
}

// --- texts

bool Sight::Reads(Text& text, std::string_view words) const {
  const Canvas* canvas = Canvas::Topmost(text.Owner());
  if (!canvas) return false;
  const auto place = [&](Vec2 local) { return canvas->ToScreen(text.Owner().ToWorld(local)); };
  const auto isSeen = [&](const Text::Letter* letter) {
    if (!letter->visible) return true;
    if (text.visibleLetters >= 0 && letter - text.Letters().data() >= text.visibleLetters) return false;
    const Vec2 local = letter->base + (letter->moved[0] + letter->moved[2]) / 2 + Vec2{letter->advance / 2, 0};
    const Vec2 up = place(local + Vec2{0, letter->size}) - place(local);
    const Vec2 along = place(local + Vec2{letter->size, 0}) - place(local);
    if (std::min(up.Length(), along.Length()) < SmallestLetter * screen.height) return false;
    // Letters lie high or low in their line, like an apostrophe and a full stop.
    const auto isIts = [&](const Patch& patch) { return patch.painter == &text; };
    return std::ranges::any_of(std::array{0.3f, 0.05f, 0.6f, -0.08f, 0.2f, 0.4f},
                               [&](float height) { return SeesAt(place(local) + up * height, isIts); });
  };

  std::vector<const Text::Letter*> letterOf;
  const std::string written = Spell(text, letterOf);
  for (size_t at = FindWords(written, words); at != written.npos; at = FindWords(written, words, at + 1))
    if (std::all_of(letterOf.begin() + at, letterOf.begin() + at + words.size(), isSeen)) return true;
  return false;
}

}  // namespace lumora
