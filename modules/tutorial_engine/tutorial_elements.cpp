#include "modules/tutorial_engine/tutorial_elements.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/device/input.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "framework/views/look_first.h"
#include "modules/tutorial_engine/tutorial_steps.h"

namespace lumora {

void MapTutorialCanvas::Update() {
  for (const Touch& touch : std::vector(GetWorld().Use<Input>().Touches()))
    if (touch.phase == TouchPhase::Ended && !GetWorld().First<FirstLook>()) OnClick.Fire(touch.position);
}

// --- elements

void MapTutorialBehaviourElement::Place(std::unique_ptr<BaseElementPlacementHandler> handler) {
  placement = std::move(handler);
  UpdatePosition();
}

void MapTutorialBehaviourElement::UpdatePosition() {
  const auto point = placement->GetPosition();
  const BaseElementPlacement& values = placement->Placement();
  Owner().SetPosition(point ? *point : Vec2());
  Owner().SetRotation(Quaternion::FromEuler({0, 0, point ? values.ZRotation : 0}));
  if (values.OffsetInPixels != Vec2() && Owner().HasRect())
    Owner().SetAnchoredPosition(Owner().GetPlace().position + values.OffsetInPixels);
}

void MapTutorialAnimatorElement::Describe(Fields& fields) {
  MapTutorialBehaviourElement::Describe(fields);
  fields("animator", animator);
}

void MapTutorialAnimatorElement::CheckContent(ContentCheck& check) const {
  if (!animator || !animator->HasState("Open", 0) || !animator->HasState("Close", 0))
    check.Refuse(*this, "an animator with the states \"Open\" and \"Close\" is needed");
}

void MapTutorialAnimatorElement::InvokeAfterAnimation(AnimatorId state, Callback callback) {
  if (!animator || !animator->HasState(state, 0)) return Call(callback);
  animator->Play(state, 0);
  Run([this, state, callback]() -> Routine {
    do co_await NextFrame();
    while (animator && animator->State().Is(state) && animator->State().time < 1);
    Call(callback);
  });
}

void MapTutorialFrame::Describe(Fields& fields) {
  MapTutorialAnimatorElement::Describe(fields);
  fields("margin", margin);
}

void MapTutorialFrame::UpdatePosition() {
  MapTutorialAnimatorElement::UpdatePosition();
  const auto target = placement->Target();
  if (!target || target->width <= 0) return;
  const float scale = Owner().Parent()->WorldScale().x;
  Owner().SetSize(target->Size() / scale + Vec2(2 * margin, 2 * margin));
}

void MapTutorialSpeech::Describe(Fields& fields) {
  MapTutorialAnimatorElement::Describe(fields);
  fields("distance", distance);
}

void MapTutorialSpeech::UpdatePosition() {
  MapTutorialAnimatorElement::UpdatePosition();
  const float scale = Owner().Parent()->WorldScale().x, screen = GetWorld().Use<Drawing>().ScreenSize().y;
  const auto placeOf = [](const Object& object) { return PlaceOnScreen(object).value_or(Rect()); };
  const Rect own = placeOf(Owner());
  float bottom = own.y;
  for (const MapTutorialFrame* frame : Owner().Parent()->All<MapTutorialFrame>()) {
    const Rect held = placeOf(frame->Owner()).Grown(distance * scale);
    const bool isRoomAbove = screen - held.Max().y > held.y;
    if (own.Overlaps(held)) bottom = isRoomAbove ? held.Max().y : held.y - own.height;
  }
  bottom = std::max(std::min(bottom, screen - own.height), 0.f);
  Owner().SetPosition(Owner().Position() + Vec3(0, bottom - own.y));
}

// --- the shade

void WindowShade::Describe(Fields& fields) {
  Graphic::Describe(fields);
  fields("radius", radius);
  fields("softness", softness);
}

void WindowShade::Draw(DrawList& list, const Color& shade, float) {
  constexpr int Steps = 8;          // of each corner
  constexpr float FarAway = 10000;  // beyond any screen
  const Rect window = Owner().GetRect();
  const float round = std::min({radius, window.width / 2, window.height / 2});
  const Rect middles = window.Grown(-round);  // of the corners' circles
  const Pixel clear = Pixel::Of(shade.WithAlpha(0)), dark = Pixel::Of(shade);

  std::vector<Vertex> vertices;
  for (int corner = 0; corner < 4; ++corner) {
    const bool isRight = corner == 0 || corner == 3, isUpper = corner < 2;
    const Vec2 middle{isRight ? middles.Max().x : middles.x, isUpper ? middles.Max().y : middles.y};
    for (int step = 0; step <= Steps; ++step) {
      const float angle = (corner + float(step) / Steps) * Pi / 2;
      const Vec2 way{std::cos(angle), std::sin(angle)};
      const auto add = [&](float distance, Pixel color) {
        vertices.push_back({Owner().ToWorld(middle + way * distance), {}, color});
      };
      add(round, clear), add(round + softness, dark), add(FarAway, dark);
    }
  }
  std::vector<uint32_t> indices;
  const auto count = static_cast<uint32_t>(vertices.size());
  for (uint32_t at = 0; at < count; at += 3)
    for (uint32_t ring = 0; ring < 2; ++ring) {
      const uint32_t a = at + ring, b = (at + 3) % count + ring;
      indices.insert(indices.end(), {a, a + 1, b, b, a + 1, b + 1});
    }
  list.Use(nullptr, material.get());
  list.Add(vertices, indices);
}

}  // namespace lumora
