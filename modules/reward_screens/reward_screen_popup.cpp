#include "modules/reward_screens/reward_screen_popup.h"

#include "base/zembla_logger.h"
#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/rewards.h"
#include "framework/views/move_along_curve.h"
#include "ui/hud/resource_view.h"

namespace lumora {

void RewardScreenPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("animator", animator);
  fields("rewardText", rewardText);
  fields("tapToContinueText", tapToContinueText);
  fields("rewardIconsGrid", rewardIconsGrid);
  fields("movementAnimationDuration", movementAnimationDuration);
  fields("movementCurve", movementCurve);
  fields("movementCurveStrength", movementCurveStrength);
  fields("targetScale", targetScale);
  fields("delayBeforeFlyOff", delayBeforeFlyOff);
  fields.Operation("StartFlyoff", &RewardScreenPopup::StartFlyoff);
}

void RewardScreenPopup::Inject(Injector& needs) {
  needs(signalBus);
  needs(currencyTexts);
}

void RewardScreenPopup::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "StartFlyoff");
  if (!rewardIconsGrid || !rewardText || !tapToContinueText)
    check.Refuse(*this, "a rewardIconsGrid, a rewardText and a tapToContinueText are needed");
  if (!Rehearsal(animator).Then({"Flyoff"}).Then({"Outro"}).RestsIn("Outro") ||
      !Rehearsal(animator).Then({"Flyoff", "Outro"}).RestsIn("Outro"))
    check.Refuse(*this, "the triggers \"Flyoff\" and \"Outro\" must lead its animator to rest in the state \"Outro\"");
}

void RewardScreenPopup::Initialized() {
  tapToContinueText->SetActive(!Data().StartImmediately);
  rewardText->text = Data().RewardText;
}

void RewardScreenPopup::Open() {
  Popup::Open();
  Keep(rewardIconsGrid->Initialized.On([this] {
    state = ScreenState::WaitForTap;
    if (Data().StartImmediately) StartFlyoff();
  }));
  rewardIconsGrid->InstantiateItems(Data().Items, Data().StartImmediately);
}

void RewardScreenPopup::StartFlyoff() {
  if (state != ScreenState::WaitForTap) return;
  state = ScreenState::Flyoff;
  tapToContinueText->SetActive(false);  // the HUD comes in over its place
  animator->SetTrigger("Flyoff");
  std::vector<Guid> items;
  for (const auto& icon : rewardIconsGrid->instantiatedIcons) items.push_back(icon.Item.Id);
  const std::vector<Flight> flights = TakeOff();
  if (flights.empty()) {
    Run([this] { return Outro(false); });
  } else {
    Run([=, this] { return FlyAll(items, flights); });
  }
}

// The pictures that have a counter leave their icons; the rest of these goes.
std::vector<RewardScreenPopup::Flight> RewardScreenPopup::TakeOff() {
  std::vector<Flight> flights;
  for (const auto& [item, icon] : std::exchange(rewardIconsGrid->instantiatedIcons, {})) {
    if (HudResourceView* const counter =
            HudResourceView::GetViewForFlyoff(GetWorld(), item.Id, ResourceFlyoffTarget::RewardPopupOrFountain)) {
      icon->Animator->SetEnabled(false);  // or its end would hide the picture again
      Object& picture = icon->Image->Owner();
      picture.SetParent(&Owner(), Placement::World);
      flights.push_back({picture, *counter, item});
    } else {
      ZemblaLogger::LogError("HudResourceView not found for item " + item.Id.Text() + "!");
    }
    GetWorld().Destroy(icon->Owner());
  }
  return flights;
}

Routine RewardScreenPopup::FlyAll(std::vector<Guid> items, std::vector<Flight> flights) {
  signalBus->Fire(StartCollectingRewardsSignal{items, false, 15});
  co_await Seconds(delayBeforeFlyOff);
  inFlight = flights.size();
  for (const Flight& flight : flights) {
    flight.icon->DestroyChildren();
    Run([=, this] { return Fly(flight); });
  }
}

Routine RewardScreenPopup::Fly(Flight flight) {
  const Vec3 start = flight.icon->Position(), startScale = flight.icon->LocalScale();
  Vec3 target = start;
  const auto readTarget = [&] {
    if (flight.counter) target = flight.counter->iconTransform->Position();
  };
  for (float elapsed = 0; elapsed < movementAnimationDuration; co_await NextFrame()) {
    elapsed += static_cast<float>(GetWorld().clock.delta);
    const float share = Clamp01(elapsed / movementAnimationDuration);
    readTarget();
    flight.icon->SetPosition(Lerp(start, target, share) +
                             SidewaysBy(movementCurve, share, movementCurveStrength, target - start));
    flight.icon->SetLocalScale(Lerp(startScale, targetScale, share));
  }
  readTarget();
  flight.icon->SetPosition(target);
  Arrive(flight);
}

void RewardScreenPopup::Arrive(const Flight& flight) {
  if (HudResourceView* const counter = flight.counter.Get()) {
    counter->PlayArrivedAnimation();
    if (counter->calloutTemplate)
      currencyTexts->ShowRewardCallout({.ItemsIds = {flight.item.Id}, .Amounts = {flight.item.Amount}},
                                       counter->Owner(), counter->calloutTemplate);
  }
  signalBus->Fire(UnlockInventoryItemSignal{flight.item.Id});
  GetWorld().Destroy(*flight.icon);
  if (--inFlight == 0) Run([this] { return Outro(true); });
}

Routine RewardScreenPopup::Outro(bool withSmallDelay) {
  if (state != ScreenState::Flyoff) co_return;
  state = ScreenState::Outro;
  if (withSmallDelay) co_await Seconds(0.5);
  signalBus->Fire(EndCollectingRewardsSignal{});
  animator->SetTrigger("Outro");
}

void RewardScreenPopup::Update() {
  if (state != ScreenState::Outro) return;
  const StateInfo shown = animator->State();
  if (shown.Is("Outro") && shown.time >= 1) Close();
}

}  // namespace lumora
