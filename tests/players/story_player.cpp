#include "tests/players/story_player.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/device/input.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/sound/media.h"
#include "engine/widgets/controls.h"
#include "framework/loading/loading_popup.h"
#include "modules/customization/figure.h"
#include "modules/tutorial_engine/tutorial_elements.h"
#include "puzzle/view/match3_controller.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/mission_bubbles/bubble_view.h"
#include "story/ui/speech/bubble_target.h"
#include "story/ui/speech/story_bubble_view.h"
#include "tests/players/shell_player.h"
#include "tests/players/sight.h"

namespace lumora {

IServices& StoryPlayer::Services() const { return *world.PersistentScene().container->Get<IServices>(); }
Vec2 StoryPlayer::Screen() const { return world.Use<Drawing>().ScreenSize(); }

MapObjectBubbleView* StoryPlayer::BubbleOf(const std::string& mission) const {
  for (MapObjectBubbleView* bubble : world.All<MapObjectBubbleView>())
    if (bubble->DataEntity()->IsOffered() && bubble->DataEntity()->InfoEntity->MissionId == mission) return bubble;
  return nullptr;
}

UpgradableMapObject& StoryPlayer::ObjectOf(const std::string& id) const {
  UpgradableMapObject* const object = Services().World ? Services().World->GetUpgradableObjectById(id) : nullptr;
  if (!object) throw Disappointment("there is no object \"" + id + "\" in an open room");
  return *object;
}

// --- eyes

void StoryPlayer::SeeStars(int count) {
  player.Until([&]() -> std::string {
    for (Text* text : world.All<Text>())
      for (const Object* above = &text->Owner(); above; above = above->Parent())
        if (above->name == "ProgressionCurrency" && Sight::Now(world).Reads(*text, std::to_string(count))) return "";
    return "no counter of stars shows it";
  });
}

Vec2 StoryPlayer::MiddleOfBubble(const std::string& mission) {
  player.Until([&] { return BubbleOf(mission) ? "" : "the mission is not offered"; });
  return Player::MiddleOf(BubbleOf(mission)->Owner().InChildren<Button>()->Owner());
}

void StoryPlayer::SeeBubble(const std::string& mission) {
  BringIntoSight([&] { return MiddleOfBubble(mission); });
  player.Until([&] {
    const MapObjectBubbleView* const bubble = BubbleOf(mission);  // its time may run out meanwhile
    return bubble && Sight::Now(world).Sees(bubble->Owner()) ? "" : "its bubble cannot be seen";
  });
}

void StoryPlayer::SeeNoBubble(const std::string& mission) {
  OfferedMission();
  if (BubbleOf(mission)) throw Disappointment("the mission is offered");
}

void StoryPlayer::SeeLook(const std::string& object, const std::string& look) {
  player.Until([&] {
    const std::string& shown = ObjectOf(object).CurrentLook().id;
    return shown == look ? "" : "its look is \"" + shown + '"';
  });
}

void StoryPlayer::SeeWorn(const std::string& item) {
  const auto figure = [&]() -> ActivePlayerCustomizationInstance* {
    for (const NpcView* npc : world.All<NpcView>())
      if (auto* const found = npc->Owner().Get<ActivePlayerCustomizationInstance>()) return found;
    throw Disappointment("the player has no figure here");
  };
  BringIntoSight([&] { return Services().Camera->WorldToScreenPoint(figure()->Owner().Position()); });
  player.Until([&]() -> std::string {
    const Sight& sight = Sight::Now(world);
    for (const auto& [category, worn] : figure()->AppliedCustomizations)
      if (worn.Entity->Id() == item)
        for (const Ref<Object>& piece : worn.Objects)
          if (piece && sight.FindsTraceOf(*piece)) return "";
    return "the figure does not wear it";
  });
}

void StoryPlayer::SeePeople(const std::string& names) {
  std::map<std::string, Ref<NpcView>> people;
  for (NpcView* person : world.All<NpcView>()) people[person->model.npcName] = person;
  std::string there;
  for (const auto& [name, person] : people) there += (there.empty() ? "" : " ") + name;
  if (there != names) throw Disappointment("there are " + there);
  for (const auto& [name, person] : people) {
    BringIntoSight([&] { return Services().Camera->WorldToScreenPoint(person->Owner().Position()); });
    player.Until([&] { return Sight::Now(world).FindsTraceOf(person->Owner()) ? "" : name + " cannot be seen"; });
  }
}

void StoryPlayer::SeeSpeaker() {
  player.Until([&]() -> std::string {
    for (const StoryBubbleView* bubble : world.All<StoryBubbleView>()) {
      const auto* const speaker = bubble->IsHidden() ? nullptr : dynamic_cast<const Component*>(bubble->Target());
      if (speaker && !SeesFace(speaker->Owner(), *bubble->Target()))
        return speaker->Owner().name + " speaks, but is hidden or out of the picture";
    }
    return "";
  });
}

// Most of the upper half shows, or somebody who passes by.
bool StoryPlayer::SeesFace(const Object& person, IBubbleTarget& head) const {
  const Vec2 top = head.GetRealTargetScreenPosition();
  const float height = top.y - Services().Camera->WorldToScreenPoint(person.Position()).y;
  const auto isSomebody = [&](Vec2 point) {
    return std::ranges::any_of(world.All<NpcView>(),
                               [&](const NpcView* one) { return Sight::Now(world).Sees(one->Owner(), point); });
  };
  int seen = 0;
  for (const float below : {0.2f, 0.35f, 0.5f})
    for (const float aside : {-0.1f, 0.0f, 0.1f}) seen += isSomebody(top + Vec2{aside, -below} * height);
  return seen >= 5;
}

void StoryPlayer::SeeWhatIsNext() {
  const auto offers = [](const MapObjectBubbleView* bubble) { return bubble->DataEntity()->IsOffered(); };
  player.Until([&] {
    const bool isSeen = std::ranges::none_of(world.All<MapObjectBubbleView>(), offers) || player.CanTap("Bubble");
    return isSeen || SeesGuide() ? "" : "no bubble is in sight";
  });
}

std::string StoryPlayer::OfferedMission() {
  if (Listen()) throw Disappointment("a choice is open");
  for (const MapObjectBubbleView* bubble : world.All<MapObjectBubbleView>())
    if (const MapObjectBubbleDataEntity& data = *bubble->DataEntity(); data.IsOffered() && !data.InfoEntity->Repeatable)
      return data.InfoEntity->MissionId;
  return "";
}

// --- the finger

void StoryPlayer::BringIntoSight(const std::function<Vec2()>& place) {
  for (int drags = 0; drags < 20; ++drags) {
    const Vec2 at = place(), off{0.5f - at.x / Screen().x, 0.5f - at.y / Screen().y};
    const float reach = drags < 10 ? 0.22f : 0.42f;  // above the chests, but the map may end there
    if (std::abs(off.x) < 0.38f && std::abs(off.y) < reach) return;
    Drag({std::clamp(off.x, -0.6f, 0.6f), std::clamp(off.y, -0.4f, 0.4f)});
  }
  throw Disappointment("it cannot be dragged into sight");
}

void StoryPlayer::Drag(Vec2 way) {
  const Vec2 middle = Screen() / 2, half = way * middle;
  player.Drag(middle - half, middle + half, 0.4);
}

void StoryPlayer::Pinch(float spreads) {
  Input& input = world.Use<Input>();
  const auto fingers = [&](void (Input::*act)(int, Vec2), float share) {
    const Vec2 reach{0, Screen().y * 0.1f * std::lerp(1.f, spreads, share)};
    (input.*act)(0, Screen() / 2 - reach), (input.*act)(1, Screen() / 2 + reach);
    player.Wait(0.02);
  };
  fingers(&Input::TouchDown, 0);
  for (int move = 1; move <= 20; ++move) fingers(&Input::TouchMove, move / 20.f);
  fingers(&Input::TouchUp, 1);
}

void StoryPlayer::Arrive() {
  player.Tap("Let's go!");
  Listen();
}

void StoryPlayer::TapBubble(const std::string& mission) { player.Touch(PlaceOfBubble(mission)); }

Vec2 StoryPlayer::PlaceOfBubble(const std::string& mission) {
  SeeBubble(mission);
  player.Wait(0.5);  // it swells
  return MiddleOfBubble(mission);
}

void StoryPlayer::PressObject(const std::string& id, double seconds) {
  const auto place = [&] {
    const auto& model = ObjectOf(id).model;
    const Vec3 middle = model.cellPosition.ToVec3() + Vec3(model.size.x / 2.f, model.size.y / 2.f);
    return Services().Camera->WorldToScreenPoint(Services().MapNavigation->CellToWorldInterpolated(middle) +
                                                 Vec3(0, 0.2f));
  };
  BringIntoSight(place);
  player.Touch(place(), seconds);
}

bool StoryPlayer::Listen(const std::string& until) {
  static constexpr const char* Answers[] = {
      "Let's go!",        // the welcome
      "Female",           // his figure
      "Done",             // its looks
      "That's me!",       // its name
      "Let it wait",      // a chest: who never opens any has too many of them
      "Tap to continue",  // what he has won
      "Lovely!",          // what he has bought
      "All right",        // what he cannot buy
      "See you soon!",    // the story is over
  };
  constexpr double Glance = 0.25, Longest = 120;
  const auto note = [this] {
    if (onMoment) onMoment();
  };
  int calmGlances = 0;  // the HUD peeps in between a mission and one that follows by itself
  for (int glance = 1; glance * Glance < Longest; ++glance) {
    player.Wait(Glance);
    if (!until.empty() && player.CanRead(until)) return false;
    const auto answer = std::ranges::find_if(Answers, [this](const char* text) { return player.CanTap(text); });
    const bool isFree = answer == std::end(Answers);
    const DialogView* const dialog = world.First<DialogView>();
    if (isFree && dialog && dialog->IsWaitingForTap() && !player.Popup()) {  // which may lie over it
      SeeSpeaker();
      note();
      player.Touch(Screen() / 2);
      glance = 0;
    } else if (player.SettleOffer()) {
      player.Wait(0.5);
    } else if (!isFree) {
      player.Tap(*answer);
    } else if (player.CanRead("Your progress is back.")) {
      player.Tap("OK");
    } else if (player.IsInFront("ShopView") && player.CanTap("Close")) {
      player.Tap("Close");  // he buys nothing there
    } else if (player.CanTap("Ready")) {
      ShellPlayer(player, world, onMoment).Win();
      player.Tap("Continue");
      glance = 0;
    } else if (player.CanTap("Look1") || player.CanTap("Look2")) {
      return true;
    } else if (calmGlances = player.CanTap("Play") || SeesGuide() ? calmGlances + 1 : 0; calmGlances > 4) {
      return false;
    } else if (glance % 4 == 0) {
      note();
    }
  }
  throw Disappointment("the story neither goes on nor gives the map back");
}

void StoryPlayer::TapLine() {
  player.Until([this] {
    const DialogView* dialog = world.First<DialogView>();
    return dialog && dialog->IsWaitingForTap() ? "" : "nobody has said anything";
  });
  player.Touch(Screen() / 2);
}

// He waits while a wrong answer fades. If it is the one that he wants, he takes the next.
void StoryPlayer::Pick(int option) {
  for (int taps = 0; taps == 0 || (taps < 15 && !player.CanTap("Confirm")); ++taps) {
    player.Tap("Look" + std::to_string(IsAsked() ? 1 + (option - 1 + taps / 5) % 3 : option));
    player.Wait(0.5);
  }
  if (onMoment) onMoment();
  const AudioSource& mending = *world.Find("Thing_Mended")->Get<AudioSource>();
  bool isHeard = IsAsked();  // only a look is mended
  const Subscription listening = world.On(Phase::Draw, [&] { isHeard |= mending.IsPlaying(); });
  player.Tap("Confirm");
  player.Until([&] { return isHeard ? "" : "what is mended appears without a sound"; });
  player.Until([&] { return player.CanTap("Confirm") ? "the choice stays open" : ""; });
  player.Wait(0.5);
}

bool StoryPlayer::IsAsked() const { return world.Find("Choices/Question"); }

bool StoryPlayer::SeesGuide() const {
  const auto* const speech = world.First<MapTutorialSpeech>();
  return speech && Sight::Now(world).Sees(speech->Owner());
}

void StoryPlayer::SeeGuide() {
  player.Until([this] { return world.First<MapTutorialSpeech>() ? "" : "nobody shows what to do"; });
  player.Wait(0.7);  // it comes in, and each look takes its time
  player.Until([this] { return SeesGuide() ? "" : "who shows what to do cannot be seen"; });
}

void StoryPlayer::FollowHand() {
  SeeGuide();
  player.LookFirst();
  const Ref<MapTutorialSpeech> speech = world.First<MapTutorialSpeech>();
  const Object* const hand = speech->Owner().Parent()->FindChild("Hand(Clone)");
  if (speech->Owner().Parent()->FindChild("Swipe(Clone)")) {
    Drag({-0.45f, 0});
  } else {
    player.Touch(hand ? hand->Position().XY() : Screen() / 2);
  }
  player.Until([&] { return speech ? "the tutorial takes no notice" : ""; });
}

void StoryPlayer::PlayMission(const std::string& mission) {
  TapBubble(mission);
  SeeMissionThrough();
}

void StoryPlayer::PlayMissionsBefore(const std::string& mission) {
  for (std::string next; (next = OfferedMission()) != mission; PlayMission(next))
    if (next.empty()) throw Disappointment("no mission leads to it");
}

void StoryPlayer::SeeMissionThrough(int look) {
  player.Until([&] { return player.CanTap("Play") ? "the mission does not start" : ""; });
  while (Listen()) Pick(IsAsked() ? 1 : look);
  SeeWhatIsNext();
}

bool StoryPlayer::EntersLevel() const {
  return world.First<LoadingPopup>() || Match3Controller::Find(world) || player.IsInFront("NotEnoughtLivesPopup");
}

void StoryPlayer::StartLevel(const std::string& button) {
  player.Tap(button);
  EnterLevel();
}

void StoryPlayer::EnterLevel() {
  player.Until([&] { return EntersLevel() ? "" : "the level does not start"; });
  player.Until([&] { return world.First<LoadingPopup>() ? "it is loaded for ever" : ""; });
  if (!player.IsInFront("NotEnoughtLivesPopup")) return;
  WaitForLives();
  player.SeeNoPopup();
  StartLevel("Play");
}

void StoryPlayer::WaitForLives() {
  if (!onNoLives) throw Disappointment("no life is left");
  onNoLives();
}

void StoryPlayer::WinLevel() {
  StartLevel("Play");
  WinEnteredLevel();
}

void StoryPlayer::WinEnteredLevel() {
  for (int tries = 0; tries < 20; ++tries) {
    player.Play(Player::Skill::Attentive);
    player.Until([&] { return player.CanTap("Continue") || player.CanTap("Give up") ? "" : "the level does not end"; });
    if (!player.CanTap("Give up")) return player.Tap("Continue"), Listen(), SeeWhatIsNext();
    player.Tap("Give up");
    player.SeePopup("LosePopup");
    if (player.CanRead("Take a little rest")) WaitForLives();
    if (onLoss) onLoss();
    StartLevel("Try again");
  }
  throw Disappointment("the level is too hard");
}

}  // namespace lumora
