#include "tests/board/jump_watch.h"

#include "engine/draw/renderers.h"
#include "puzzle/view/board/field_view.h"

namespace lumora {

JumpWatch::JumpWatch(TestBoard& board) : board(board), frames(board.world.On(Phase::Input, [this] { Look(); })) {}

void JumpWatch::Look() {
  constexpr float Faint = 0.3f, Cell = 1;
  const bool isLong = board.world.clock.delta > 1.5 * TestBoard::Frame;  // in which all go far
  const auto* field = board.world.First<Match3FieldView>();
  if (isLong || !field) return pictures.clear();
  std::map<int, Seen> now;
  for (SpriteRenderer* picture : field->Owner().All<SpriteRenderer>()) {
    const Rect bounds = picture->Bounds();
    if (!picture->sprite || picture->color.a < Faint || std::min(bounds.width, bounds.height) < Faint) continue;
    const Vec2 place = bounds.Center();
    const auto before = pictures.find(picture->Owner().Id());
    const float way = before == pictures.end() ? 0 : (place - before->second.place).Length();
    if (before != pictures.end() && way > before->second.way + Cell)
      faults.push_back(picture->sprite->name + " jumps by " + std::to_string(way) + " cells");
    now[picture->Owner().Id()] = {place, way};
  }
  pictures = std::move(now);
}

}  // namespace lumora
