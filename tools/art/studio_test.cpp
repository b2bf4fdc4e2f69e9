/*
 * Runs MakeArt on a tiny content folder in the temporary directory, and checks both the files that
 * it makes and the person that comes out of them. The constructor writes a full set of sources,
 * the tests edit them with Write and Change, and Make turns them into "made" inside the same
 * folder. Ada goes further: it packs the result, opens the bundles and puts the person into the
 * world, so the sources have to be changed before it is called.
 */
#include "tools/art/studio.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "base/files.h"
#include "base/text.h"
#include "engine/animation/animator.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/draw/camera.h"
#include "engine/draw/mesh.h"
#include "engine/objects/world.h"
#include "tools/art/source.h"
#include "tools/pack/packer.h"

namespace lumora::art {
namespace {

namespace fs = std::filesystem;

// The game's own moves and controller, with one small person and two small things.
struct StudioTest : testing::Test {
  // The real files are read from "content" relative to the working directory, so the tests must be
  // started in the folder that holds it.
  StudioTest() {
    for (const char* file : {"palette.json", "art/parts/faces.json"})
      Write(file, ReadFile(fs::path("content") / file).value());
    Json controller = Json::Parse(ReadFile("content/bundles/figures/Person.json").value());
    for (Json::Member& state : controller["layers"].Items()[0]["states"].Members()) state.value.Remove("behaviours");
    Write("bundles/figures/Person.json", controller.Write(true));
    Json cast = Json::Parse(ReadFile("content/art/cast.json").value());
    for (Json::Member& mood : cast["moods"].Members()) mood.value.Remove("portrait");
    // The person gets an animator with the controller "Person" that was written above, which is
    // what Ada's tests steer.
    cast["components"] = Json::Parse(R"([{"class": "SortingGroup"}, {"class": "Animator", "controller": "Person"}])");
    Write("art/cast.json", cast.Write(true));
    Write("art/parts/some.json", R"({"bead": [{"ball": [0, 0, 0, 0.1], "color": "honey"}],
                                     "clogs": {"feet": [{"use": "bead"}]}, "cap": {"head": [{"use": "bead"}]}})");
    Write("art/things/attic/some.json", R"({"pearl": {"shapes": [{"use": "bead"}]},
                                            "die": {"shapes": [{"box": [0, 0, 0, 0.1, 0.1, 0.1], "color": "sky"}]}})");
    Write("art/people/Ada.json", R"({"label": "Ada", "plate": ["sky", "sky"], "size": 0.8,
        "colors": {"skin": "sand", "hair": "cocoa", "eyes": "sky"},
        "wears": {"extra": ["clogs", "cap"]},
        "components": []})");
    // The colours decide the split that the wardrobe's test expects: "hair" gives a piece "hair",
    // "skin-" a piece "skin", and fixed colours like coral and mint a piece "cloth". So the tuft
    // falls into two pieces and the slippers stay one.
    Write("art/parts/worn.json", R"({
        "tuft": {"head": [{"ball": [0, 0, 0.3, 0.1], "color": "hair"}, {"ball": [0, 0, 0.4, 0.02], "color": "coral"}]},
        "slippers": {"feet": [{"ball": [0, 0, 0, 0.1], "color": "mint"}]},
        "mittens": {"forearms": [{"ball": [0, 0, -0.2, 0.05], "color": "skin-"}]}})");
    // Both figures share this text. The "@" becomes "F_" or "M_" below, so that their items have
    // different ids.
    const std::string body =
        R"({"colors": {"eyes": "sky"}, "wears": ["mittens"], "Hair": {"@Tuft": {"wears": ["tuft"]}},
        "Clothes": {"@Slippers": {"wears": ["slippers"]},
                    "@Prize": {"wears": ["mittens", "tuft"], "holds": {"ball": [0, 0, 0, 0.1], "color": "mint"}, "won": true}}})";
    Write(
        "art/wardrobe.json",
        R"({"names": {"Hair": "Hair", "HairColor": "Tint", "Skin": "Skin", "Clothes": "Clothes"}, "Skin": {"Sand": "sand", "Tan": "tan"}, "HairColor": {"Cocoa": "cocoa"}, "Female": )" +
            Replace(body, "@", "F_") + R"(, "Male": )" + Replace(body, "@", "M_") + "}");
  }
  ~StudioTest() override { fs::remove_all(folder); }
  void Write(const std::string& file, std::string_view text) { WriteFile(folder / file, text); }
  void Change(const std::string& file, std::string_view from, std::string_view to) {
    Write(file, Replace(ReadFile(folder / file).value(), from, to));
  }
  int Make() { return MakeArt(folder, folder / "made"); }

  // Packs the written folder together with what was made of it, then clones the person's template
  // into the world. The two bundles are kept in members, so that a test can load other clips and
  // meshes from them.
  Object& Ada() {
    Make();
    PackContent(folder / "packed", {folder, folder / "made"});
    AddEngineContent(assets);
    figures = assets.OpenBundle(folder / "packed/AssetBundles/figures");
    bundle = assets.OpenBundle(folder / "packed/AssetBundles/Ada");
    return world.Clone(bundle->Load<Template>("Ada")->Top());
  }
  // The states that it goes through meanwhile.
  std::string Run(Animator& animator, double seconds) {
    // A state is noted after a step, and only when it differs from the last one noted. Two seconds
    // in one state give one name, and a state that is left and entered again is named twice.
    std::vector<std::string> states;
    for (; seconds > 0; seconds -= 0.02) {
      world.Step(0.02);
      if (states.empty() || !animator.State().Is(states.back())) states.push_back(animator.State().name.Name());
    }
    return Join(states, " ");
  }

  // Named after the process, so that test processes running side by side don't write into each
  // other's folders.
  const fs::path folder = fs::temp_directory_path() / ("studio_test_" + std::to_string(getpid()));
  World world;
  // Belongs to the world, which must therefore be declared before it.
  Assets& assets = world.Use<Assets>();
  std::shared_ptr<AssetBundle> figures, bundle;
};

TEST_F(StudioTest, PaintsOnlyWhatHasChangedAndForgetsWhatIsGone) {
  // More than the pearl and the die alone would need.
  EXPECT_GT(Make(), 2);
  EXPECT_EQ(Make(), 0);
  const auto page = ReadFile(folder / "made/resources/things/attic/painted/0.png");
  Change("palette.json", "#ffb93e", "#0000ff");  // of a part that one thing uses
  EXPECT_EQ(Make(), 1);
  EXPECT_NE(ReadFile(folder / "made/resources/things/attic/painted/0.png"), page);

  // A new name alone paints nothing, because a thing's recipe holds its size, kind, colours and
  // shapes but not its name. The sprite's file must still move from die.json to cube.json.
  Change("art/things/attic/some.json", "\"die\"", "\"cube\"");
  fs::remove(folder / "art/people/Ada.json");
  EXPECT_EQ(Make(), 0);
  EXPECT_TRUE(fs::exists(folder / "made/resources/things/attic/cube.json"));
  EXPECT_FALSE(fs::exists(folder / "made/resources/things/attic/die.json"));
  EXPECT_FALSE(fs::exists(folder / "made/bundles/Ada"));
}

TEST_F(StudioTest, ALookThatIsChosenLaterHasATextureOfItsOwn) {
  // The first look decides: the lamp is found worn, so "new" is seen later, if ever, while neither
  // look of the mug is worn and both belong on the shared page.
  Write("art/things/attic/more.json", R"({
        "lamp": {"shapes": [{"use": "bead"}], "looks": {"worn": {"worn": true}, "new": {}}},
        "mug": {"shapes": [{"use": "bead"}], "looks": {"red": {}, "blue": {}}}})");
  Make();
  const auto textureOf = [&](const std::string& sprite) {
    return Json::Parse(ReadFile(folder / "made/resources/things/attic" / (sprite + ".json")).value())
        .At("texture")
        .Text();
  };
  for (const char* sprite : {"pearl", "lamp/worn", "mug/red", "mug/blue"})
    EXPECT_EQ(textureOf(sprite), "things/attic/painted/0") << sprite;
  EXPECT_EQ(textureOf("lamp/new"), "things/attic/lamp/new_picture");
}

TEST_F(StudioTest, MistakesOfPeopleAndMovesAreToldWithTheirPlace) {
  // Each row is a file, the text to replace, the mistake to put there, and the place and reason
  // that the message must contain. The rows for cast.json give no line, because the constructor
  // writes that file anew in the layout of Json::Write.
  const std::array<const char*, 5> cases[] = {
      {"art/people/Ada.json", "\"cap\"", "\"hood\"", "Ada.json:3:", "no part \"hood\""},
      {"art/people/Ada.json", "\"skin\"", "\"hide\"", "Ada.json:2:", "skin"},
      {"art/people/Ada.json", "[]", R"([{"name": "@lable"}])", "Ada.json:4:", "no value \"@lable\""},
      {"art/parts/some.json", "\"feet\"", "\"paws\"", "some.json:2:", "name of a bone"},
      {"art/parts/some.json", "\"cap\"", "\"cheeks\"", "some.json:2:", "in faces.json already"},
      {"art/cast.json", "\"forearmR\"", "\"wingR\"", "cast.json:", "no bone \"wingR\""},
      {"art/cast.json", R"("face": "blink")", R"("face": "wink")", "cast.json:", "no mood \"wink\""},
      {"art/cast.json", R"("number": 2)", R"("number": 1)", "cast.json:", "this number"}};
  for (const auto& [file, from, to, place, reason] : cases) {
    // Put back after each case, or the next one would meet this mistake too.
    const std::string right = ReadFile(folder / file).value();
    Change(file, from, to);
    EXPECT_THAT([&] { Make(); },
                testing::ThrowsMessage<ArtError>(AllOf(testing::HasSubstr(place), testing::HasSubstr(reason))));
    Write(file, right);
  }
}

TEST_F(StudioTest, AFootOnTheGroundStaysWhereItIsAtThePersonsSpeed) {
  // Carries the person's speed out to where the test can read it: "@speed" is replaced by the
  // number when the person is made.
  Change("art/people/Ada.json", "[]", R"([{"class": "Camera", "depth": "@speed"}])");  // any field would do
  Object& ada = Ada();
  // The speed counts cells, and the edge of a cell is the root of 0.5, about 0.71, in the world.
  const float speed = ada.Get<Camera>()->depth * std::sqrt(0.5f);  // the edge of a cell in the world
  Animator& animator = *ada.Get<Animator>();
  animator.SetFloat("Speed", 1);
  animator.Play("Walk");
  const auto foot = [&](const char* path) { return ada.FindChild(path)->Position(); };
  // Each foot is on the ground for one half of the walk. The loop doesn't start the clip again, so
  // the left foot is measured in the first half and the right foot in the second.
  const float half = animator.State().length / 2;
  for (const char* path : {"Body/Size/Hips/LegL/ShinL/FootL", "Body/Size/Hips/LegR/ShinR/FootR"}) {
    // Poses the bones without moving the time on, so that the foot's place can be read before the
    // first step.
    animator.Advance(0);
    const Vec3 planted = foot(path);
    for (int step = 0; step < 20; ++step) {
      animator.Advance(half / 20);
      // Moves the person by as much as the speed covers in that twentieth of half a walk. A foot
      // that swings back at the same speed then stays in place.
      ada.SetPosition(ada.Position() + Vec3(0, 0, speed * half / 20));
      EXPECT_LT((foot(path) - planted).Length(), 0.006f) << path << ' ' << step;  // a pixel
    }
  }
  // Without this, a speed of 0 and a foot that never moves would pass as well.
  EXPECT_GT(ada.Position().z, 0.4f);
}

TEST_F(StudioTest, APersonSitsDownUsesThingsAndActsWhenTheParametersSaySo) {
  Object& ada = Ada();
  Animator& animator = *ada.Get<Animator>();
  animator.SetBool("Sits", true);
  EXPECT_EQ(Run(animator, 2), "Idle StandToSit Sit");
  EXPECT_LT(ada.FindChild("Body/Size/Hips")->Position().z, -0.3f);  // on the seat behind her
  animator.SetBool("Sits", false);
  EXPECT_EQ(Run(animator, 2), "Sit SitToStand Idle");

  animator.SetBool("IsOpenDrawer", true);
  EXPECT_EQ(Run(animator, 0.5), "Idle open_drawer");
  animator.SetBool("IsOpenDrawer", false);
  EXPECT_EQ(Run(animator, 2), "open_drawer Idle");

  // The clip in the controller only holds a place, and the override puts a real move there.
  animator.overrides["moves/any_gesture_a"] = figures->Load<AnimationClip>("moves/wave");
  // The number is set before the trigger, so that both are there when the next step looks at them.
  animator.SetInt("AnimationNumber", 1);
  animator.SetTrigger("CustomAnimationTransition_Default");
  EXPECT_EQ(Run(animator, 1), "Idle CustomA");
  EXPECT_TRUE(ada.FindChild("Faces/laugh")->IsActive());
  animator.SetInt("AnimationNumber", 0);
  EXPECT_EQ(Run(animator, 1), "CustomA Idle");
  // The face belongs to the move: with the gesture over, the laugh goes and the smile is back.
  EXPECT_FALSE(ada.FindChild("Faces/laugh")->IsActive());
  EXPECT_TRUE(ada.FindChild("Faces/smile")->IsActive());
}

TEST_F(StudioTest, TheWardrobeSplitsWhatIsWornByItsMaterials) {
  Make();
  const fs::path made = folder / "made/bundles/player_customization_module";
  const Json catalogue = Json::Parse(ReadFile(made / "PlayerCustomizationConfig.json").value());
  // One line for each item: its id, "*" if it is the default, "!" if it has the key
  // isGrantedByDefault, then the type and the last part of the path of every mesh that is not a
  // face.
  std::string all;
  for (const Json& category : catalogue.At("Config").At("Categories").Items())
    for (const Json& item : category.At("Items").Items()) {
      all += item.At("id").Text() + (item.At("isDefault").Bool() ? "*" : "") +
             (item.Find("isGrantedByDefault") ? "!" : "");
      for (const Json& element : item.At("Items").Items())
        if (const Json* piece = element.Find("MeshSceneObject");
            piece && piece->Text().find("/faces/") == std::string::npos)
          all += ' ' + element.At("Type").Text() + piece->Text().substr(piece->Text().rfind('/'));
      all += '\n';
    }
  // What sits on the head or is held comes as a plain Mesh, what is on the forearms and feet as a
  // SkinnedMesh. The prize wears mittens and a tuft and holds a ball, so it has all four pieces.
  EXPECT_EQ(all,
            "Female* SkinnedMesh/skin\nMale* SkinnedMesh/skin\n"
            "F_Tuft* Mesh/hair Mesh/cloth\nM_Tuft* Mesh/hair Mesh/cloth\nCocoa*\nSand*\nTan\n"
            "F_Slippers* SkinnedMesh/cloth\nF_Prize! SkinnedMesh/skin Mesh/hair Mesh/cloth Mesh/held\n"
            "M_Slippers* SkinnedMesh/cloth\nM_Prize! SkinnedMesh/skin Mesh/hair Mesh/cloth Mesh/held\n");
}

TEST_F(StudioTest, WhatIsWornCanBeExchangedAndTheHeadStays) {
  Object& ada = Ada();
  MeshRenderer& extra = *ada.FindChild("Parts/extra")->Get<MeshRenderer>();
  // Of the two things listed under "extra", only the clogs are on at first, so nothing reaches
  // above the feet.
  EXPECT_LT(extra.Bounds().Max().y, 0.2f);
  // The cap has a mesh of its own in the bundle. Exchanging the mesh is enough to move the bounds
  // up to the head, and the head itself must not change.
  extra.mesh = bundle->Load<Mesh>("Ada/cap");
  EXPECT_GT(extra.Bounds().y, 0.5f);
  EXPECT_GT(ada.FindChild("Parts/head")->Get<MeshRenderer>()->Bounds().width, 0.3f);
}

}  // namespace
}  // namespace lumora::art
