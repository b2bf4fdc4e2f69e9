#include "puzzle/view/field_mediator.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <stdexcept>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/device/input.h"
#include "engine/draw/camera.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/pointer.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/events/action.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/view/animation_factory.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/board/view_factory.h"
#include "puzzle/view/panels/hud.h"
#include "puzzle/view/pool/initialize_pool_helper.h"

namespace lumora {

Match3FieldMediator::Match3FieldMediator() = default;
Match3FieldMediator::~Match3FieldMediator() = default;

void Match3FieldMediator::Inject(Injector& needs) {
  needs(container);
  needs.Optional(animationFactory);
}

World& Match3FieldMediator::GetWorld() const { return boardParent->GetWorld(); }

// --- the grid

void Match3FieldMediator::Initialize(const Setup& setup) {
  if (!setup.levelInfo) throw std::invalid_argument("levelInfo variable is null");
  levelInfo = setup.levelInfo;
  pool = setup.behaviourPool;
  boardParent = setup.boardParent;
  camera = setup.cam.camera;
  maxScale = setup.cam.maxScale;
  fieldBounds = setup.fieldBounds;
  gameBoardUI = setup.gameBoardUI;
  if (boardParent->OverlayLayer) overlayLayer = boardParent->OverlayLayer->Get<Image>();
  actionsFilter.clear();

  viewFactory = std::make_unique<ViewFactory>(*this);
  targets.clear();
  for (const auto& goal : levelInfo->QuestTargets)
    if (const auto* target = dynamic_cast<puzzle::GameBoardCollectableTarget*>(goal.get())) targets.push_back(target);

  if (setup.shouldInitializePool) {
    if (!container) throw std::logic_error("container variable is null");
    container->Make<InitializePoolHelper>()->Init(*pool, *levelInfo);
  }
  if (ScoresPanel* goals = GetScoresPanel()) goals->Init(targets, *viewFactory);
  InitBoosterButtons();
  FindCellSize();
  if (!animationFactory) {
    ZemblaLogger::LogError("Use injections");
    MakeAnimationFactory();
  }
  inited = true;
}

void Match3FieldMediator::MakeAnimationFactory() {
  const auto known = GetWorld().Use<Assets>().classes.DerivedFrom<IAnimationFactory>();
  if (known.empty()) throw std::logic_error("The game has no class of animation factory");
  animationFactory = std::dynamic_pointer_cast<IAnimationFactory>(std::shared_ptr<Described>(known.front()->make()));
  if (container) container->Inject(*animationFactory);
}

void Match3FieldMediator::FindCellSize() {
  auto* sample = pool->GetFromPool<Match3SlotView>(Match3SlotView::POOL_KEY);
  if (!sample) throw std::runtime_error("A board cannot be shown without views of its cells");
  const auto background = sample->GetSprite();
  cellSize = background ? background->Size() : Vec2{1, 1};
  pool->PushToPool(sample);
}

void Match3FieldMediator::InitGrid(bool shouldCreateOutline) {
  const int width = levelInfo->Width(), height = levelInfo->Height();
  const Vec2 center = FieldLayer().Position().XY(), half = cellSize * Vec2(width / 2.0f, height / 2.0f);
  worldLeftBotCorner = center - half;
  worldRightTopCorner = center + half;
  if (overlayLayer) {
    overlayLayer->SetEnabled(false);
    overlayLayer->color = {0, 0, 0, 0};
  }
  viewSlots = puzzle::Grid<Ref<Match3SlotView>>(width, height);
  for (int x = 0; x < width; ++x)
    for (int y = 0; y < height; ++y) viewSlots(x, y) = CreateMatch3SlotView(levelInfo->Slots(x, y).get(), {x, y});
  if (shouldCreateOutline)
    for (const Ref<Match3SlotView>& slot : viewSlots) DrawOutline(*slot);
  gridInited = true;
}

Match3SlotView& Match3FieldMediator::CreateMatch3SlotView(puzzle::Match3Slot* slot, Vec2Int place) {
  Match3SlotView& view = *pool->GetFromPool<Match3SlotView>(Match3SlotView::POOL_KEY);
  view.Owner().name = "Slot (x = " + std::to_string(place.X) + "; y = " + std::to_string(place.Y) + ")";
  view.Owner().SetParent(&FieldLayer());
  view.Owner().SetPosition(SlotPositionToWorldPosition(place));
  view.Owner().SetLocalRotation({});
  view.PlaceAt(place, !slot);
  if (!slot) return view;
  for (puzzle::Component* component : slot->Components()) viewFactory->Construct(*component, view, place);
  if (slot->Chip()) view.Chip = CreateMatch3ChipView(slot->Chip(), view.Owner(), place);
  return view;
}

// The border runs around the cells: each shows the parts that lie on its own sides and corners.
void Match3FieldMediator::DrawOutline(Match3SlotView& slot) {
  const Vec2Int at = slot.Coordinate;
  const auto isEmpty = [&](Vec2Int step) { return IsEmpty(GetSlotViewBySlot(at + step)); };
  const auto edge = [&](Vec2Int out) {
    if (slot.IsEmpty || !isEmpty(out)) return Match3SlotView::NoEdge;
    const Vec2Int left = {-out.Y, out.X}, right = {out.Y, -out.X};
    const auto goesOn = [&](Vec2Int side) { return isEmpty(side + out) && !isEmpty(side); };
    return Match3SlotView::EdgeState(Match3SlotView::Center | (goesOn(left) ? Match3SlotView::Left : 0) |
                                     (goesOn(right) ? Match3SlotView::Right : 0));
  };
  const auto corner = [&](Vec2Int out) {
    using enum Match3SlotView::CornerState;
    const bool sideX = isEmpty({out.X, 0}), sideY = isEmpty({0, out.Y});
    if (!isEmpty(out)) return None;
    if (!slot.IsEmpty && sideX && sideY) return Outer;
    return sideX || sideY ? None : Inner;
  };
  slot.SetEdgesStates(edge({1, 0}), edge({0, 1}), edge({-1, 0}), edge({0, -1}));
  slot.SetCornersState(corner({1, 1}), corner({-1, 1}), corner({-1, -1}), corner({1, -1}));
}

Match3SlotView* Match3FieldMediator::GetSlotViewByCoord(int x, int y) const {
  return viewSlots.Contains(x, y) ? viewSlots(x, y).Get() : nullptr;
}

// --- places

Vec3 Match3FieldMediator::SlotPositionToWorldPosition(Vec2Int slot) const {
  const float x = static_cast<float>(slot.X) + 0.5f - static_cast<float>(levelInfo->Width()) / 2;
  const float y = static_cast<float>(slot.Y) + 0.5f - static_cast<float>(levelInfo->Height()) / 2;
  return FieldLayer().ToWorld(cellSize * Vec2(x, y));
}

Match3SlotView* Match3FieldMediator::ScreenPositionToSlot(Vec2 screen) const {
  const Vec2 local = FieldLayer().ToLocal(camera->ScreenToWorld(screen)).XY();
  const Vec2Int size = FieldSize();
  return GetSlotViewByCoord(static_cast<int>(std::floor(local.x / cellSize.x + static_cast<float>(size.X) / 2)),
                            static_cast<int>(std::floor(local.y / cellSize.y + static_cast<float>(size.Y) / 2)));
}

// --- views of pieces

ChipViewContainer* Match3FieldMediator::CreateMatch3ChipView(const puzzle::Match3Chip* chip, Object& parent,
                                                             Vec2Int slot) {
  if (!chip) return nullptr;
  auto* view = pool->GetFromPool<ChipViewContainer>(ChipViewContainer::POOL_KEY);
  if (!view) return nullptr;
  view->Owner().SetParent(&parent);
  view->Owner().SetPosition(SlotPositionToWorldPosition(slot));
  view->ChipId = chip->ChipId;
  const auto target = std::ranges::find_if(targets, [&](const auto* goal) { return goal->IsCollectable(chip); });
  view->Target = target == targets.end() ? nullptr : *target;
  for (puzzle::Component* component : chip->Components()) viewFactory->Construct(*component, *view, slot);
  return view;
}

void Match3FieldMediator::DestroyMatch3ChipView(ChipViewContainer* chipView) {
  if (!chipView) return;
  chipView->Owner().SetActive(true);  // it may have waited unseen
  for (IPoolable* view : chipView->Owner().All<IPoolable>()) pool->PushToPool(view);
}

void Match3FieldMediator::CreateSlotComponentView(puzzle::SlotComponent& component, Match3SlotView& slotView,
                                                  Vec2Int slot) {
  viewFactory->Construct(component, slotView, slot);
}

// --- layers

Object& Match3FieldMediator::FieldLayer() const { return *boardParent->Field; }
Object& Match3FieldMediator::EffectLayer() const { return *boardParent->EffectsLayer; }

ScoresPanel* Match3FieldMediator::GetScoresPanel() const {
  return gameBoardUI ? gameBoardUI->InChildren<ScoresPanel>() : nullptr;
}

Object* Match3FieldMediator::BoostsOverlay() {
  if (!boostOverlay && gameBoardUI) boostOverlay = gameBoardUI->InChildren<BoostOverlay>(Include::Inactive);
  return boostOverlay ? &boostOverlay->Owner() : nullptr;
}

BoostsButtons* Match3FieldMediator::GetBoostsButtons() {
  if (!boostsButtons && gameBoardUI) boostsButtons = gameBoardUI->InChildren<BoostsButtons>(Include::Inactive);
  return boostsButtons.Get();
}

// --- input

void Match3FieldMediator::InitBoosterButtons() {
  const BoostsButtons* buttons = GetBoostsButtons();
  if (!buttons) return;
  const auto init = [this]<class Action>(const Ref<SuperGlintButton>& button, std::type_identity<Action>) {
    if (button) button->Init([this] { ActionApplied.Fire(std::make_shared<Action>()); });
  };
  init(buttons->SuperGlintStarButton, std::type_identity<puzzle::SuperGlintStarActivateAction>());
  init(buttons->SuperGlintArrowButton, std::type_identity<puzzle::SuperGlintArrowActivateAction>());
  init(buttons->SuperGlintBombButton, std::type_identity<puzzle::SuperGlintBombActivateAction>());
  init(buttons->SuperGlintVolleyButton, std::type_identity<puzzle::SuperGlintVolleyActivateAction>());
}

bool Match3FieldMediator::ActionCanBeApplied(std::type_index action) const {
  return std::ranges::find(actionsFilter, action) != actionsFilter.end();
}

void Match3FieldMediator::DoUpdate() {
  if (!gridInited) return;
  WatchBatch();
  const Input& input = GetWorld().Use<Input>();
  if (!input.WentDown() || GetWorld().Use<Ui>().IsPointerOver()) return;
  if (const Match3SlotView* slot = ScreenPositionToSlot(input.Position()))
    ActionApplied.Fire(std::make_shared<puzzle::ChipClickAction>(slot->Coordinate));
}

void Match3FieldMediator::HandleDestroyChipsInputCheat() {
  constexpr int Looks = 64;  // along the way of one frame, in which a quick hand crosses several cells
  if (!gridInited) return;
  const Input& input = GetWorld().Use<Input>();
  if (input.WentDown(PointerButton::Secondary)) {
    directDestroy = std::make_shared<puzzle::DestroyDirectChipsAction>();
    draggedTo = input.Position();
  }
  if (!directDestroy) return;
  std::vector<Vec2Int>& cells = directDestroy->Coords;
  const Vec2 from = std::exchange(draggedTo, input.Position());
  for (int look = 1; look <= Looks; ++look) {
    const Match3SlotView* slot = ScreenPositionToSlot(Lerp(from, draggedTo, static_cast<float>(look) / Looks));
    if (slot && !std::ranges::count(cells, slot->Coordinate)) cells.push_back(slot->Coordinate);
  }
  if (input.IsDown(PointerButton::Secondary)) return;
  if (const auto action = std::exchange(directDestroy, nullptr); !action->Coords.empty()) ActionApplied.Fire(action);
}

// --- batches

namespace {
std::string Listing(const puzzle::GameBoardResults& results) {
  const std::string rule(41, '=');
  std::string text = "Play Action Result:\n" + rule + '\n';
  std::optional<int> start;
  int index = 0;
  for (const puzzle::ViewResult* result : results.GetViewResults()) {
    if (std::exchange(start, result->StartTimestamp) != result->StartTimestamp) {
      text += "-------------Start: " + std::to_string(*start) + ":\n";
      index = 0;
    }
    text += std::to_string(index++) + ". " + result->ToString() + '\n';
  }
  return text + rule;
}
}  // namespace

void Match3FieldMediator::PlayActionResult(const puzzle::GameBoardResults& results, std::function<void()> finished) {
  if (DrawDebugInfo) log::Info(Listing(results));
  const auto timeline = results.GetViewResults();
  batch = GetWorld().Use<Tweens>().Timeline();
  batch.OnComplete([this] { FinishBatch(); });
  batchFinished = std::move(finished);
  batchEnds = GetWorld().clock.now + (timeline.empty() ? 0 : timeline.back()->StartTimestampInSeconds());
  for (const puzzle::ViewResult* result : timeline) {
    try {
      if (BaseAnimation* animation = animationFactory->Create(*result)) animation->AddToSequence(batch, *result, *this);
    } catch (const std::exception& error) {
      log::Exception(error);  // one piece may look wrong for a while; the game goes on
    }
  }
}

void Match3FieldMediator::FinishBatch() {
  while (const auto finished = std::exchange(batchFinished, {})) {
    finished();
    // Much of what follows a move has nothing to show. It costs no frame, so that the next tap counts at once.
    if (!batchFinished || batch.Duration() != 0) return;
    batch.OnComplete({}).Kill(true);  // this loop goes on in its place: a replay may bring thousands in a row
  }
}

// Somebody may have ended the timeline, or hung something without an end into it: the player must not be locked out.
void Match3FieldMediator::WatchBatch() {
  constexpr double Patience = 5;
  if (!batchFinished) return;
  const bool isEndless = std::isinf(batch.Duration()) && GetWorld().clock.now > batchEnds + Patience;
  if (batch.IsPlaying() && !isEndless) return;
  if (isEndless) ZemblaLogger::LogError("An animation of the board has no end");
  batch.Kill();
  FinishBatch();
}

void Match3FieldMediator::OnDestroy() {
  batchFinished = nullptr;
  batch.Kill();
  if (overlayLayer) overlayLayer->GetWorld().Use<Tweens>().Kill(*overlayLayer);
  if (boardParent) boardParent->Clear();
}

// --- camera

void Match3FieldMediator::DoLateUpdate() {
  if (!inited || !camera || !fieldBounds) return;
  if (const float aspect = camera->Aspect(); aspect != camPrevAspect) {
    AdjustCamera();
    camPrevAspect = aspect;
  }
}

// Zooms and moves so that the field fills its rectangle of the screen, wherever that lies.
void Match3FieldMediator::AdjustCamera() {
  constexpr float SmallestSight = 4;  // half the height that is seen around a tiny board that is not magnified
  Canvas* canvas = Canvas::Topmost(*fieldBounds);
  if (!canvas) return;
  canvas->Fit();
  const Object::Corners corners = fieldBounds->WorldCorners();
  const Vec2 low = camera->ScreenToWorld(canvas->ToScreen(corners.bottomLeft)).XY();
  const Vec2 high = camera->ScreenToWorld(canvas->ToScreen(corners.topRight)).XY();
  const Vec2 span = high - low;
  const Vec2 field = cellSize * Vec2(static_cast<float>(levelInfo->Width()), static_cast<float>(levelInfo->Height()));
  if (span.x <= 0 || span.y <= 0) return;

  Object& eye = camera->Owner();
  const float before = camera->orthographicSize;
  const float ratio = std::max(field.x / span.x, field.y / span.y);
  camera->orthographicSize = std::max(before * ratio, SmallestSight / maxScale);
  const Vec2 aside = ((low + high) / 2 - eye.Position().XY()) / before * camera->orthographicSize;
  eye.SetPosition(Vec3(boardParent->Owner().Position().XY() - aside, eye.Position().z));
  canvas->Fit();
}

}  // namespace lumora
