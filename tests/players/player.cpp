#include "tests/players/player.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/assets/texts.h"
#include "engine/device/input.h"
#include "engine/draw/texture.h"
#include "engine/objects/scenes.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/input_field.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/loading/loading_popup.h"
#include "framework/preloader_view/preloader_view.h"
#include "framework/views/buttons.h"
#include "framework/views/look_first.h"
#include "game/game.h"
#include "modules/event_sales/event_sales.h"
#include "modules/gameplay_tutorials/tutorial_demo.h"
#include "modules/gameplay_tutorials/tutorial_popup.h"
#include "modules/simple_field/game_field_view.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/play/board_text.h"
#include "puzzle/play/game.h"
#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/panels/hud.h"
#include "puzzle/view/pre_game_boosters.h"
#include "tests/players/sight.h"
#include "tests/players/stale.h"
#include "ui/popups/fader_view.h"

namespace lumora {
namespace {

std::string IdOf(const BasePopup& popup) {
  return popup.PopupDataEntity() ? popup.PopupDataEntity()->PopupId : popup.Owner().name;
}

}  // namespace

Player::Player(Game& game) : step([&game](double seconds) { game.world.Step(seconds); }), game(game) {
  ShowTutorials(false);
}

void Player::ShowTutorials(bool show) {
  game.world.PersistentScene().container->Get<IMapTutorialsManager>()->SetTutorialEnable(show);
}

double Player::Frame() {
  step(pace());
  if (game.world.IsStartingAnew()) throw StartsAnew();
  return std::min(game.world.clock.realDelta, World::LongestStep);
}

void Player::Wait(double seconds) {
  for (double time = 0; time < seconds;) time += Frame();
}

void Player::Until(const std::function<std::string()>& complaint) {
  Sight::CloseEyes(game.world);
  double offerTime = 0;  // for which one has been in the way
  for (double time = 0, frame = 0;; time += frame) {
    const std::string amiss = complaint();
    if (amiss.empty()) return;
    if (time >= patience) throw Disappointment(amiss);
    const bool isInTheWay =
        IsInFront("TimeBonusAvailablePopup") || IsInFront("TimeBonusExtraBonus") || (closesSales && IsSaleInFront());
    offerTime = isInTheWay ? offerTime + frame : 0;
    if (offerTime > 1) SettleOffer();
    frame = std::min(Frame(), FrameTime);  // on a slow device everything takes longer
  }
}

bool Player::SettleOffer() {
  const bool isSale = IsSaleInFront(), isGift = IsInFront("TimeBonusAvailablePopup");
  if (!isSale && !isGift && !IsInFront("TimeBonusExtraBonus")) return false;
  if (!isSale && !takesGifts) return TapBeside(), true;
  const Object* const button = FindToTap(isSale ? "Close" : isGift ? "Collect" : "Ok");
  if (button) Touch(MiddleOf(*button));
  return true;
}

// --- eyes

std::vector<Text*> Player::Find(const std::string& words) const {
  std::vector<Text*> texts = game.world.All<Text>();
  std::erase_if(texts, [&](Text* text) { return FindWords(Wording(*text), words) == words.npos; });
  std::ranges::stable_partition(texts, [&](Text* text) { return Wording(*text) == words; });
  return texts;
}

std::vector<Text*> Player::Read(const std::string& term) const {
  const std::string words = game.world.Use<Texts>().Translate(term);
  std::vector<Text*> texts = Find(words);
  std::erase_if(texts, [&](Text* text) { return !Sight::Now(game.world).Reads(*text, words); });
  return texts;
}

void Player::See(const std::string& text) {
  Until([&] { return Read(text).empty() ? "the screen does not show \"" + text + '"' : ""; });
}
void Player::SeeNoMore(const std::string& text) {
  Until([&] { return Read(text).empty() ? "" : "the screen still shows \"" + text + '"'; });
}

const BasePopup* Player::Popup() const {
  const auto popups = game.world.PersistentScene().container->Find<IPopupViewManager>();
  return popups ? popups->CurrentOpenedPopup() : nullptr;
}

bool Player::IsInFront(const std::string& popupId) const { return Popup() && IdOf(*Popup()) == popupId; }

bool Player::IsSaleInFront() const { return dynamic_cast<const BaseSkinnableSalePopup*>(Popup()); }

std::string Player::Cover() const {
  // One that has just opened may not show yet.
  if (const BasePopup* popup = Popup(); popup && !popup->IsHided()) return "the popup " + IdOf(*popup) + " is open";
  std::vector<const Object*> covers;
  for (const Component* component : game.world.All<Component>())
    if (dynamic_cast<const BasePopup*>(component) || dynamic_cast<const FaderView*>(component) ||
        dynamic_cast<const PreloaderView*>(component))
      covers.push_back(&component->Owner());
  if (covers.empty()) return "";
  const Sight& sight = Sight::Now(game.world);
  for (const Object* cover : covers)
    if (sight.FindsTraceOf(*cover)) return cover->name + " lies over the scene";
  return "";
}

void Player::SeeScene(const std::string& name) {
  const auto& scenes = game.world.Use<Scenes>();
  Until([&] { return scenes.ActiveName() == name ? Cover() : "the scene is \"" + scenes.ActiveName() + '"'; });
}

void Player::SeeNothingStale() {
  Until([&] { return FindStale(game); });
}

void Player::Hear(const std::string& track) {
  Until([&] {
    const std::string heard = HeardBeside(game, track);
    return heard == track ? "" : "what is heard is \"" + heard + '"';
  });
}

void Player::SeePopup(const std::string& id) {
  Until([&]() -> std::string {
    const BasePopup* popup = Popup();
    if (!popup) return "there is no popup";
    if (IdOf(*popup) != id) return "the popup in front is " + IdOf(*popup);
    const Sight& sight = Sight::Now(game.world);
    for (const Graphic* graphic : popup->Owner().All<Graphic>())
      if (!graphic->Owner().Get<FaderView>() && sight.Sees(*graphic)) return "";
    return "the popup is open, but cannot be seen";
  });
  Wait(0.5);  // it comes in
  Until([&]() -> std::string {
    if (!Popup()) return "";
    const Sight& sight = Sight::Now(game.world);
    for (Text* text : Popup()->Owner().All<Text>())
      if (const std::string missed = sight.Misses(*text); !missed.empty())
        return "\"" + missed + "\" is hidden of \"" + Wording(*text) + '"';
    return "";
  });
}

void Player::SeeNoPopup() {
  Until([&] { return Cover(); });
}

void Player::SeeLoadingScreen(const std::string& name) {
  Until([&]() -> std::string {
    const auto* const popup = game.world.First<LoadingPopup>();
    if (!popup) return "there is no loading screen";
    for (const Graphic* graphic : popup->Owner().All<Graphic>())
      for (const Object* object = &graphic->Owner(); object; object = object->Parent())
        if (object->name.starts_with(name) && Sight::Now(game.world).Sees(*graphic)) return "";
    return "it does not show";
  });
}

void Player::SeePicture(int width, int height) {
  Until([&]() -> std::string {
    for (const Image* image : game.world.All<Image>())
      if (image->Shown() && image->Shown()->PixelSize() == Vec2(width, height) && Sight::Now(game.world).Sees(*image))
        return "";
    return "none of this size shows";
  });
}

void Player::SeeSwitch(const std::string& name, bool on) {
  Until([&]() -> std::string {
    for (const Toggle* toggle : game.world.All<Toggle>()) {
      if (toggle->Owner().name != name || !Sight::Now(game.world).Sees(toggle->Owner())) continue;
      const auto* const mark = dynamic_cast<const Graphic*>(toggle->mark.Get());
      return (mark && Sight::Now(game.world).Sees(*mark)) == on ? "" : "the switch " + name + " shows the opposite";
    }
    return "there is no switch " + name;
  });
}

void Player::SeeMovesLeft(int moves) {
  Until([&]() -> std::string {
    const auto* counter = game.world.First<MovesCounter>();
    const Object* const place = counter ? counter->MovesTextTransform() : nullptr;
    Text* const text = place ? place->Get<Text>() : nullptr;
    if (!text) return "there is no counter of moves";
    const std::string shown = Wording(*text);
    if (shown != std::to_string(moves)) return "the counter of moves shows " + shown;
    return Sight::Now(game.world).Reads(*text, shown) ? "" : "the counter of moves cannot be seen";
  });
}

void Player::SeeTheEnd() {
  Until([&] { return game.world.IsQuitting() ? "" : "the program goes on"; });
}

// --- the finger

Vec2 Player::MiddleOf(const Object& widget) {
  const Object::Corners corners = widget.WorldCorners();
  return Canvas::Topmost(widget)->ToScreen((corners.bottomLeft + corners.topRight) * 0.5f);
}

void Player::TapHighestNumber() {
  SeeScene("GameScene");
  int highest = 0;
  for (const auto* cell : game.world.All<GameCellComponent>()) highest = std::max(highest, cell->Entity().Value);
  Tap(std::to_string(highest));
}

void Player::Type(const std::string& text) {
  Until([&] { return dynamic_cast<InputField*>(game.world.Use<Ui>().Focused()) ? "" : "nothing waits for a text"; });
  game.world.Use<Input>().Type(text);
  Wait(0.1);
}

void Player::LookFirst() {
  Until([&] { return game.world.First<FirstLook>() ? "what has come up is still new" : ""; });
}

void Player::TapBeside() {
  LookFirst();
  Touch({1, game.world.Use<Drawing>().ScreenSize().y / 2});
}

void Player::Touch(Vec2 position, double seconds) {
  Input& input = game.world.Use<Input>();
  input.TouchDown(0, position);
  Wait(seconds);
  input.TouchUp(0, position);
  Wait(0.05);
}

void Player::Drag(Vec2 from, Vec2 to, double restingSeconds) {
  constexpr double Seconds = 0.25;
  Input& input = game.world.Use<Input>();
  input.TouchDown(0, from);
  for (double time = 0; time < Seconds;) {
    time += Frame();
    input.TouchMove(0, Lerp(from, to, static_cast<float>(std::min(time / Seconds, 1.0))));
  }
  Wait(restingSeconds);
  input.TouchUp(0, to);
  Wait(0.2);
}

const Control* Player::ControlAt(Vec2 position) const {
  const Ui& ui = game.world.Use<Ui>();
  const Vec2 screen = game.world.Use<Drawing>().ScreenSize();
  if (!ui.isEnabled || !Rect{0, 0, screen.x, screen.y}.Contains(position)) return nullptr;
  const std::vector<UiHit> hits = ui.HitsAt(position);
  if (hits.empty() || game.world.Use<Drawing>().IsComing(*hits[0].object)) return nullptr;
  const Control* control = hits[0].object->InParents<Control>();
  return control && control->IsWorking() && control->CanInteract() ? control : nullptr;
}

template <class Fits>
const Object* Player::FindReached(const std::string& what, Fits fits) const {
  const auto isReached = [this](const Object& object) {
    const Control* control = object.InParents<Control>();
    return control && Canvas::Topmost(object) && ControlAt(MiddleOf(object)) == control;
  };
  const std::string words = game.world.Use<Texts>().Translate(what);
  for (Text* text : Find(words))
    if (isReached(text->Owner()) && fits(text->Owner(), text)) return &text->Owner();
  for (const Control* control : game.world.All<Control>())
    if (const Object& object = control->Owner(); object.name == what && isReached(object) && fits(object, nullptr))
      return &object;
  return nullptr;
}

const Object* Player::FindToTap(const std::string& what) const {
  const std::string words = game.world.Use<Texts>().Translate(what);
  return FindReached(what, [&](const Object& object, Text* text) {
    const Sight& sight = Sight::Now(game.world);
    return text ? sight.Reads(*text, words) : sight.Sees(object);
  });
}

std::vector<Player::Target> Player::Targets() const {
  const auto pathOf = [](const Object& object) {
    std::string path = object.name;
    for (const Object* above = object.Parent(); above; above = above->Parent()) path = above->name + '/' + path;
    return path;
  };
  std::vector<Target> targets;
  for (const Control* control : game.world.All<Control>())
    if (const Object& object = control->Owner(); object.HasRect() && Canvas::Topmost(object))
      if (const Vec2 place = MiddleOf(object); ControlAt(place) == control) targets.push_back({pathOf(object), place});
  const Vec2 screen = game.world.Use<Drawing>().ScreenSize();
  for (const SimpleButton* button : game.world.All<SimpleButton>()) {
    const Vec2 place = Camera::Main(game.world)->WorldToScreen(button->Owner().Position());
    if (Rect{0, 0, screen.x, screen.y}.Contains(place) && game.world.Use<Ui>().HitsAt(place).empty())
      targets.push_back({pathOf(button->Owner()), place});
  }
  return targets;
}

void Player::Tap(const std::string& what) { Touch(PlaceToTap(what)); }

void Player::CannotTap(const std::string& what) {
  Until([&] { return FindToTap(what) ? "\"" + what + "\" can be pressed" : ""; });
}

Vec2 Player::PlaceToTap(const std::string& what) {
  const Object* target = nullptr;
  std::map<const Object*, Vec3> last;  // the corners of all that could be meant
  Until([&]() -> std::string {
    std::map<const Object*, Vec3> now;
    FindReached(what, [&](const Object& object, Text*) {
      now[&object] = object.WorldCorners().topRight;
      return false;
    });
    const auto before = std::exchange(last, now);
    const auto rests = [&](const auto& one) { return std::ranges::find(before, one) != before.end(); };
    const bool isWorthALook = now.empty() || std::ranges::any_of(now, rests);
    target = isWorthALook ? FindToTap(what) : nullptr;
    if (isWorthALook && !target) return "no \"" + what + "\" is seen where a finger could press it";
    return target && rests(*now.find(target)) ? "" : "it does not hold still";
  });
  return MiddleOf(*target);
}

// --- the board

Match3Controller* Player::BoardAtRest() const {
  if (!board || !board->Owner().IsActive()) board = Match3Controller::Find(game.world);  // goes through all objects
  return board && !board->CoreIsBusy() && !board->LevelHasEnded() ? board.Get() : nullptr;
}

std::string Player::LookAtBoard() {
  Until([&] { return BoardAtRest() && !BoardAtRest()->ReplayGoesOn() ? "" : "no board waits for a move"; });
  puzzle::Match3Core& core = BoardAtRest()->GetCore();
  return puzzle::BoardText(core.GameBoard(), false) + std::to_string(core.Fingerprint()) + '\n';
}

void Player::SeeWholeBoard() {
  Until([&]() -> std::string {
    const Match3Controller* const board = Match3Controller::Find(game.world);
    if (!board) return "there is no board";
    const auto& view = dynamic_cast<const IAnimatableView&>(*board->FieldMediator());
    const Sight& sight = Sight::Now(game.world);
    for (const Match3SlotView* slot : view.FieldLayer().All<Match3SlotView>()) {
      const Vec2 corner = slot->GetSprite()->Size() * 0.45f;
      for (const Vec2 spot : {Vec2(), corner, -corner, Vec2(corner.x, -corner.y), Vec2(-corner.x, corner.y)})
        if (const Vec2 place = Camera::Main(game.world)->WorldToScreen(slot->Owner().ToWorld(spot));
            !slot->IsEmpty && !sight.Sees(view.FieldLayer(), place))
          return slot->Owner().name + " is hidden";
    }
    return "";
  });
}

void Player::SeeOnBoard(const std::string& part) {
  const std::string board = LookAtBoard();
  if (board.find(part) == board.npos) throw Disappointment("there is no \"" + part + "\" on the board\n" + board);
}

void Player::StepThroughMove() {
  const puzzle::Match3Core& core = Match3Controller::Find(game.world)->GetCore();
  const auto rests = [&] { return core.State() == puzzle::CoreState::Stepping; };
  const Vec2 step = (See("Step"), MiddleOf(Read("Step").front()->Owner()));
  do {
    Touch(step);
    Until([&] { return rests() || BoardAtRest() ? "" : "the move neither rests nor ends"; });
  } while (rests());
}

void Player::TapCell(int column, int row) {
  Vec2 position;
  Until([&]() -> std::string {
    const Match3Controller* board = BoardAtRest();
    if (!board) return "no board waits for a move";
    const auto& view = dynamic_cast<const IAnimatableView&>(*board->FieldMediator());
    const Match3SlotView* const slot = view.GetSlotViewByCoord(column, row);
    if (!slot) return "the board has no such cell";
    position = Camera::Main(game.world)->WorldToScreen(view.SlotPositionToWorldPosition({column, row}));
    const std::vector<UiHit> hits = game.world.Use<Ui>().HitsAt(position);
    if (!hits.empty()) return hits[0].object->name + " would get the tap";
    const Object& shown = slot->Chip ? slot->Chip->Owner() : slot->Owner();
    const Sight& sight = Sight::Now(game.world);
    const Vec3 offMiddle = view.SlotPositionToWorldPosition({column, row}) + Vec3{0, -0.25f, 0};  // through a net
    const bool isSeen =
        sight.Sees(shown, position) || sight.Sees(shown, Camera::Main(game.world)->WorldToScreen(offMiddle));
    return isSeen ? "" : "what stands in the cell cannot be seen";
  });
  Touch(position);
}

void Player::PressBooster(const std::string& name) {
  Until([&] { return BoardAtRest() ? "" : "no board waits for a move"; });
  Tap(name);
}

void Player::MissBooster(const std::string& name) {
  Until([&] { return BoardAtRest() ? Cover() : "no board waits for a move"; });
  if (FindToTap(name)) throw Disappointment("it can be pressed");
}

void Player::WatchTutorial(int passes) {
  for (int pass = 1; pass <= passes; ++pass) {
    Until([&]() -> std::string {
      const TutorialDemo* demo = game.world.First<TutorialDemo>();
      if (!demo || demo->Passes() < pass) return "the tutorial's board does not get through its script";
      const Sight& sight = Sight::Now(game.world);
      for (const RawImage* image : game.world.All<RawImage>())
        if (image->texture == demo->Picture() && sight.Sees(*image)) return "";
      return "the tutorial's board cannot be seen";
    });
  }
}

namespace {

int AmountToCollect(const puzzle::Match3GameBoard& board) {
  int amount = 0;
  for (const auto& goal : board.Level.QuestTargets)
    if (const auto* counting = dynamic_cast<const puzzle::GameBoardCollectableTarget*>(goal.get()))
      amount += std::max(0, counting->TargetAmount - counting->CurrentAmount());
  return amount;
}

// The smallest group; one that a goal collects, or one that none does, comes first.
puzzle::Move PoorestMove(const puzzle::Match3GameBoard& board, bool isForGoals) {
  const auto worth = [&](const puzzle::Move& move) {
    const bool isWanted = std::ranges::any_of(board.Level.QuestTargets, [&](const auto& goal) {
      return !goal->IsComplete() && goal->CollectedColour() == move.colour;
    });
    return move.size ? move.size + 100 * (isWanted != isForGoals) : 1000;
  };
  const std::vector<puzzle::Move> moves = puzzle::Moves(board);
  return *std::ranges::min_element(moves, {}, worth);
}

}  // namespace

const char* Player::WayIntoLevel() const {
  if (dynamic_cast<const OndrelleGameplayTutorialPopupView*>(Popup())) return "Got it!";
  return dynamic_cast<const PregameBoosterPopup*>(Popup()) ? "Play" : nullptr;
}

void Player::Play(Skill skill, int moves) {
  Until([&] { return WayIntoLevel() ? "" : Cover(); });  // such as the loading screen
  for (int taps = 0; taps != moves; ++taps) {
    Until([&] { return Popup() || BoardAtRest() ? "" : "no board waits for a move"; });
    while (const char* button = WayIntoLevel()) {
      const BasePopup* const popup = Popup();
      Tap(button);
      Until([&] { return Popup() != popup && (Popup() || BoardAtRest()) ? "" : "the level does not begin"; });
    }
    if (Popup()) return;
    puzzle::Match3Core& core = BoardAtRest()->GetCore();
    Vec2Int cell = puzzle::AttentivePlayer(core.GameBoard());
    if (skill == Skill::Hopeless) {
      const bool hasMore = moves < 0 && core.Manager<puzzle::MovesCounterManager>().MovesAmount > 1;
      const puzzle::Move poor = PoorestMove(core.GameBoard(), hasMore);
      if (hasMore && poor.size >= AmountToCollect(core.GameBoard())) {
        BoardAtRest()->ApplyAction(std::make_shared<puzzle::SetMovesAction>(1));
        continue;
      }
      cell = poor.cell;
    }
    TapCell(cell.X, cell.Y);
  }
}

}  // namespace lumora
