#include "tests/player.h"

#include <algorithm>
#include <utility>

#include "engine/device/input.h"
#include "engine/draw/draw.h"
#include "engine/objects/scenes.h"
#include "engine/services/container.h"
#include "engine/widgets/widgets.h"
#include "framework/contracts/popups.h"
#include "game/game.h"
#include "puzzle/play/game.h"
#include "puzzle/view/hud.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {
namespace {

Vec2 MiddleOf(const Object& object) {
  const Object::Corners corners = object.WorldCorners();
  const Vec3 middle = (corners.bottomLeft + corners.topRight) * 0.5f;
  return Canvas::Topmost(object)->ToScreen(middle);
}

bool IsVisible(const Graphic& graphic, Vec2 screen) {
  float alpha = graphic.color.a;
  for (const Object* object = &graphic.Owner(); object; object = object->Parent())
    if (const auto* group = object->Get<CanvasGroup>()) alpha *= group->alpha;
  if (alpha < 0.1f || !Canvas::Topmost(graphic.Owner())) return false;
  const Vec2 at = MiddleOf(graphic.Owner());
  return at.x > 0 && at.y > 0 && at.x < screen.x && at.y < screen.y;
}

// Without tags such as <b>.
std::string Plain(const std::string& text) {
  std::string plain;
  bool inTag = false;
  for (const char letter : text) {
    inTag |= letter == '<';
    if (!inTag) plain += letter;
    inTag &= letter != '>';
  }
  return plain;
}

}  // namespace

void Player::Wait(double seconds) {
  for (double time = 0; time < seconds; time += FrameTime) game.world.Step(FrameTime);
}

void Player::Until(const std::string& awaited, const std::function<bool()>& happened) {
  for (double time = 0; time < Patience; time += FrameTime) {
    if (happened()) return;
    game.world.Step(FrameTime);
  }
  throw Disappointment(awaited);
}

const Text* Player::Find(const std::string& text) const {
  const Vec2 screen = game.world.Use<Drawing>().ScreenSize();
  const Text* found = nullptr;
  for (const Text* shown : game.world.All<Text>()) {
    const std::string plain = Plain(shown->text);
    if (plain.find(text) == plain.npos || !shown->IsWorking() || !IsVisible(*shown, screen)) continue;
    if (plain == text) return shown;
    if (!found) found = shown;
  }
  return found;
}

void Player::See(const std::string& text) {
  Until("the screen does not show \"" + text + '"', [&] { return Find(text) != nullptr; });
}
void Player::SeeNoMore(const std::string& text) {
  Until("the screen still shows \"" + text + '"', [&] { return Find(text) == nullptr; });
}

void Player::SeeScene(const std::string& name) {
  const auto& scenes = game.world.Use<Scenes>();
  Until("this is not the scene", [&] { return scenes.ActiveName() == name; });
}

std::string Player::Popup() const {
  const auto popups = game.world.PersistentScene().container->Find<IPopupViewManager>();
  const BasePopup* const popup = popups ? popups->CurrentOpenedPopup() : nullptr;
  return popup && popup->PopupDataEntity() ? popup->PopupDataEntity()->PopupId : "";
}
void Player::SeePopup(const std::string& id) {
  Until("there is no popup " + id, [&] { return Popup() == id; });
  Wait(0.5);  // it comes in
}
void Player::SeeNoPopup() {
  Until("there still is a popup", [&] { return Popup().empty(); });
}

void Player::SeeMovesLeft(int moves) {
  std::string shown = "nothing";
  const auto fits = [&] {
    const auto* counter = game.world.First<MovesCounter>();
    const Object* const place = counter ? counter->MovesTextTransform() : nullptr;
    if (const Text* text = place ? place->Get<Text>() : nullptr) shown = text->text;
    return shown == std::to_string(moves);
  };
  try {
    Until("", fits);
  } catch (const Disappointment&) {
    throw Disappointment("the counter of moves shows " + shown);
  }
}

void Player::Touch(Vec2 position) {
  Input& input = game.world.Use<Input>();
  input.TouchDown(0, position);
  Wait(0.05);
  input.TouchUp(0, position);
  Wait(0.05);
}

void Player::Tap(const std::string& what) {
  const Object* target = nullptr;
  Vec3 lastCorner;
  Until("there is no \"" + what + "\" that could be tapped", [&] {
    const Text* const text = Find(what);
    target = text ? &text->Owner() : nullptr;
    for (const Control* control : game.world.All<Control>())
      if (!target && control->Owner().name == what && control->IsWorking()) target = &control->Owner();
    if (!target) return false;
    const Vec3 corner = target->WorldCorners().topRight;
    if (corner != std::exchange(lastCorner, corner)) return false;  // it still comes in
    // What lies in front of it gets the tap: an opening popup, a loading screen.
    const auto hits = game.world.Use<Ui>().HitsAt(MiddleOf(*target));
    const auto* control = target->InParents<Control>();
    return control && control->CanInteract() && !hits.empty() && hits[0].object->InParents<Control>() == control;
  });
  Touch(MiddleOf(*target));
}

Match3Controller& Player::Board() {
  Match3Controller* board = nullptr;
  Until("there is no board at rest", [&] {
    board = game.world.First<Match3Controller>();
    return board && !board->CoreIsBusy();
  });
  return *board;
}

void Player::TapCell(int column, int row) {
  SeeNoPopup();
  const auto* view = dynamic_cast<IAnimatableView*>(Board().FieldMediator());
  const Camera* camera = Camera::Main(game.world);
  Touch(camera->WorldToScreen(view->SlotPositionToWorldPosition({column, row})));
}

void Player::Play(Skill skill, int moves) {
  SeeNoPopup();  // such as the loading screen
  for (int taps = 0; taps != moves; ++taps) {
    Until("the board does not come to rest", [&] {
      const auto* board = game.world.First<Match3Controller>();
      return !Popup().empty() || (board && !board->CoreIsBusy());
    });
    if (!Popup().empty()) return;
    puzzle::Match3GameBoard& board = Board().GetCore().GameBoard();
    Vec2Int cell = puzzle::GreedyPlayer(board);
    if (skill == Skill::Hopeless) {
      const std::vector<puzzle::Move> choice = puzzle::Moves(board);
      cell = std::ranges::min_element(choice, {}, [](const auto& move) { return move.size ? move.size : 100; })->cell;
    }
    TapCell(cell.X, cell.Y);
  }
}

}  // namespace lumora
