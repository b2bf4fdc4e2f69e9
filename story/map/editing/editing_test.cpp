/*
 * Tests the editor's side of map objects: how rules choose a variant, how creators place and
 * replace objects, and how template previews follow edits. Most tests add small JSON assets to the
 * file list, load an editor world with Edit, act through the factory or a creator, and then ask
 * the navigation what stands in a cell. Files have to be listed before Edit, and Wait has to pass
 * before a destroyed object is seen to be gone.
 */
#include "base/files.h"
#include "engine/draw/texture.h"
#include "engine/geometry/collider.h"
#include "engine/objects/template.h"
#include "engine/rigs/rig.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/map/editing/creators.h"
#include "story/map/editing/editor_previewers.h"
#include "story/map/editing/template_previews.h"
#include "story/map/layers/sprite_layers.h"
#include "story/map/objects/editor_input.h"
#include "story/map/objects/placement_rules.h"
#include "story/map/objects/test_objects.h"
#include "story/map/people/npc_view.h"
#include "story/map/storage/storage_service.h"
#include "story/shell/editor/undo.h"
#include "story/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;

// With only the first flag true, "edge" wins although "a" and "b" fit too, since it comes first.
// With three true flags "edge" fails on its NotThis, and "a" is the first match. "b" shares its
// pattern and so takes part in the draw, while "late" also fits but has a pattern of its own.
TEST(PlacementRules, TheFirstMatchAnswersOrAnyWithItsPattern) {
  using enum RuleNeighbor;
  RigAnimationRules set;
  set.rules = {{{{This, NotThis}}, "edge"}, {{{This}}, "a"}, {{{This, DontCare, This}}, "late"}, {{{This}}, "b"}};
  // Asks 64 times and keeps the distinct answers, so a random choice between two variants shows
  // both of them. The fixed seed below makes the draws repeatable.
  const auto answers = [&](NeighboursStatus flags) {
    std::set<std::string> all;
    for (int i = 0; i < 64; ++i) all.insert(set.GetVariant(flags));
    return all;
  };
  set.random.SetSeed(1);
  EXPECT_THAT(answers({true}), ElementsAre("edge"));
  EXPECT_THAT(answers({true, true, true}), ElementsAre("a", "b"));
  EXPECT_THAT(answers({}), ElementsAre("None"));
  set.randomize = false;
  EXPECT_THAT(answers({true, true, true}), ElementsAre("a"));
  // Now two rules answer "a", and the list of variants still names it once, after the "None" that
  // stands for no match.
  set.rules[3].variant = "a";
  EXPECT_THAT(set.GetAllVariants(), ElementsAre("None", "edge", "a", "late"));
}

// Starts each test in an editor world; the short wait lets the objects reach their editor state.
struct MapEditing : ObjectsTest {
  void Edit() {
    Load(&IsometricWorld::StartEditorWorld);
    Wait(0.1);
  }
  // Describes a template with a single look. Give walls of one set different sprites: a
  // substitution compares pictures, and would take two walls with the same one for equal.
  void WriteWall(const std::string& name, const std::string& kind, const std::string& sprite) {
    files.push_back({name + ".json", R"({"name": ")" + name + R"(", "components": [{"class": ")" + kind +
                                         R"(", "localModel": {"type": "Wall", "shouldGenerateObstacle": true},
        "upgradeData": [{"id": "plain", "insideSpriteSet": {"staticView": ")" +
                                         sprite + "\"}}]}]}"});
  }
  template <class T>
  std::shared_ptr<T> Asset(const std::string& name) {
    return game->world.Use<Assets>().Load<T>(name);
  }
};

TEST_F(MapEditing, AnObjectFollowsTheSelectionAndItsFlipUntilTheGamePlays) {
  Put("MapObject", "bench", Looks, R"(, "size": [3, 1])");
  Put("MapModifier", "path", Looks, R"(, "cellPosition": [1, 0], "complexSize": [[2, 1]])");
  Edit();
  MapObject& bench = Thing("bench");
  EXPECT_EQ(State("bench") + State("path"), "EditorEditor");
  // Selecting the path has to deselect the bench, and so does selecting nothing, which is the null
  // at the end.
  for (UpgradableMapObject* selected : {&Any("bench"), &Any("path"), &Any("bench"), (UpgradableMapObject*)nullptr}) {
    services->Dispatcher->DispatchEvent(EditorEventType::MapObjectEditorSelect, selected);
    EXPECT_EQ(View("bench").isSelected, selected == &bench);
  }

  auto& outline = bench.Owner().Add<PolygonCollider>().paths = {{{1, 2}}};
  const auto at = [&](Vec3Int cell) { return Navigation().GetUpgradableObjectByPosition(cell, FloorLevel::Main); };
  // A flip swaps the sides of a footprint. The bench, 3 by 1, reaches (6, 1) when unflipped and
  // (4, 3) when flipped; the path, 2 by 1 from (1, 0), covers (2, 0) only when unflipped. The
  // second true checks that another update with the same flip does not mirror the outline back: x
  // stays -1.
  for (const bool flip : {true, true, false}) {
    bench.model.flip = Any("path").model.flip = flip;
    bench.UpdateObjectAfterEditorsChanges();
    Any("path").UpdateObjectAfterEditorsChanges();
    EXPECT_EQ(outline[0][0].x, flip ? -1 : 1);
    EXPECT_EQ(at({4, 3}), flip ? &bench : nullptr);
    EXPECT_EQ(at({6, 1}), flip ? nullptr : &bench);
    EXPECT_EQ(at({2, 0}), flip ? nullptr : &Any("path"));
  }

  // Once the world plays, the objects leave the editor state by themselves within the wait.
  game->world.isPlaying = true;
  Wait(0.1);
  EXPECT_EQ(State("bench") + State("path"), "IdleIdle");
}

TEST_F(MapEditing, WallsAreMadeAndReplacedByTheirNeighbours) {
  WriteWall("Post", "MapObject", "grass");
  WriteWall("Rail", "MapObject", "planks");
  files.push_back({"Fence.json", R"({"class": "MapObjectRules", "defaultMapObject": "Post", "mapObjectRules": [
      {"variant": "Rail", "neighbors": ["NotThis"]}, {"variant": "Post"}]})"});
  Edit();
  FactoryService& factory = *services->Factory;
  MapObjectRules& fence = *Asset<MapObjectRules>("Fence");
  const auto& post = *fence.fallback->Top().Get<MapObject>();
  // Without a creator set for its type, the factory refuses a sample instead of cloning it.
  EXPECT_THROW(factory.Create(post), std::invalid_argument);
  factory.SetCreator<MapObject>(std::make_shared<MapObjectCreator>());

  MapObject& first = *factory.Create(*services, post, {2.7f, 1.2f}, FloorLevel::Main);
  EXPECT_EQ(first.model.cellPosition, (Vec3Int{2, 1}));
  // The rule looks at one neighbour, the next cell up the y axis, and its NotThis fits when a wall
  // stands there. For (2, 0) that is the wall at (2, 1), so a Rail is made; above (2, 2) there is
  // nothing, so a Post is.
  Component* below = factory.Create(*services, post, &fence, {2, 0}, FloorLevel::Main);
  Component* above = factory.Create(*services, post, &fence, {2, 2}, FloorLevel::Main);
  // Numbers are counted for each sample name apart, so the first Rail is 0 although a Post came
  // before it.
  EXPECT_EQ(first.model.name + below->Owner().name + above->Owner().name, "Post_0Rail_0Post_1");

  const std::string id = first.model.id;
  const Ref<Component> replaced = first, kept = above;
  // The wall at (2, 1) now has one above it and must become a Rail. The other two already have the
  // right picture and are kept.
  factory.SubstituteTemplateSamplesByRules(*services, fence, {&first, below, above}, FloorLevel::Main);
  Wait();
  EXPECT_TRUE(kept && !replaced);
  // The new object answers to the old id, but its name is drawn afresh: Rail_0 is taken, so it is
  // Rail_1. Its obstacle setting comes from the variant, not from the wall it replaced.
  const MapObject* rail = services->World->GetMapObjectById(id);
  ASSERT_TRUE(rail);
  EXPECT_EQ(rail->model.name, "Rail_1");
  EXPECT_TRUE(rail->PhysicsObstacle());
}

// An author's whole afternoon, at a fence whose pieces look like rails between others and like posts elsewhere.
TEST_F(MapEditing, AFenceIsPlacedJoinedMovedTakenBackAndSavedAsItStands) {
  for (const auto& [name, picture] : {std::pair("Post", "grass"), {"Rail", "planks"}})
    WriteWall(name, "MapObject", picture);
  // The third and sixth flags belong to the two neighbours along the row, so a piece becomes a
  // Rail only with a wall on both sides.
  files.push_back({"Fence.json", R"({"class": "MapObjectRules", "defaultMapObject": "Post", "mapObjectRules": [
      {"variant": "Rail", "neighbors": ["DontCare", "DontCare", "NotThis", "DontCare", "DontCare", "NotThis"]},
      {"variant": "Post"}]})"});
  const auto begin = [this] {
    Edit();
    services->Factory->SetCreator<MapObject>(std::make_shared<MapObjectCreator>());
  };
  const auto fence = [this] {
    std::vector<MapObject*> pieces = services->World->GetMapObjectsByType(ObjectType::Wall);
    std::erase_if(pieces, [](const MapObject* piece) { return piece->model.cellPosition.y != 1; });
    return pieces;
  };
  // Draws cells 0 to 7 of the row as text, one letter for each: the first of the piece's name, or
  // a dot where no wall stands.
  const auto row = [this] {
    std::string letters;
    for (int x = 0; x < 8; ++x) {
      const auto* piece = Navigation().GetObjectByCellPosition({x, 1}, ObjectType::Wall, FloorLevel::Main);
      letters += piece ? piece->model.name[0] : '.';
    }
    return letters;
  };
  // Collects the pieces anew each time, because an earlier join may have destroyed some of them.
  // The wait lets the replaced ones go before the row is read.
  const auto join = [&] {
    const auto pieces = fence();
    services->Factory->SubstituteTemplateSamplesByRules(*services, *Asset<MapObjectRules>("Fence"),
                                                        {pieces.begin(), pieces.end()}, FloorLevel::Main);
    Wait();
    return row();
  };

  begin();
  const auto sample = [this](const std::string& name) { return Asset<Template>(name)->Top().Get<MapObject>(); };
  MapObject* placed = nullptr;
  for (const float x : {1.f, 2.f, 3.f, 4.f})
    placed = services->Factory->Create(*services, *sample("Post"), {x, 1}, FloorLevel::Main);
  EXPECT_EQ(join(), ".PRRP...");

  // The piece at x = 4 has one neighbour and was made as a Post, so join did not replace it and
  // the pointer still holds. The same is true after the drag, when it stands alone at x = 6.
  MapObject& last = *placed;
  auto& history = game->world.Use<UndoService>();
  // Saved before the drag, so that the history holds cell 4 and not cell 6.
  history.SaveModelForHistory(last.model, last.model.id);
  auto& drag = *last.Owner().Get<BaseInputController>();
  drag.OnMousePressInEditor(Middle({4, 1}));
  drag.OnMouseDragInEditor(Middle({6, 1}));
  EXPECT_EQ(last.Owner().Position(), Navigation().CellToWorld({6, 1}));
  drag.OnMouseUpInEditor(Middle({6, 1}));
  // With x = 4 empty, the piece at 3 has become an end and turns into a Post.
  EXPECT_EQ(join(), ".PRP..P.");
  // Deactivates with the present model first, which gives up cell 6, and only then activates with
  // the saved one at cell 4.
  last.DefaultDeactivateByModel(last.model);
  last.DefaultActivateByModel(*history.GetHistoricalModel(last.model.id), *services);
  EXPECT_EQ(join(), ".PRRP...");

  const TestDataFolder folder;
  const auto pieces = fence();
  Room("garden").SaveObjectsToBundle("garden", {pieces.begin(), pieces.end()});
  // What was saved is handed to the next world as its default object data. The pieces of the first
  // world must not be used after the begin below.
  files.push_back({"Configs/SerializedData/CottageDefaultObjectData.txt",
                   ReadFile(folder.path / "VarovUvazede/AssetBundles/garden/BundleObjectData.txt").value()});
  begin();
  // The new world starts without the fence; it comes back only through the records loaded next.
  EXPECT_EQ(row(), "........");
  std::map<std::string, MapObjectModel> records;
  services->Storage->LoadObjectData("Cottage", records, true);
  // Cuts "Rail_2" down to "Rail" to find the template, which works because both names have four
  // letters. The plain clone takes its id, name and cell from the record, and no rules are asked,
  // so the row shows the looks exactly as they were saved.
  for (const auto& [id, record] : records)
    services->Factory->Create(*sample(record.name.substr(0, 4)))->DefaultActivateByModel(record, *services);
  EXPECT_EQ(row(), ".PRRP...");
}

// Raises an object to level 3, has it replaced, and reads the level of its successor. Both rules
// have no neighbours and so fit everywhere; with randomize off the first one, "New", is certain to
// be chosen. The answer is -1 if no such successor stands in the cell.
TEST_F(MapEditing, AReplacedObjectBeginsAnewButABlockerGoesOn) {
  const auto levelOfNext = [this](const std::string& kind, IFactoryCreator& creator) {
    WriteWall("Old", kind, "grass");
    WriteWall("New", kind, "planks");
    files.push_back({"Rules.json", R"({"class": "MapObjectRules", "defaultMapObject": "Old", "randomize": false,
        "mapObjectRules": [{"variant": "New"}, {"variant": "Old"}]})"});
    Edit();
    auto& old = dynamic_cast<MapObject&>(
        *creator.Create(*services, *Asset<Template>("Old")->Top().Get<MapObject>(), {2, 1}, FloorLevel::Main));
    old.ProgressModel->Upgrade("plain", 3);
    creator.SubstituteTemplateSamplesByRules(*services, *Asset<MapObjectRules>("Rules"), {&old}, FloorLevel::Main);
    // Needs no wait: the old object left the navigation when it was deactivated, though it may not
    // be destroyed yet.
    const auto* next = Navigation().GetObjectByCellPosition({2, 1}, LayerType::Object, FloorLevel::Main);
    return next && next->Owner().name == "New_0" ? next->ProgressModel->upgradeLevel : -1;
  };
  MapObjectCreator objects;
  WallBlockerCreator blockers;
  EXPECT_EQ(levelOfNext("MapObject", objects), 0);
  // Drops the three files of the first run, since the second adds its own under the same names.
  files.resize(files.size() - 3);
  EXPECT_EQ(levelOfNext("WallBlockerObject", blockers), 3);
}

TEST_F(MapEditing, TheGroundIsPaintedByItsNeighbours) {
  files.push_back({"Lawn.json", R"({"class": "MapSpriteRules", "defaultMapSprite": "grass", "mapSpriteRules": [
      {"variant": "planks", "neighbors": ["NotThis"]}]})"});
  Edit();
  auto& lawn = *Asset<MapSpriteRules>("Lawn");
  const auto grass = Asset<Sprite>("grass"), planks = Asset<Sprite>("planks");
  // The rule for planks wants the first flag to be false. That is so at (3, 10) but not at (3, 9),
  // where no rule fits and the fallback, grass, answers.
  for (const auto& [cell, picture] : {std::pair{Vec3Int{3, 9}, grass}, {{3, 10}, planks}}) {
    const auto around = Navigation().GetNeighboursStatus(cell, ObjectType::Floor, FloorLevel::Main);
    Navigation().ChangeSprite(lawn.GetVariant(around), cell, FloorLevel::Main);
    EXPECT_EQ(Navigation().GetSpriteByCellPosition(cell, FloorLevel::Main), picture) << cell.Text();
  }

  // A copy of the grass sprite still suits the template, because it lies on the same texture; a
  // sprite on another texture does not.
  const auto alike = std::make_shared<Sprite>(*grass);
  const auto other = std::make_shared<Sprite>();
  other->texture = std::make_shared<Texture>(1, 1);
  EXPECT_TRUE(lawn.IsSuitableForTemplate(alike) && !lawn.IsSuitableForTemplate(other));
  // Only the variants of the rules count as contained: grass is the fallback, and is not among
  // them.
  EXPECT_TRUE(lawn.ContainTarget(planks) && !lawn.ContainTarget(grass));
  EXPECT_EQ(lawn.GetPreviewTexture(), grass->texture);
  // Without a fallback the preview comes from the first rule instead, but the set no longer counts
  // as valid.
  lawn.fallback = nullptr;
  EXPECT_EQ(lawn.GetPreviewTexture(), planks->texture);
  EXPECT_FALSE(lawn.IsValid());
}

TEST_F(MapEditing, EachSetOfRulesTellsWhatItChoosesAndWhetherItCan) {
  WriteWall("Post", "WindowObject", "planks");
  files.push_back({"Windows.json", R"({"class": "MapObjectRules", "defaultMapObject": "Post",
      "mapObjectRules": [{"variant": "Post"}]})"});
  files.push_back({"Reeds.json", R"({"class": "RigAnimationRules", "animation": "rig",
      "animationRules": [{"animationName": "sway", "neighbors": ["This"]}]})"});
  Edit();
  auto& windows = *Asset<MapObjectRules>("Windows");
  EXPECT_TRUE(windows.IsValid() && windows.GetRulesType() == typeid(WindowObject));
  EXPECT_TRUE(windows.IsSuitableForTemplate(Asset<Template>("Post")) && !windows.IsSuitableForTemplate(nullptr));
  EXPECT_EQ(windows.GetPreviewTexture(), Asset<Sprite>("planks")->texture);
  auto& reeds = *Asset<RigAnimationRules>("Reeds");
  EXPECT_TRUE(reeds.IsValid() && reeds.GetRulesType() == typeid(Rig));
  EXPECT_EQ(reeds.GetVariant({true}) + reeds.GetVariant({}), "swayNone");

  // A set without a fallback gives null from the creator, not an exception.
  MapObjectRules blank;
  EXPECT_FALSE(blank.IsValid() || blank.GetPreviewTexture());
  EXPECT_EQ(MapObjectCreator().Create(*services, blank, {}, FloorLevel::Main), nullptr);
  // Valid rules do not help here: the sample's own type has no creator, so the factory throws.
  const auto& person = game->world.Create("Ada").Add<NpcView>();
  EXPECT_THROW(services->Factory->Create(*services, person, &windows, {}, FloorLevel::Main), std::logic_error);
}

TEST_F(MapEditing, ATemplateWithoutLooksIsLoggedUnlessItIsABlockers) {
  Edit();
  // The sample has neither a name nor looks. Its copy is called "Object_0", and only the plain
  // creator complains about the missing looks, so the log must be empty between the two calls.
  const auto& sample = game->world.Create("").Add<WallBlockerObject>();
  EXPECT_EQ(WallBlockerCreator().Create(*services, sample, {}, FloorLevel::Main)->Owner().name, "Object_0");
  EXPECT_EQ(Errors(), "");
  MapObjectCreator().Create(*services, sample, {}, FloorLevel::Main);
  EXPECT_THAT(Errors(), testing::StartsWith("You try to create invalid mapObject."));
}

// Enabling the preview of an object without looks shows nothing, and neither does an update. The
// first update after a look is added makes the child, and disabling the preview removes it by the
// next wait.
TEST_F(MapEditing, AnObjectsPreviewWaitsForItsFirstLook) {
  Edit();
  auto& object = game->world.Create("Template").Add<MapObject>();
  MapObjectTemplateScenePreview preview(*services);
  preview.EnableScenePreview(object);
  object.UpdateObjectAfterEditorsChanges();
  EXPECT_FALSE(object.Owner().FindChild("EditorPreview"));
  object.upgradeList.emplace_back();
  object.UpdateObjectAfterEditorsChanges();
  EXPECT_TRUE(object.Owner().InChildren<MapObjectEditorPreviewer>());
  preview.DisableScenePreview(object);
  Wait();
  EXPECT_FALSE(object.Owner().FindChild("EditorPreview"));
}

TEST_F(MapEditing, AModifiersPreviewShowsOneLookAndKeepsWhatIsPainted) {
  Edit();
  const auto grass = Asset<Sprite>("grass");
  auto& modifier = game->world.Create("Template").Add<MapModifier>();
  modifier.model.complexSize = {{2, 2}};
  modifier.upgradeList.resize(2);
  MapModifierTemplateScenePreview preview(*services);
  // Lists the paint layers below the modifier; there should be one at most, for the look being
  // edited.
  const auto shown = [&] { return modifier.Owner().All<TemporaryModifyTemplateLayerController>(); };
  preview.EnableScenePreview(modifier);
  EXPECT_EQ(shown().size(), 0);
  modifier.SwitchStateForEditing(modifier.upgradeList[0].id);
  ASSERT_EQ(shown().size(), 1);
  const Ref layer = *shown()[0];
  // Paints two tiles, which the previewer writes into the look as they are added.
  for (const Vec3Int cell : {Vec3Int{0, 0}, Vec3Int{1, 1}}) layer->AddSprite(grass, cell);

  // A change to the list of looks rebuilds the layer, so the old reference dies. The new layer
  // still has both tiles, because it is filled from the look.
  modifier.upgradeList.emplace_back();
  modifier.UpdateObjectAfterEditorsChanges();
  EXPECT_FALSE(layer);
  EXPECT_EQ(shown().at(0)->GetTileMapData().size(), 2);
  // At 1 by 1 only the tile at (0, 0) lies within the size, so one is left in the look after (1,
  // 1) is cut off.
  modifier.model.complexSize = {{1, 1}};
  modifier.UpdateObjectAfterEditorsChanges();
  preview.DisableScenePreview(modifier);
  EXPECT_EQ(modifier.GetComplexView().size(), 1);
  EXPECT_EQ(modifier.Owner().ChildCount(), 0);
}

}  // namespace
}  // namespace lumora
