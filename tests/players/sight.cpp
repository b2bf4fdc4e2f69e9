#include "tests/players/sight.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>
#include <span>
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

Vec2 MiddleOfFoot(const Text::Letter& letter) {
  return letter.base + (letter.moved[0] + letter.moved[2]) / 2 + Vec2{letter.advance / 2, 0};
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

// Triangles don't tell who painted them. So for the time of a look each painter has materials of its own, his labels.
struct Sight::Labels {
  std::vector<std::shared_ptr<Material>> all;
  std::unordered_map<const Material*, size_t> indexOf;
  std::vector<const Component*> painters;  // by that index
};

class Sight::Marks {
 public:
  Marks(World& world, Labels& labels) : labels(labels) {
    labels.painters.clear();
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
    const auto found = labels.indexOf.find(material);
    return found == labels.indexOf.end() ? nullptr : labels.painters[found->second];
  }

 private:
  void Mark(const Component& painter, std::shared_ptr<Material>& material) {
    const size_t index = labels.painters.size();
    labels.painters.push_back(&painter);
    if (index == labels.all.size()) labels.indexOf[labels.all.emplace_back(std::make_shared<Material>()).get()] = index;
    Material& label = *labels.all[index];
    const Material& own = material ? *material : *Material::Default();
    label.shader = own.shader;
    label.blend = own.blend;
    label.stencil = own.stencil;
    label.properties = own.properties;
    label.SetColor(own.GetColor());  // a list forgets materials that say nothing
    material = labels.all[index];
  }

  Labels& labels;
  std::vector<std::pair<Graphic*, std::shared_ptr<Material>>> graphics;
  std::vector<std::pair<Renderer*, std::vector<std::shared_ptr<Material>>>> renderers;
};

Sight::Sight(World& world) : labels(std::make_unique<Labels>()) { Look(world); }
Sight::~Sight() = default;

namespace {

struct SharedSight {
  explicit SharedSight(World& world) : world(world) {}
  long Moment() const { return world.clock.begun + world.clock.frame; }

  World& world;
  std::optional<Sight> sight;
  long lookedAt = -1;
};

}  // namespace

const Sight& Sight::Now(World& world) {
  auto& shared = world.Use<SharedSight>();
  const long now = shared.Moment();
  if (!shared.sight) {
    shared.sight.emplace(world);
  } else if (shared.lookedAt != now) {
    shared.sight->Look(world);
  }
  shared.lookedAt = now;
  return *shared.sight;
}

void Sight::CloseEyes(World& world) { world.Use<SharedSight>().lookedAt = -1; }

void Sight::Look(World& world) {
  Drawing& drawing = world.Use<Drawing>();
  screen = Between({}, drawing.ScreenSize());
  points.clear();
  paints.clear();
  patches.clear();
  const Marks marks(world, *labels);
  std::vector<Camera*> cameras = drawing.Cameras();
  std::ranges::stable_sort(cameras, {}, &Camera::depth);
  for (const Camera* camera : cameras) {
    if (camera->target) continue;
    const Rect pixels = camera->PixelRect(), area = Common(pixels, screen);
    if (camera->clears) AddBackground(area);
    list.Clear();
    drawing.Collect(*camera, list);
    Add(list, Matrix::Make(pixels.Center(), {}, pixels.Size() / 2) * camera->WorldToView(), area, marks);
  }
  list.Clear();
  drawing.CollectScreen(list);
  Add(list, {}, screen, marks);
}

void Sight::AddBackground(const Rect& area) {
  const Vec2 start = area.Min() - Vec2{1, 1}, reach = area.Size() * 3;  // one triangle that holds all of it
  const auto first = static_cast<uint32_t>(points.size());
  for (const Vec2 corner : {start, start + Vec2{reach.x, 0}, start + Vec2{0, reach.y}}) points.push_back({corner, {}});
  paints.push_back({.firstPatch = patches.size()});
  AddPatch(area, {first, first + 1, first + 2});
}

void Sight::Add(const DrawList& list, const Matrix& toScreen, const Rect& area, const Marks& marks) {
  const auto place = [&](Vec3 point) { return toScreen.Point(point).XY(); };
  const auto firstPoint = static_cast<uint32_t>(points.size());
  for (const Vertex& vertex : list.Vertices())
    points.push_back({place(vertex.position), vertex.uv, vertex.color.a / 255.0f});
  const std::span<const uint32_t> order = list.Indices();
  for (const DrawList::Batch& batch : list.Batches()) {
    const Color* color = batch.block ? batch.block->colors.Find("_Color") : nullptr;
    Paint& paint = paints.emplace_back();
    paint.texture = batch.texture;
    paint.painter = marks.Of(batch.material);
    paint.alpha = color ? color->a : batch.material ? batch.material->GetColor().a : 1;
    paint.firstPatch = patches.size();
    if (batch.material) {
      paint.covers = batch.material->blend == Blend::Normal;
      paint.stencil = batch.material->stencil;
      paint.stencilValue = StencilValueOf(batch);
    }
    const Rect open = batch.clip ? Common(area, Between(place(batch.clip->Min()), place(batch.clip->Max()))) : area;
    for (uint32_t i = batch.firstIndex; i < batch.firstIndex + batch.indexCount; i += 3)
      AddPatch(open, {firstPoint + order[i], firstPoint + order[i + 1], firstPoint + order[i + 2]});
  }
}

void Sight::AddPatch(const Rect& open, const uint32_t (&corners)[3]) {
  const Vec2 a = points[corners[0]].place, b = points[corners[1]].place, c = points[corners[2]].place;
  if (std::abs(Across(b - a, c - a)) < 1) return;
  const float left = std::max(open.x, std::min(a.x, std::min(b.x, c.x)));
  const float low = std::max(open.y, std::min(a.y, std::min(b.y, c.y)));
  const float right = std::min(open.x + open.width, std::max(a.x, std::max(b.x, c.x)));
  const float high = std::min(open.y + open.height, std::max(a.y, std::max(b.y, c.y)));
  if (left >= right || low >= high) return;
  patches.push_back({{left, low, right - left, high - low},
                     {corners[0], corners[1], corners[2]},
                     static_cast<uint32_t>(paints.size() - 1)});
  paints.back().endPatch = patches.size();
}

// --- one point

std::optional<float> Sight::AlphaAt(const Patch& patch, Vec2 point) const {
  const Point &a = points[patch.corners[0]], &b = points[patch.corners[1]], &c = points[patch.corners[2]];
  const Vec2 u = b.place - a.place, v = c.place - a.place, to = point - a.place;
  const float second = Across(to, v) / Across(u, v), third = Across(u, to) / Across(u, v), first = 1 - second - third;
  if (first < -1e-5f || second < -1e-5f || third < -1e-5f) return std::nullopt;
  const Paint& paint = paints[patch.paint];
  const float alpha = paint.alpha * (a.alpha * first + b.alpha * second + c.alpha * third);
  if (!paint.texture || paint.texture == Font::Letters().get()) return alpha;  // a letter counts with the gaps in it
  return alpha * paint.texture->GetColor(a.uv * first + b.uv * second + c.uv * third).a;
}

template <class Wanted>
bool Sight::SeesAt(Vec2 point, Wanted wanted) const {
  // Off the seam in the middle of a rectangle, where both of its triangles would count.
  point += {0.013f, 0.029f};
  float uncovered = 0;
  int stencil = 0;
  for (const Patch& patch : patches) {
    if (!patch.area.Contains(point)) continue;
    const Paint& paint = paints[patch.paint];
    const bool isWanted = wanted(paint);
    if (!isWanted && uncovered == 0 && paint.stencil != Stencil::Write) continue;  // it lies below
    const std::optional<float> alpha = AlphaAt(patch, point);
    if (!alpha) continue;
    if (paint.stencil == Stencil::Write) stencil = paint.stencilValue;
    if (paint.stencil == (stencil == paint.stencilValue ? Stencil::Outside : Stencil::Inside)) continue;
    if (isWanted) {
      if (*alpha >= FaintestSeen) uncovered = 1;
    } else if (paint.covers) {
      uncovered *= 1 - *alpha;
    }
  }
  return uncovered > 1 - MostCovered;
}

// --- things

template <class Fits>
bool Sight::AnyPatch(Fits fits, const std::function<bool(const Patch&)>& holds) const {
  for (const Paint& paint : paints)
    if (paint.firstPatch < paint.endPatch && fits(paint))
      if (std::any_of(patches.begin() + paint.firstPatch, patches.begin() + paint.endPatch, holds)) return true;
  return false;
}

bool Sight::SeesPainting(const Component& painter) const {
  const auto isIts = [&](const Paint& paint) { return paint.painter == &painter; };
  return AnyPatch(isIts, [&](const Patch& patch) {
    const auto [a, b, c] = patch.corners;
    const Vec2 middle = (points[a].place + points[b].place + points[c].place) / 3;
    return SeesAt(middle, isIts) || SeesAt(patch.area.Center(), isIts);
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
  return SeesAt(point, [&](const Paint& paint) { return IsAtOrBelow(paint.painter, object); });
}

bool Sight::ReachesEdges() const {
  const auto isBackground = [](const Paint& paint) { return !paint.painter; };
  for (const float x : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
    for (const float y : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
      if (SeesAt({1 + x * (screen.width - 2), 1 + y * (screen.height - 2)}, isBackground)) return false;
  return true;
}

bool Sight::FindsTraceOf(const Object& object) const {
  const auto isIts = [&](const Paint& paint) { return paint.alpha > 0 && IsAtOrBelow(paint.painter, object); };
  return AnyPatch(isIts, [this](const Patch& patch) {
    return std::ranges::any_of(patch.corners, [this](uint32_t corner) { return points[corner].alpha > 0; });
  });
}

// --- texts

bool Sight::SeesLetter(Text& text, const Canvas& canvas, const Text::Letter& letter) const {
  const auto place = [&](Vec2 local) { return canvas.ToScreen(text.Owner().ToWorld(local)); };
  const Vec2 local = MiddleOfFoot(letter);
  const Vec2 up = place(local + Vec2{0, letter.size}) - place(local);
  const Vec2 along = place(local + Vec2{letter.size, 0}) - place(local);
  if (std::min(up.Length(), along.Length()) < SmallestLetter * screen.height) return false;
  // Letters lie high or low in their line, like an apostrophe and a full stop.
  const auto isIts = [&](const Paint& paint) { return paint.painter == &text; };
  return std::ranges::any_of(std::array{0.3f, 0.05f, 0.6f, -0.08f, 0.2f, 0.4f},
                             [&](float height) { return SeesAt(place(local) + up * height, isIts); });
}

bool Sight::Reads(Text& text, std::string_view words) const {
  const Canvas* canvas = Canvas::Topmost(text.Owner());
  if (!canvas) return false;
  const auto isSeen = [&](const Text::Letter* letter) {
    if (!letter->visible) return true;
    if (text.visibleLetters >= 0 && letter - text.Letters().data() >= text.visibleLetters) return false;
    return SeesLetter(text, *canvas, *letter);
  };

  std::vector<const Text::Letter*> letterOf;
  const std::string written = Spell(text, letterOf);
  for (size_t at = FindWords(written, words); at != written.npos; at = FindWords(written, words, at + 1))
    if (std::all_of(letterOf.begin() + at, letterOf.begin() + at + words.size(), isSeen)) return true;
  return false;
}

std::string Sight::Misses(Text& text) const {
  const Canvas* canvas = Canvas::Topmost(text.Owner());
  if (!canvas) return "";
  std::optional<Rect> open;  // of the list that it stands in
  if (const auto* list = text.Owner().InParents<ClipArea>()) {
    const Object::Corners corners = list->Owner().WorldCorners();
    open = Between(canvas->ToScreen(corners.bottomLeft), canvas->ToScreen(corners.topRight));
  }
  std::string missed;
  bool isSeen = false;
  size_t count = text.Letters().size();
  if (text.visibleLetters >= 0) count = std::min<size_t>(count, text.visibleLetters);
  for (const Text::Letter& letter : std::span(text.Letters()).first(count)) {
    if (!letter.visible || letter.sprite) continue;
    const Vec2 middle = canvas->ToScreen(text.Owner().ToWorld(MiddleOfFoot(letter) + Vec2{0, letter.size * 0.3f}));
    if (open && !open->Contains(middle)) continue;
    if (SeesLetter(text, *canvas, letter)) {
      isSeen = true;
    } else {
      AppendLetter(missed, letter.letter);
    }
  }
  return isSeen ? missed : "";
}

}  // namespace lumora
