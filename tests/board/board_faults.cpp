/*
 * Finds where a test board looks different from what its rules hold, and says so in readable
 * lines. AtRest compares the piece of each cell with its view, as they are at that moment.
 * AfterAllEffects lets the clock run on, gathers the names of pictures and the texts seen in each
 * cell, builds views of the same pieces on a second board, the easel, and reports where the two
 * lists differ. It adds the faults at rest, views left over and wrong goals. The easel is emptied
 * cell by cell before each building, so the check can be repeated during a level.
 */
#include "tests/board/board_faults.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/draw/renderers.h"
#include "engine/widgets/text.h"
#include "puzzle/animations/board/hints.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/constants.h"
#include "puzzle/level/document.h"
#include "puzzle/pieces/magic/dragon.h"
#include "puzzle/pieces/magic/magic_mirror.h"
#include "puzzle/pieces/magic/torch.h"
#include "puzzle/pieces/obstacles/drop_piece.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {
namespace {

// What shows of it, if anything. The marks that promise a bonus come from the rules' groups, not from the pieces.
std::string LookOf(Object& object) {
  // Serves as a limit for both opacity and width: a picture at 4 % opacity or 0.04 units wide
  // counts as not seen.
  constexpr float Faint = 0.05f;
  if (object.name == "Indicator") return "";
  // A visible text stands for its object by its words, so a wrong count shows up as a difference.
  // A faint or disabled text falls through to the picture.
  if (const auto* text = object.Get<Text>(); text && text->IsEnabled() && text->color.a > Faint) return text->text;
  const auto* picture = object.Get<SpriteRenderer>();
  if (!picture || !picture->IsEnabled() || !picture->sprite || picture->color.a <= Faint) return "";
  return picture->Bounds().width > Faint ? picture->sprite->name : "";
}

// All that is seen below `object`, under the cell in which its view stands.
void AddLooks(Object& object, const Object& field, std::string cell, BoardFaults::Looks& looks) {
  // What hangs below an inactive object is not seen either, so the whole branch is left out.
  if (!object.IsActive()) return;
  // Only a pooled view sets the cell. Its parts inherit it, even if they are shifted or moving
  // within the view, and since the cell is passed by value, the next sibling is not affected.
  if (object.Get<IPoolable>()) {
    // A view at (1.5, 2) gets the key of (3, 4). Rounding lets 1.4999 end in the same cell as 1.5.
    const Vec3 halfCells = field.ToLocal(object.Position()) * 2;  // the middles lie on whole or half units
    cell = Vec2Int{int(std::lround(halfCells.x)), int(std::lround(halfCells.y))}.ToString();
  }
  if (std::string look = LookOf(object); !look.empty()) looks[cell].push_back(std::move(look));
  object.ForEachChild([&](Object& child) { AddLooks(child, field, cell, looks); });
}

// Both layers are measured from the field layer, so an effect and the piece below it share a key.
BoardFaults::Looks LooksNow(const Match3FieldMediator& field) {
  BoardFaults::Looks looks;
  for (Object* layer : {&field.FieldLayer(), &field.EffectLayer()}) AddLooks(*layer, field.FieldLayer(), "", looks);
  // The set algorithms used on these lists need them sorted. It also makes the order of children
  // irrelevant, while duplicates stay: two equal pictures against one are still a difference.
  for (auto& [cell, pictures] : looks) std::ranges::sort(pictures);
  return looks;
}

// Goes in steps of a tenth of a second, so 3.5 seconds take about 35 steps rather than one jump
// that effects would have to survive.
void Hurry(TestBoard& board, double seconds) {
  for (const double end = board.world.clock.now + seconds; board.world.clock.now < end;) board.Step(0.1);
}

// Once the last effect is over. What only flickers, as the wings of a resting bee do, does not count.
BoardFaults::Looks LastingLooks(TestBoard& board) {
  constexpr double LongestEffect = 3.5, LongestFlicker = 0.5;
  Hurry(board, LongestEffect);
  // Two looks half a second apart are intersected: a picture seen in only one of them flickers and
  // is dropped.
  BoardFaults::Looks before = LooksNow(board.Field()), lasting;
  Hurry(board, LongestFlicker);
  // Reading `before` by a cell that it lacks adds an empty list, so a picture that appears only in
  // the second look is dropped too.
  for (const auto& [cell, looks] : LooksNow(board.Field()))
    std::ranges::set_intersection(looks, before[cell], std::back_inserter(lasting[cell]));
  return lasting;
}

// A level begins with no torch lit, no mirror awake and no dragon in the air, and the rules don't say which picture a
// drop piece has.
void AddWhatBuildersLeaveOut(const puzzle::Match3Chip& chip, const ViewCache& views, const ChipViewContainer* shown) {
  if (const auto* torch = chip.GetComponent<puzzle::TorchComponent>(); torch && torch->IsActivated)
    views.GetView<TorchView>()->PlayFire();
  if (const auto* mirror = chip.GetComponent<puzzle::MagicMirrorComponent>(); mirror && mirror->IsActive()) {
    // The mirror's target and strength are read from the rules, as a mirror may have changed both
    // since it woke.
    views.GetView<MagicMirrorView>()->Activate(mirror->CurrentTarget());
    views.GetView<MagicMirrorView>()->SetInitialCounter(mirror->Strength);
  }
  if (const auto* dragon = chip.GetComponent<puzzle::DragonComponent>(); dragon && !dragon->IsGuarded)
    views.GetView<DragonView>()->PlayTakeoff();
  // The index comes from the tested board, so it is not itself compared. `shown` is null if that
  // board has no view for the piece; AtRest reports that.
  const auto* present = shown ? shown->ViewCache.GetView<DropPieceView>() : nullptr;
  if (auto* own = views.GetView<DropPieceView>(); own && present) own->SetSpriteIndex(present->SpriteIndex());
}

}  // namespace

BoardFaults::BoardFaults(TestBoard& board)
    : board(board), easel(TestBoard::WithContent(puzzle::CopyLevel(*board.container->Get<puzzle::Match3Level>()))) {
  // The easel has a copy of the level, and has to finish its own start before its views are
  // replaced.
  easel.Rest();
  // Nobody taps on the easel while its clock runs for seconds. A hint there would add looks that
  // the pieces themselves don't have.
  easel.world.Destroy(*easel.controller->Owner().Get<HintGiver>());
}

// --- at rest

std::vector<std::string> BoardFaults::AtRest() {
  std::vector<std::string> faults;
  const Vec2Int size = board.Field().FieldSize();
  for (int x = 0; x < size.X; ++x) {
    for (int y = 0; y < size.Y; ++y) {
      // A place without a slot is treated like an empty one: a view found there is a fault.
      const puzzle::Match3Slot* slot = board.Board()(x, y);
      const ChipViewContainer* view = board.Field().GetSlotViewByCoord(x, y)->Chip.Get();
      const std::string fault = FaultOf(slot ? slot->Chip() : nullptr, view, {x, y});
      if (!fault.empty()) faults.push_back("cell " + Vec2Int{x, y}.ToString() + ": " + fault);
    }
  }
  return faults;
}

// Gives the first fault found, or an empty string. The order matters: the checks for null come
// first, since all later ones read both the piece and its view.
std::string BoardFaults::FaultOf(const puzzle::Match3Chip* chip, const ChipViewContainer* view, Vec2Int cell) {
  if (!chip) return view ? "shows piece " + std::to_string(view->ChipId) + " where none is" : "";
  if (!view) return "does not show piece " + std::to_string(chip->ChipId);
  if (view->ChipId != chip->ChipId)
    return "shows piece " + std::to_string(view->ChipId) + ", not " + std::to_string(chip->ChipId);
  // The tolerance of 0.01 units leaves room for rounding, not for a piece that is still falling.
  if (const float off = Off(*view, cell); off > 0.01f)
    return "the piece lies beside its place by " + std::to_string(off);

  // Only regular pieces have a colour and a mark to compare; for others the check ends here.
  const auto* piece = view->ViewCache.GetView<RegularPieceView>();
  if (!piece) return "";
  const auto* colour = chip->GetComponent<puzzle::ColorPieceMatchingComponent>();
  if (!colour || piece->ColorID() != colour->MatchingType) return "the piece has a wrong colour";
  if (!piece->Owner().IsActive()) return "the piece is switched off";
  // A piece without a group promises nothing. Otherwise the size of the group decides, and the
  // mark must have a sprite exactly when that size earns a bonus. This is the mark that LookOf
  // leaves out.
  const puzzle::Group* group = chip->Slot()->CurrentGroup;
  const Object* mark = piece->Owner().FindChild("Base/Indicator");
  const bool promisesBonus =
      group && board.Board().Constants.BonusOf(int(group->Slots.size())) != puzzle::GroupBonus::None;
  if (mark && promisesBonus != (mark->Get<SpriteRenderer>()->sprite != nullptr))
    return promisesBonus ? "the piece does not promise a bonus" : "the piece promises a bonus that will not come";
  return "";
}

float BoardFaults::Off(const ChipViewContainer& view, Vec2Int cell) {
  return (view.Owner().Position() - board.Field().SlotPositionToWorldPosition(cell)).Length();
}

// --- after all effects

std::vector<std::string> BoardFaults::AfterAllEffects() {
  // The tested board must come to rest first: the new board is built from its pieces as they are
  // after that wait, and AtRest looks at the same state.
  Looks shown = LastingLooks(board), wanted = LooksOfANewBoard();
  std::vector<std::string> faults = AtRest();
  // Adds an empty list for each cell seen only on the tested board; otherwise the loop below would
  // miss pictures where there should be none.
  for (const auto& [cell, looks] : shown) wanted[cell];
  for (const auto& [cell, looks] : wanted) {
    std::vector<std::string> extra, missing;
    // With [a, b] shown and [a, c] wanted, the extra is b and the missing is c, so the line reads
    // "shows [b] for [c]".
    std::ranges::set_difference(shown[cell], looks, std::back_inserter(extra));
    std::ranges::set_difference(looks, shown[cell], std::back_inserter(missing));
    if (shown[cell] != looks)
      faults.push_back("at " + cell + " half cells from the middle: shows [" + Join(extra, ", ") + "] for [" +
                       Join(missing, ", ") + "]");
  }
  AddViewsLeftBehind(faults);
  AddWrongGoals(faults);
  return faults;
}

BoardFaults::Looks BoardFaults::LooksOfANewBoard() {
  Match3FieldMediator& field = easel.Field();
  // The cells of the easel stay and only what stands in them is replaced. The old views are
  // destroyed, inactive ones too, so that nothing of an earlier building is counted.
  for (puzzle::Match3Slot* slot : board.Board().AllSlots()) {
    Match3SlotView& cell = *field.GetSlotViewBySlot(slot->Pos);
    for (IPoolable* old : cell.Owner().All<IPoolable>(Include::Inactive))
      if (old != &cell) easel.world.Destroy(old->Owner());
    for (puzzle::Component* part : slot->Components())
      field.CreateSlotComponentView(static_cast<puzzle::SlotComponent&>(*part), cell, slot->Pos);
    // An empty slot has to give no view here, because the next step dereferences its piece.
    const ChipViewContainer* piece = field.CreateMatch3ChipView(slot->Chip(), cell.Owner(), slot->Pos);
    if (piece)
      AddWhatBuildersLeaveOut(*slot->Chip(), piece->ViewCache, board.Field().GetSlotViewBySlot(slot->Pos)->Chip.Get());
  }
  return LastingLooks(easel);
}

// Pieces that are gone, but whose views have not gone back to the pool; seen or not.
void BoardFaults::AddViewsLeftBehind(std::vector<std::string>& faults) {
  // Starts with every piece view in the field, inactive ones included, and strikes out those that
  // a slot with a piece still refers to. What remains belongs to no piece.
  std::vector<ChipViewContainer*> views = board.Field().FieldLayer().All<ChipViewContainer>(Include::Inactive);
  for (const puzzle::Match3Slot* slot : board.Board().AllSlots())
    if (slot->Chip()) std::erase(views, board.Field().GetSlotViewBySlot(slot->Pos)->Chip.Get());
  for (const ChipViewContainer* view : views) faults.push_back("left behind: " + view->ToString());
  // By now the effects are over, so anything pooled in this layer was not given back.
  for (const IPoolable* effect : board.Field().EffectLayer().All<IPoolable>(Include::Inactive))
    faults.push_back("left behind: the effect " + effect->PoolKey());
}

// Both numbers are capped at the target, since pieces may be collected beyond it: with a target of
// 9, a panel at 9 agrees with 11 collected.
void BoardFaults::AddWrongGoals(std::vector<std::string>& faults) {
  for (const auto& [item, target] : board.Field().GetScoresPanel()->Items()) {
    const int shown = std::min(item->GetCurrentScore(), item->GetTargetScore());
    const int collected = std::min(target->CurrentAmount(), target->TargetAmount);
    if (shown == collected) continue;
    faults.push_back(std::string(target->FullName()) + " shows " + std::to_string(shown) + ", not " +
                     std::to_string(collected));
  }
}

}  // namespace lumora
