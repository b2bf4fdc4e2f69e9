/*
 * Checks what map objects show while they are looked at from inside and outside, used, upgraded,
 * selected, faded, hidden and edited. A test places an object with one or more looks, starts the
 * world, gives orders to the object or its view, lets time pass and compares the painted words.
 * Timing rests on the fixture: a crossfade takes 0.5 s and a rig animation 1 s, so the waits are
 * chosen to fall inside or beyond these. Sprites and rigs come first, then modifiers made of
 * tiles, then 3D models, and last the tools that dress rigs.
 */
#include "engine/draw/particles.h"
#include "engine/tiles/tile_map.h"
#include "story/groundwork/config_service.h"
#include "story/map/editing/creators.h"
#include "story/map/objects/views/outdoor_state_machine.h"
#include "story/map/objects/views/rig_utils.h"
#include "story/map/objects/views/test_views.h"

namespace lumora {
namespace {

struct ObjectViews : ViewsTest {
  // One look without a rig, so that a crossfade is seen by its two pictures alone.
  static constexpr const char* TwoSided =
      R"({"id": "old", "insideSpriteSet": {"staticView": "in"}, "outsideSpriteSet": {"staticView": "out"}})";
  // The interaction mask "arm" exists for the inside only, while the cutout mask has a picture for
  // each side.
  static constexpr const char* Masked = R"({"id": "old", "skeletonAnimationTemplate": "swing",
      "startInteractionAnimationName": "open", "endInteractionAnimationName": "shut",
      "insideSpriteSet": {"staticView": "in", "cutoutMask": "cut", "interactionMask": "arm"},
      "outsideSpriteSet": {"staticView": "out", "cutoutMask": "far cut"}})";
  // Two looks follow from "old". In upgradeList "still" is at 1 and rests as a picture, since its
  // idle animation is "None"; "lively" is at 2 and rests as its rig.
  static constexpr const char* Growing = R"({"id": "old", "insideSpriteSet": {"staticView": "in"}},
      {"id": "still", "parentStateId": "old", "insideSpriteSet": {"staticView": "lawn"},
       "skeletonAnimationTemplate": "swing", "upgradeAnimationName": "pop", "idleAnimationName": "None"},
      {"id": "lively", "parentStateId": "old", "stateIndex": 1, "insideSpriteSet": {"staticView": "out"},
       "skeletonAnimationTemplate": "swing", "idleAnimationName": "idle"})";

  // Needs a rig that plays something on track 0, as neither pointer is checked. Inactive ones
  // count, because a rig may be out of sight.
  RigEntry& Playing() const { return *It().InChildren<RigPlayer>(Include::Inactive)->Current(0); }
};

TEST_F(ObjectViews, InsideAndOutsideCrossfadeAndMayTurnBackHalfway) {
  Place("MapObject", TwoSided);
  Start();
  // The first status after a start is shown without a fade, so this one is needed for the next to
  // crossfade.
  GoOut(false);
  EXPECT_EQ(Seen(), "in");
  GoOut(true);
  // 0.125 s of 0.5 s is a quarter, hence 25 percent of the outside over 75 of the inside.
  EXPECT_EQ(SeenAfter(Frame + 0.125), "in@75 out@25");
  GoOut(false);
  // Turning back starts from the 25 percent reached, so a quarter of the time is enough to return.
  EXPECT_EQ(SeenAfter(0.125), "in");
  EXPECT_EQ(Any("it").OutdoorController().State(), ObjectViewState::Indoor);

  GoOut(true);
  EXPECT_EQ(SeenAfter(3), "out");
  GoOut(false);  // wakes the machine, which rests by now
  EXPECT_EQ(SeenAfter(0.125), "in@25 out@75");
  // Together with the 0.125 s above this makes up the whole 0.5 s.
  EXPECT_EQ(SeenAfter(0.375), "in");

  // A transition without length must still arrive at the full outside, here within two frames.
  services->Config->gameConfig->outdoorIndoorTransitionTime = 0;
  GoOut(true);
  EXPECT_EQ(SeenAfter(2 * Frame), "out");
}

// Gets one picture late.
struct SlowDisplay : IDisplay {
  void Draw(const View&, const DrawList&, const Properties&) override {}
  void Present() override {}
  // Each picture but the late one counts as being on the display as soon as it is handed over.
  void Take(const Texture& picture) override {
    if (&picture != late) picture.onDisplay = std::make_unique<Texture::OnDisplay>();
  }
  // Compared by address; null holds nothing back.
  const Texture* late = nullptr;
};

TEST_F(ObjectViews, WhatLayThereStaysUntilTheNewPictureIsThere) {
  Place("MapObject", std::string(TwoSided) + R"(, {"id": "lively", "parentStateId": "old",
      "skeletonAnimationTemplate": "swing", "idleAnimationName": "idle", "insideSpriteSet": {"staticView": "lawn"}})");
  Start();
  GoOut(false);
  const auto display = std::make_shared<SlowDisplay>();
  game->world.Use<Drawing>().display = display;
  game->world.Use<Assets>().usesThreads = true;
  // Pictures are awaited for what a camera looks at, so one is put at the object itself.
  game->world.Create("Eye", &It()).Add<Camera>();
  const auto awaits = [&](const char* sprite) {
    display->late = sprite ? Asset<Sprite>(sprite)->texture.get() : nullptr;
  };

  // Set before the order to go out, so that the new side is drawn while its picture is still
  // lacking.
  awaits("out");
  GoOut(true);
  // A second is twice the whole transition, so these numbers show that the fade waits. It waits
  // just above 0, because a renderer at alpha 0 is disabled and would never ask for its picture.
  EXPECT_EQ(SeenAfter(1), "in@94 out@6") << "the fading has only begun";
  awaits(nullptr);
  EXPECT_EQ(SeenAfter(1), "out");
  GoOut(false);
  EXPECT_EQ(SeenAfter(1), "in");

  // The same rule for a change of look: "in" has to stay until the rig's "leaf" can be painted.
  awaits("leaf");
  BaseObjectView& view = Any("it").GetView();
  view.Initialize(Any("it").upgradeList[1], Any("it").model);
  view.PlayChangeSkinView();
  EXPECT_THAT(SeenAfter(1), testing::HasSubstr("in"));
  awaits(nullptr);
  EXPECT_EQ(SeenAfter(0.1), "leaf");
}

// Nothing waits between GoOut and Seen. As this is the first status since the start, no fade may
// be seen, unlike after an earlier GoOut(false).
TEST_F(ObjectViews, AMapThatBeginsWithItsPeopleOutOfDoorsShowsTheOutsideAtOnce) {
  Place("MapObject", TwoSided);
  Start();
  GoOut(true);
  EXPECT_EQ(Seen(), "out");
}

TEST_F(ObjectViews, ARoomsDuskAndTheSelectionReachASideThatIsMadeLater) {
  Place("MapObject", TwoSided);
  Start();
  // Strengths are held between 0 and 1: 1.7 is seen as 100 percent, and -0.2 further down as no
  // fading.
  Any("it").GetView().PlayFadeEffect(1.7f);
  EXPECT_EQ(Seen(), "in~100");
  GoOut(true);
  // The outside was not seen when the fading was set, so it must take over the value that the view
  // remembers.
  EXPECT_EQ(SeenAfter(1), "out~100");
  Any("it").GetView().PlayFadeEffect(-0.2f);
  Any("it").GetView().PlaySelectionEffect();
  EXPECT_EQ(Seen(), "out*");
  Any("it").GetView().StopSelectionEffect();
  EXPECT_EQ(Seen(), "out");
}

TEST_F(ObjectViews, TheRigStandsInForThePictureWhileItUpgrades) {
  // Flipped, so that the mirroring is checked on the rig as well as on the pictures.
  Place("MapObject", Growing, R"(, "flip": true)");
  Start();
  Any("it").UpgradeToState(0, true);
  // The upgrade animation "pop" lasts 1 s. At 0.9 s the rig is still there, and at 1.15 s the
  // picture of the new look has taken its place.
  EXPECT_EQ(SeenAfter(0.9), "leaf");
  EXPECT_EQ(SeenAfter(0.25), "lawn");
  EXPECT_EQ(State("it"), "Idle");
  // Inactive renderers are included, since the rig is out of sight by now and must still have been
  // mirrored and sorted like the rest.
  for (const Renderer* renderer : It().All<Renderer>(Include::Inactive)) {
    EXPECT_EQ(renderer->Owner().LocalScale().x, -1);
    EXPECT_EQ(renderer->sortingLayer.Name(), "Main_OBJECT_GENERATED");
  }
}

TEST_F(ObjectViews, BrowsingShowsEachLookByItsRigOrItsPictureAndLeavesNoTrace) {
  Place("MapObject", Growing);
  Start();
  BaseObjectView& view = Any("it").GetView();
  // Initialize comes first, as it gives the view the look that PlayChangeSkinView then shows. The
  // upgrade itself is not carried out.
  const auto browse = [&](size_t look) {
    view.Initialize(Any("it").upgradeList[look], Any("it").model);
    view.PlayChangeSkinView();
    view.PlaySelectionEffect();
    return Seen();
  };
  // Going from rig to picture and back to the rig shows that each look clears away the one before.
  EXPECT_EQ(browse(2), "leaf*");
  EXPECT_EQ(browse(1), "lawn*");
  EXPECT_EQ(browse(2), "leaf*");
  // Leaving takes the way back: selection and browsing end, then the first look is handed in again
  // and shown as the default.
  view.StopSelectionEffect();
  view.StopChangeSkinView();
  view.Initialize(Any("it").upgradeList[0], Any("it").model);
  view.PlayDefaultView();
  EXPECT_EQ(Seen(), "in");
}

TEST_F(ObjectViews, OnlyTheAnimationThatWasStartedLastCompletesAndNoLoop) {
  Place("MapObject", Masked);
  Start();
  BaseObjectView& view = Any("it").GetView();
  int completions = 0;
  const Subscription listening = view.OnAnimationCompleteAction.On([&] { ++completions; });
  // An animation that the rig lacks has a length of 0.
  EXPECT_EQ(dynamic_cast<MapObjectView&>(view).GetAnimationDurationByName("open"), 1);
  EXPECT_EQ(dynamic_cast<MapObjectView&>(view).GetAnimationDurationByName("lost"), 0);
  view.PlayAnimation(1, "open", false);
  // "open" would end at 1 s, but "shut" replaces it at 0.5 s. At 1.25 s "open" must not have
  // reported, and "shut" has run for just 0.75 s.
  Wait(0.5);
  view.PlayAnimation(0, "shut", false);
  // "None" starts nothing, so it neither replaces "shut" nor reports an end of its own.
  view.PlayAnimation(0, "None", false);
  Wait(0.75);
  EXPECT_EQ(completions, 0);
  Wait(2);
  EXPECT_EQ(completions, 1);
  // Two seconds are two rounds of "idle", and a loop reports none of them.
  view.PlayAnimation(0, "idle", true);
  Wait(2);
  view.PlayReversedAnimation([&] { ++completions; }, 0);
  EXPECT_EQ(completions, 1);

  // A hidden view does not make its caller wait: the count rises from 1 to 2 within a frame,
  // though "open" lasts a second.
  view.HideView(true);
  view.PlayAnimation(0, "open", false);
  EXPECT_EQ(SeenAfter(Frame), "");
  EXPECT_TRUE(view.IsViewHidden());
  EXPECT_EQ(completions, 2);
}

// A child that already has the expected name is used as it is. There is still one sprite renderer
// afterwards, and its order of -10 has not been overwritten.
TEST_F(ObjectViews, APreparedChildKeepsItsPlaceInThePaintingOrder) {
  Place(
      "MapObject", TwoSided, "", "",
      R"(, "children": [{"name": "InsideViewer", "components": [{"class": "SpriteRenderer", "sortingOrder": -10}]}])");
  Start();
  EXPECT_EQ(Seen(), "in");
  ASSERT_EQ(It().All<SpriteRenderer>().size(), 1);
  EXPECT_EQ(It().InChildren<SpriteRenderer>()->sortingOrder, -10);
}

TEST_F(ObjectViews, AChairsMaskHasItsNumberAndIsPaintedBeforeWhoeverSitsInIt) {
  Place("MapObject", Masked, R"(, "type": "Chair", "stencilMaskRefValue": 7)");
  Start();
  EXPECT_EQ(Seen(), "in");
  Thing("it").TryInteract();
  // At rest only the picture was seen. The rig and both masks come with the interaction, and the
  // cutout carries the number given in the model.
  EXPECT_EQ(SeenAfter(0.1), "leaf in cut#7 arm");

  // The sitter shares the sorting layer of the chair, so that position and order decide the turn
  // and not the layer.
  SpriteRenderer& sitter = game->world.Create("Sitter").Add<SpriteRenderer>();
  sitter.sprite = Asset<Sprite>("lawn");
  sitter.sortingLayer = Any("it").GetView().GetSortingLayerID();
  sitter.Owner().SetPosition(It().Position() + Vec3(0, 0.25f));
  Camera& camera = game->world.Create("Eye", &It()).Add<Camera>();
  Drawing& drawing = game->world.Use<Drawing>();
  // Sorting looks at height and depth together, so the 0.25 that the sitter is raised counts.
  drawing.sortAxis = {0, 1, 1};
  DrawList list;
  drawing.Collect(camera, list);
  // The turn is the index of the first batch with this texture. One that is not painted gets the
  // number of batches, which is beyond each real index.
  const auto turnOf = [&](const char* sprite) {
    return std::ranges::find(list.Batches(), Asset<Sprite>(sprite)->texture.get(), &DrawList::Batch::texture) -
           list.Batches().begin();
  };
  // The cutout must write its stencil before the sitter is painted, and the arm must come after to
  // cover them.
  EXPECT_LT(turnOf("cut"), turnOf("lawn"));
  EXPECT_LT(turnOf("lawn"), turnOf("arm"));
}

TEST_F(ObjectViews, TheMasksOfOneLookDoNotLieOverTheNext) {
  Place("MapObject", std::string(Masked) + R"(, {"id": "new", "parentStateId": "old",
      "insideSpriteSet": {"staticView": "lawn"}})",
        R"(, "type": "Chair", "stencilMaskRefValue": 7)");
  Start();
  Thing("it").TryInteract();
  Wait(0.1);
  Thing("it").StopInteract();
  // Long enough for "open" and "shut", a second each, so that the upgrade begins from rest.
  Wait(2.5);
  Any("it").UpgradeToState(0, true);
  // The new look has no masks, and those shown during the interaction must not remain over it.
  EXPECT_EQ(SeenAfter(0.2), "lawn");
}

TEST_F(ObjectViews, ADoorsRigBelongsToTheOutsideAndItsMasksToBothSides) {
  Place("DoorObject", Masked, R"(, "type": "Door", "stencilMaskRefValue": 3)");
  Start();
  EXPECT_EQ(Seen(), "in");
  Any("it").GetView().PlayAnimation(0, "open", false);
  // From inside, opening brings the cutout but no "leaf", since a door's rig is faded with the
  // outside.
  EXPECT_EQ(Seen(), "in cut#3");
  // The inside is stated first, as the first status would otherwise be shown without a fade.
  GoOut(false);
  GoOut(true);
  // A quarter of the way, the mask has already changed to "far cut" and fades in anew with the
  // outside, keeping its number.
  EXPECT_EQ(SeenAfter(Frame + 0.125), "leaf@25 in@75 far cut@25#3 out@25");
  EXPECT_EQ(SeenAfter(1), "leaf far cut#3 out");
  // Hiding and showing again must bring back the same side, not the look from the start.
  for (const HiddenState state : {HiddenState::HideObject, HiddenState::ShowObject})
    Any("it").SetHidden(state), Wait(1);
  EXPECT_EQ(Seen(), "leaf far cut#3 out");
  GoOut(false);
  EXPECT_EQ(SeenAfter(1), "in cut#3");
}

TEST_F(ObjectViews, AClosingDoorSwingsBackForTheNextOneAndClosesLater) {
  Place("DoorObject", Masked, R"(, "type": "Door")");
  Start();
  DoorObject& door = Thing<DoorObject>("it");
  door.OpenDoor();
  // "open" lasts 1 s and is over by now, so the door really stands open when it closes.
  Wait(1.25);
  door.CloseDoor();
  Wait(0.5);
  EXPECT_EQ(Playing().animation, "shut");
  // About 0.5 s into "shut"; the next opening has to continue from here and not jump to a start.
  const float reached = Playing().time;
  door.OpenDoor();
  Wait(0.5);
  // Time runs backward at half speed: 0.5 s of waiting takes 0.25 s off the animation. The
  // tolerance leaves room for whole frames.
  EXPECT_NEAR(Playing().time, reached - 0.25, 0.07);
  Wait(2);
  // The way back ends at 0.1 s and not at 0, and the door counts as open there.
  EXPECT_FLOAT_EQ(Playing().time, 0.1f);
  EXPECT_EQ(State("it"), "Interaction");
  door.CloseDoor();
  // More than the whole length of "shut", so the door has closed wherever it began.
  Wait(1.25);
  EXPECT_EQ(State("it"), "Idle");
}

TEST_F(ObjectViews, AWindowHasItsMasksAtRest) {
  Place("WindowObject", Masked, R"(, "type": "Window", "stencilMaskRefValue": 4)");
  Start();
  // A chair shows its masks when it is used, whereas a window has them without any interaction.
  EXPECT_EQ(Seen(), "in cut#4 arm");
  Any("it").SetHidden(HiddenState::HideObject);
  EXPECT_EQ(SeenAfter(0.1), "");
}

TEST_F(ObjectViews, ABlockerIsSeenOnlyInAnEditor) {
  Place("WallBlockerObject", R"({"id": "only"})");
  // The view with its preview picture is added to the JSON of the object that Place has just put
  // last in its room. This must happen before the world is started from it.
  scene["children"].Items()[1]["children"].Items()[0]["children"].Items().back()["components"].Add(
      Json::Parse(R"({"class": "WallBlockerObjectView", "editorPreview": "lawn"})"));
  Start();
  // In the game the preview picture is not painted, though the component is there.
  EXPECT_EQ(Seen(), "");
  Load(&IsometricWorld::StartEditorWorld);
  EXPECT_EQ(SeenAfter(0.1), "lawn");
}

TEST_F(ObjectViews, AnEditorShowsAnAnimatedDoorByItsRigAndItsMask) {
  Place("DoorObject", R"({"id": "old", "skeletonAnimationTemplate": "swing", "idleAnimationName": "idle",
      "insideSpriteSet": {"staticView": "in", "cutoutMask": "cut", "interactionMask": "arm"}})",
        R"(, "type": "Door", "stencilMaskRefValue": 3)");
  Load(&IsometricWorld::StartEditorWorld);
  // The idle animation has the rig stand in for "in", and a door has no use for the "arm" that the
  // look also names.
  EXPECT_EQ(SeenAfter(0.1), "leaf cut#3");
}

TEST_F(ObjectViews, AnEditorShowsTheOutsideWhenItsRoomSaysSo) {
  Place("MapObject", TwoSided);
  Load(&IsometricWorld::StartEditorWorld);
  EXPECT_EQ(SeenAfter(0.1), "in");
  Room("hall").SetOutdoorPreviewMode(true);
  // An editor does not fade. "in" stays beside "out", because RefreshView empties a sprite only
  // while the inside is previewed.
  EXPECT_EQ(SeenAfter(0.1), "in out");
  Room("hall").SetOutdoorPreviewMode(false);
  EXPECT_EQ(SeenAfter(0.1), "in");
}

TEST_F(ObjectViews, ParticlesSortWithTheirViewWhileTheyAreOn) {
  files.push_back({"Lamp.json", R"({"name": "Lamp", "components": [{"class": "MapObjectView"},
      {"class": "MapObject", "localModel": {"id": "it", "floorLevel": "Main"}, "upgradeData": [{"id": "old"}]}],
      "children": [{"name": "Smoke", "active": false, "components": [{"class": "ParticleSystem"},
          {"class": "ParticleEffectView", "baseObjectView": "", "OrderOffset": 5}]}]})"});
  Add(R"({"template": "Lamp", "name": "lamp"})");
  // The template must pass the check of the content before it is used.
  EXPECT_EQ(Mistakes(), "");
  Start();
  Object& smoke = *It().FindChild("Smoke");
  const ParticleSystem& particles = *smoke.Get<ParticleSystem>();
  smoke.SetActive(true);
  // The offset of 5 is added to the order of the view: 120 becomes 125.
  Any("it").SetSortingLayer("Sky", 120);
  smoke.SetActive(false);
  // The smoke is off here, so this change does not reach it, and it keeps the "Sky" and 125 from
  // before.
  Any("it").SetSortingLayer("Cellar", 0);
  EXPECT_EQ(particles.sortingLayer.Name(), "Sky");
  EXPECT_EQ(particles.sortingOrder, 125);
}

// --- modifiers

struct ModifierViews : ViewsTest {
  // Five tiles of "in" and "lawn" in a row, which begin 0.02 s after each other.
  void Lay(const std::string& model = "") {
    // Each tile is animated by a copy of the rig whose "picture" is replaced by the sprite of the
    // tile. "planks" is the old tile, which tells whether the former look is still there.
    Place("MapModifier", R"({"id": "old", "complexView": [{"elementPosition": [0, 0], "elementSprite": "planks"}]},
        {"id": "new", "parentStateId": "old", "skeletonAnimationTemplate": "swing", "upgradeAnimationName": "pop",
         "upgradeAnimationSettings": {"isReplaceAttachment": true, "attachmentName": "picture"},
         "complexView": [{"elementPosition": [0, 0], "elementSprite": "in"}, {"elementPosition": [1, 0], "elementSprite": "lawn"},
                         {"elementPosition": [2, 0], "elementSprite": "lawn"}, {"elementPosition": [3, 0], "elementSprite": "lawn"},
                         {"elementPosition": [4, 0], "elementSprite": "lawn"}]})",
          R"(, "type": "Modifier", "complexSize": [[1, 1]])" + model);
    Start();
  }
};

TEST_F(ModifierViews, NewTilesAppearFromLeftToRightAndStayAfterTheLast) {
  Lay();
  EXPECT_EQ(Seen(), "planks");
  // The tile map must lie on the cell that the model names, not at the origin of the object.
  EXPECT_EQ(It().InChildren<TileMapRenderer>()->Bounds().Center(), Middle({4, 8}).XY());
  Any("it").UpgradeToState(0, true);
  // The second tile starts after 0.02 s, so it depends on the length of a frame whether it is
  // there yet.
  EXPECT_THAT(SeenAfter(2 * Frame), testing::AnyOf("planks in", "planks in lawn"));
  // The last of the five starts after 4 * 0.02 = 0.08 s. The old tile remains beneath until the
  // animations are done.
  EXPECT_EQ(SeenAfter(0.5), "planks in lawn lawn lawn lawn");
  std::set<const Rig*> rigs;
  for (const RigPlayer* player : It().All<RigPlayer>()) rigs.insert(player->GetRig().get());
  // Five players share two rigs, one for each different sprite. The asset itself must keep its
  // "leaf", as other objects use it.
  EXPECT_EQ(rigs.size(), 2);
  EXPECT_EQ(Asset<Rig>("swing")->FindAttachment("default", "front", "picture")->sprite, Asset<Sprite>("leaf"));

  Wait(0.5);  // the first has ended
  EXPECT_EQ(State("it"), "Upgrade");
  // The last tile ends at 1.08 s. Not until then is the upgrade over, the players gone and the
  // five tiles laid in the map.
  Wait(0.25);
  EXPECT_EQ(State("it"), "Idle");
  EXPECT_FALSE(It().InChildren<RigPlayer>());
  EXPECT_EQ(It().InChildren<TileMap>()->Cells().size(), 5);
  EXPECT_THAT(Seen(), testing::Not(testing::HasSubstr("planks")));
}

TEST_F(ModifierViews, FlippedTilesAreAnimatedWhereTheyWillLie) {
  Lay(R"(, "flip": true)");
  Any("it").UpgradeToState(0, true);
  Wait();
  // Flipping swaps the axes: the element at (4, 0) is animated under the name of cell (0, 4). The
  // map is flipped itself, so its own cell {4, 0} must lie at the same place.
  const Object* last = It().FindChild("AnimationPlayer_(0, 4, 0)");
  ASSERT_TRUE(last);
  EXPECT_EQ(last->Position(), It().InChildren<TileMap>()->CellToWorld({4, 0}));
  // Stopping drops the upgrade animation for good; after 2 s the new tiles have still not been
  // laid.
  Any("it").GetView().StopAnimation();
  EXPECT_EQ(SeenAfter(2), "planks");
}

TEST_F(ModifierViews, ItFadesAloneAndIsHiddenAndSelected) {
  Lay();
  BaseObjectView& view = Any("it").GetView();
  view.PlayFadeEffect(0.25f);
  EXPECT_EQ(Seen(), "planks~25");
  // The view fades with a material of its own. Writing to the shared asset would fade whatever
  // else uses it.
  EXPECT_EQ(*Asset<Material>("Faded")->properties.numbers.Find("_FadeIntensivity"), 1);
  view.StopFadeEffect();
  EXPECT_EQ(Seen(), "planks");
  view.PlaySelectionEffect();
  EXPECT_EQ(Seen(), "planks*");
  view.HideView(true);
  EXPECT_EQ(Seen(), "");
  EXPECT_TRUE(view.IsViewHidden());
}

// --- models

struct ModelViews : ViewsTest {
  void Build() {
    // Each look has a model of its own, and number 1 stands for the looped "Whirl" in the tests
    // that set an animation state.
    Place("MapObject3D", R"({"id": "old", "stateViewTemplate3D": "Mill"},
        {"id": "new", "parentStateId": "old", "stateViewTemplate3D": "Pump"})",
          "", R"(, "mapObjectAnimationData": [{"Number": 1, "Animation": "Whirl", "IsLooped": true}])");
    Start();
  }
  std::string Shown() const {  // "old Idle"
    std::vector<std::string> all;
    // Inactive animators are left out, so this names the model on show and not those kept for
    // other looks.
    for (Animator* animator : It().All<Animator>())
      all.push_back(animator->Owner().name + ' ' + animator->State().name.Name());
    return Join(all, ", ");
  }
};

TEST_F(ModelViews, AModelStandsInTheMapsPerspectiveAndIsSeenFromAbove) {
  Build();
  const Quaternion turn = It().FindChild("old")->Rotation();
  const Vec3 up = turn * Vec3(0, 1, 0), ahead = turn * Vec3(0, 0, 1);
  EXPECT_NEAR(up.x, 0, 1e-4);
  // A length of 1 with a depth of -0.5 means a lean of 30 degrees.
  EXPECT_NEAR(up.z, -0.5, 1e-4);  // its top leans toward the camera
  // Its forward direction runs along the map's diagonals, one up for two across.
  EXPECT_NEAR(std::abs(ahead.y / ahead.x), 0.5, 1e-4);
}

TEST_F(ModelViews, ItsOutsideFadesInOverItsInside) {
  Build();
  EXPECT_EQ(Seen(), "in");
  GoOut(false);
  GoOut(true);
  // Half of the 0.5 s gives 50 percent. "in" has no mark, since the adapter ignores alpha for the
  // inside.
  EXPECT_EQ(SeenAfter(Frame + 0.25), "in out@50");
  Any("it").HideObject(true);
  EXPECT_EQ(SeenAfter(1), "");
  Any("it").HideObject(false);
  // The crossfade has gone on while the object was hidden, so the outside returns at full
  // strength.
  EXPECT_EQ(Seen(), "in out");
}

TEST_F(ModelViews, ItIsUsedAndUpgradedAndKeepsOneModelForEachLook) {
  Build();
  Thing("it").TryInteract();
  Wait(0.5);
  EXPECT_EQ(Shown() + ' ' + State("it"), "old Used Interaction");
  Thing("it").StopInteract();
  // Left takes 0.5 s before the model is back in Idle, and the object follows it.
  Wait(1);
  EXPECT_EQ(Shown() + ' ' + State("it"), "old Idle Idle");

  Any("it").UpgradeToState(0, true);
  Wait(0.1);
  EXPECT_EQ(Shown() + ' ' + State("it"), "new Idle Idle");
  // Activating with the first model returns to "old". The two animators counted below show that
  // its model was kept and not built anew.
  Any("it").Activate(Any("it").model, nullptr, *services);
  Wait(0.1);
  EXPECT_EQ(Shown(), "old Idle");
  EXPECT_EQ(It().All<Animator>(Include::Inactive).size(), 2);
}

TEST_F(ModelViews, AnEditorSeesItAtRestAndCanStopWhatItPlays) {
  Build();
  Load(&IsometricWorld::StartEditorWorld);
  EXPECT_EQ(SeenAfter(0.1) + ", " + Shown(), "in, old Idle");
  // Whirling has no transition out, so without StopAnimation the model would stay in it.
  Any("it").GetView().PlayAnimation(0, "Whirl", false);
  Wait(0.1);
  EXPECT_EQ(Shown(), "old Whirling");
  Any("it").GetView().StopAnimation();
  EXPECT_EQ(Shown(), "old Idle");
}

TEST_F(ModelViews, ItTellsWhenItsOwnUpgradeHasEnded) {
  Build();
  auto& model = *It().InChildren<ViewRenderModel3D>();
  Thing("it").SetAnimationState(1);
  Wait(0.5);
  std::string ended;
  const Subscription listening = model.OnAnimationStateChanged.On([&] { ended += Shown() + ' '; });
  // Rising can be entered from Idle alone, so Deactivate has to end the whirling before the
  // upgrade is asked for.
  model.Deactivate();
  model.ShowUpgradeHide();
  Wait(0.25);
  // 0.25 s is half of Rising, and nothing may be reported yet.
  EXPECT_EQ(Shown() + ended, "old Rising");
  Wait(1);
  // Reported once, and with Risen already reached; a second report would lengthen the text.
  EXPECT_EQ(ended, "old Risen ");
}

TEST_F(ModelViews, ItsLoopRunsAgainAfterARestart) {
  Build();
  Thing("it").SetAnimationState(1);
  Wait(1);
  EXPECT_EQ(Shown(), "old Whirling");
  // The animation state belongs to what a restart keeps, so the loop is there without being set
  // again or waited for.
  Start();
  EXPECT_EQ(Shown(), "old Whirling");
}

TEST_F(ModelViews, OneWithoutAnAnimatorIsLeftAsSoonAsItIsUsed) {
  Build();
  // Without an animator no state can tell that the interaction has ended, so the object must
  // return to Idle by itself and not wait.
  It().InChildren<ViewRenderModel3D>()->animationDriver = nullptr;
  Thing("it").TryInteract();
  Wait(0.1);
  Thing("it").StopInteract();
  Wait(0.1);
  EXPECT_EQ(State("it"), "Idle");
}

TEST_F(ModelViews, TheCheckRefusesALookThatCouldNeverEndItsUpgrade) {
  // "bare" names no model, and "flat" names one that the check must turn down as well. "old" shows
  // that a fit look is not reported.
  Place("MapObject3D", R"({"id": "old", "stateViewTemplate3D": "Mill"}, {"id": "bare", "parentStateId": "old"},
      {"id": "flat", "parentStateId": "old", "stateIndex": 1, "stateViewTemplate3D": "Thing"})");
  const std::string mistakes = Mistakes();
  EXPECT_THAT(mistakes, testing::AllOf(testing::HasSubstr("\"bare\""), testing::HasSubstr("\"flat\"")));
  EXPECT_THAT(mistakes, testing::Not(testing::HasSubstr("\"old\"")));
}

// --- rigs

using RigDressing = ViewsTest;

TEST_F(RigDressing, SkinsAreClonedAndOnlyWhatExistsIsDressed) {
  Start();
  // Dressing changes the rig in place, so the test works on a copy and checks at the end that the
  // asset still shows "leaf".
  const auto rig = RigDataAssetCreator::DeepCopy(Asset<Rig>("swing").get());
  const auto lawn = Asset<Sprite>("lawn");
  EXPECT_THAT(RigUtils::GenerateSlotsList(rig.get()), testing::ElementsAre("front", "back"));
  EXPECT_THAT(RigUtils::GenerateSlotsList(nullptr), testing::IsEmpty());
  // The source lies in the same rig that receives the clone, which is the case cloneSkin has to
  // survive.
  RigUtils::cloneSkin(*rig, rig->skins["default"], "twin");
  const auto front = rig->FindAttachment("default", "front", "picture");
  const auto back = rig->FindAttachment("default", "back", "picture");
  EXPECT_EQ(rig->FindAttachment("twin", "front", "picture"), front);
  EXPECT_TRUE(rig->FindAttachment("twin", "front", "spare"));

  // One pair exists, one lacks the skin and one the slot; the last two must add nothing.
  for (const auto& [skin, slot] : {std::pair{"twin", "back"}, {"lost", "back"}, {"twin", "lost"}})
    RigUtils::AddAttachment(*rig, skin, slot, "hat", front);
  EXPECT_TRUE(rig->FindAttachment("twin", "back", "hat"));
  EXPECT_FALSE(rig->FindAttachment("default", "back", "hat") || rig->FindAttachment("lost", "back", "hat") ||
               rig->FindAttachment("twin", "lost", "hat"));

  RigUtils::ReplaceAttachmentToSpriteByName(*rig, lawn, "lost", "picture", nullptr);
  EXPECT_NE(RigUtils::GetAttachmentAtlasRegion(front.get()), lawn);
  // Both slots have a "picture" and get the sprite, but each its own copy of the material, so that
  // changing one leaves the other alone.
  RigUtils::ReplaceAttachmentToSpriteByName(*rig, lawn, "default", "picture", Asset<Material>("Object"));
  EXPECT_TRUE(front->sprite == lawn && back->sprite == lawn);
  EXPECT_NE(front->material, back->material);
  EXPECT_EQ(Asset<Rig>("swing")->FindAttachment("default", "front", "picture")->sprite, Asset<Sprite>("leaf"));
  EXPECT_FALSE(RigDataAssetCreator::DeepCopy(nullptr));

  RigPlayer& player = game->world.Create("Dressed").Add<RigPlayer>();
  player.SetRig(rig);
  // The fading of 100 percent comes from the material of the attachment, and there is one word
  // because only "front" shows something.
  RigUtils::SetAttachmentRegionMaterial(front.get(), Asset<Material>("Faded"));
  EXPECT_EQ(Seen(player.Owner()), "lawn~100");
  // A material set for the slot goes before that of the attachment, so the fading gives way to the
  // star.
  RigUtils::ReplaceSharedMaterial(player, Asset<Material>("Selected"));
  EXPECT_EQ(Seen(player.Owner()), "lawn*");
}

}  // namespace
}  // namespace lumora
