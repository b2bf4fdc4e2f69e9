/*
 * Tests the customization manager on figures built from small JSON assets, together with the
 * pieces, held things and name proposals around it. The fixture starts a shell with the module,
 * installs the catalogue and replaces the random manager with dice the test controls. Tests then
 * make an avatar, which follows the saved look, or a model for previews, and compare what they
 * wear with the catalogue below.
 */
#include "engine/draw/mesh.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "framework/contracts/assets.h"
#include "modules/customization/customization_manager.h"
#include "modules/customization/random_names.h"
#include "modules/testing.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary PlayerCustomizationModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Each entry serves a case. The cap is the female default. The bowler, the male one, has a piece
// for a bone the figure lacks and a piece without a mesh. Crown and cloak have to be granted, and
// the cloak fits men alone. The coat lists a bone, Nowhere, that the skeleton doesn't have.
constexpr const char* HatsAndCoats = R"({"class": "CustomizationConfigInstaller", "Config": {"Categories": [
  {"Id": "Hat", "Name": "Hats", "Items": [
    {"id": "cap", "availableForGender": "Female", "isDefault": true,
     "Items": [{"Type": "Mesh", "MeshSceneObject": "Piece", "Parent": "Head", "MeshOffset": [0, 2, 0]}]},
    {"id": "bowler", "availableForGender": "Male", "isDefault": true,
     "Items": [{"Type": "Mesh", "MeshSceneObject": "Piece", "Parent": "Tail"}, {"Type": "Mesh", "Parent": "Head"}]},
    {"id": "crown", "availableForGender": "Both", "isGrantedByDefault": false,
     "Items": [{"Type": "Mesh", "MeshSceneObject": "Piece", "Parent": "Head"}]}]},
  {"Id": "Coat", "Name": "Coats", "Items": [
    {"id": "red", "availableForGender": "Both",
     "Items": [{"Type": "SkinnedMesh", "MeshSceneObject": "Body", "RootBone": "Root", "Bones": ["Head", "Nowhere"]},
               {"Type": "Material", "MaterialToModify": "Cloth", "SourceMaterial": "Red"}]},
    {"id": "cloak", "availableForGender": "Male", "isGrantedByDefault": false}]}]}})";

// The percent sign is the place for the component class. Two bones are called Head, one at height
// 9 under Root and one at height 5 under Foot, so a test can tell which of them a piece hangs on.
constexpr const char* BareFigure =
    R"({"components": [{"class": "SortingGroup"}, {"class": "%", "RootSkeleton": "Root"}],
  "children": [{"name": "Root", "children": [
    {"name": "Head", "position": [0, 9, 0]}, {"name": "Foot", "children": [{"name": "Head", "position": [0, 5, 0]}]}]}]})";

// Someone whose figure can be dressed, with two hats to begin with.
class PlayersFigure : public ShellTest {
 protected:
  PlayersFigure() {
    const auto figure = [](const char* componentClass) {
      std::string text = BareFigure;
      return text.replace(text.find('%'), 1, componentClass);
    };
    Start({{"PopupsFader.json", R"({})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"error_popups_module", {{"MessagePopupsConfigInstaller.json", R"({"class": "PopupsConfigInstaller"})"}}},
           {"player_customization_module",
            {{"PlayerCustomizationConfig.json", HatsAndCoats},
             {"Piece.json", R"({"components": [{"class": "MeshRenderer"}]})"},
             {"Body.json",
              R"({"components": [{"class": "MeshRenderer"}, {"class": "SkinnedMeshBones", "Renderer": ""}]})"},
             {"Cloth.json", R"({"class": "Material", "properties": {"numbers": {"shine": 3}}})"},
             {"Red.json", R"({"class": "Material", "properties": {"colors": {"_Color": "#ff0000"}}})"},
             {"Avatar.json", figure("ActivePlayerCustomizationInstance")},
             {"Model.json", figure("PreviewPlayerCustomizationInstance")}}}},
          PlayerCustomizationModule());
    Install(*Load<CustomizationConfigInstaller>(CustomizationConfigInstaller::CUSTOMIZATION_CONFIG_NAME), *project);
    // Must come before the manager is fetched, because its Inject keeps the random manager it is
    // given.
    project->Rebind<IRandomManager>().Instance(dice);
    manager = project->Get<IPlayerCustomizationManager>();
  }

  template <class T>
  std::shared_ptr<T> Load(const std::string& name) {
    return Module()->Get<IAssetsManagerSync>()->Load<T>(name);
  }
  std::shared_ptr<Container> Module() { return project->Get<Container>("PlayerCustomizationContainer"); }
  template <class T>
  T& Make(const std::string& name) {
    T& made = *Instantiate(*Module(), *Load<Template>(name)).template Get<T>();
    Step();
    return made;
  }
  ActivePlayerCustomizationInstance& Avatar() { return Make<ActivePlayerCustomizationInstance>("Avatar"); }
  PreviewPlayerCustomizationInstance& Model() { return Make<PreviewPlayerCustomizationInstance>("Model"); }
  // An empty string stands for a category in which nothing is worn.
  static std::string Wears(const PlayerCustomizationInstance& figure, const std::string& category) {
    const AppliedCustomization* const worn = figure.AppliedCustomizations.Find(category);
    return worn ? worn->Entity->Id() : "";
  }
  // The category must be worn, as the result of Find is used unchecked.
  static const std::vector<Ref<Object>>& Pieces(const PlayerCustomizationInstance& figure,
                                                const std::string& category) {
    return figure.AppliedCustomizations.Find(category)->Objects;
  }

  const std::shared_ptr<LoadedDice> dice = std::make_shared<LoadedDice>();
  std::shared_ptr<IPlayerCustomizationManager> manager;
};

TEST_F(PlayersFigure, PiecesHangOnTheLastBoneOfTheirNameAndMaterialsChangeForAll) {
  auto& avatar = Avatar();
  ASSERT_EQ(Wears(avatar, "Hat"), "cap");
  // The Head under Foot is at height 5 and the cap's offset adds 2, which makes 7. On the other
  // Head it would be 9 + 2 = 11.
  EXPECT_EQ(Pieces(avatar, "Hat")[0]->Position(), Vec3(0, 7, 0));
  ASSERT_EQ(Wears(avatar, "Coat"), "red");
  // Both listed bones count, even though Nowhere is not in the skeleton.
  EXPECT_EQ(Pieces(avatar, "Coat")[0]->Get<MeshRenderer>()->BoneCount(), 2u);
  const auto& item = *avatar.AppliedCustomizations.Find("Coat")->Entity;
  EXPECT_EQ(item.Items[1].MaterialToModify->GetColor(), Color(1, 0, 0));
  // The shine comes from Cloth and outlives the change, while the colour now comes from Red.
  EXPECT_EQ(*item.Items[1].MaterialToModify->properties.numbers.Find("shine"), 3);
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(PlayersFigure, WhatItHoldsStaysUprightInARaisedHand) {
  auto& avatar = Avatar();
  Object& held = *Pieces(avatar, "Hat")[0];
  held.Add<HeldThing>();
  Object& hand = *held.Parent();
  // The hand is tilted about two axes and the whole figure is turned by 90 degrees about the
  // vertical. The held thing should take over just the turn: its up stays (0, 1, 0), and its ahead
  // goes from (0, 0, 1) to (1, 0, 0).
  hand.SetLocalEuler({30, 0, 150});
  avatar.Owner().SetLocalEuler({0, 90, 0});
  Step();
  const Vec3 up = held.ToWorld({0, 1, 0}) - held.Position(), ahead = held.ToWorld({0, 0, 1}) - held.Position();
  EXPECT_NEAR(up.y, 1, 0.001);
  EXPECT_NEAR(ahead.x, 1, 0.001) << "it turns with the figure";
  // Only the rotation is put right. The place still follows the tilted hand, with the cap's offset
  // of 2 measured along the hand's own axes.
  EXPECT_EQ(held.Position(), hand.ToWorld({0, 2, 0}));
}

TEST_F(PlayersFigure, WhoeverWritesACatalogueCanReadHowManyBonesAPieceHas) {
  // The recorder has to be there before the avatar is made, since the line is written while that
  // happens. The 2 matches the two bones listed for the coat.
  const log::Recorder log;
  Avatar();
  EXPECT_EQ(log.Text(), "2\n");
}

TEST_F(PlayersFigure, WhatAnItemLacksLeavesTheRestOfIt) {
  auto& model = Model();
  // The bowler is still reported as put on, though neither of its pieces can be made, and the coat
  // after it is dressed as usual.
  EXPECT_THAT(manager->InitializePreview(model, Gender::Male), ElementsAre(Pair("Hat", "bowler"), Pair("Coat", "red")));
  EXPECT_THAT(Pieces(model, "Hat"), IsEmpty());
  // Just one error is expected: the piece whose parent bone is missing adds none of its own.
  EXPECT_THAT(errors, ElementsAre("PlayerCustomizationManager:: Item bowler doesn't have a mesh!"));
}

TEST_F(PlayersFigure, ASavedLookShowsAtOnceOnTheAvatarInTheWayItIsShown) {
  auto& avatar = Avatar();
  std::vector<std::string> names;
  const Subscription hearing = avatar.NameUpdated.On([&](const std::string& name) { names.push_back(name); });
  // Hidden and moved to another layer before the change, to see that pieces made later take over
  // both.
  avatar.SetVisible(false);
  avatar.SetupLayerName("Upstairs");
  // A Ref to the piece itself, which shows further down that the old hat is really gone and not
  // merely replaced in the list.
  const Ref<Object> cap = Pieces(avatar, "Hat")[0];

  auto& model = Model();
  manager->GrantItem("Hat", "crown", false);
  manager->InitializePreviewBasedOnSavedProfile(model);
  manager->ApplyCustomizationToPreview(model, "Hat", "crown");
  // Dressing the model has not touched the avatar, because nothing is saved yet.
  EXPECT_EQ(Wears(avatar, "Hat"), "cap");
  manager->SetName("Finch");
  manager->Save(model, true);
  Step();
  EXPECT_FALSE(cap);
  ASSERT_EQ(Wears(avatar, "Hat"), "crown");
  const auto* const crown = Pieces(avatar, "Hat")[0]->Get<MeshRenderer>();
  EXPECT_FALSE(crown->IsEnabled());
  EXPECT_EQ(crown->sortingLayer, SortingLayer("Upstairs"));
  EXPECT_TRUE(manager->IsRandomCustomization());
  EXPECT_THAT(names, ElementsAre("Finch"));

  manager->AddItemAndSave("Hat", "cap");
  // There is no balloon in the catalogue, so this call must leave the cap from the line before in
  // place.
  manager->AddItemAndSave("Hat", "balloon");
  EXPECT_EQ(Wears(avatar, "Hat"), "cap");
  // A second avatar, made after the save, has to start from the profile.
  EXPECT_EQ(Wears(Avatar(), "Hat"), "cap");
}

TEST_F(PlayersFigure, AnItemIsGrantedOnceAndNewUntilItIsLookedAt) {
  std::vector<bool> signs;
  const Subscription hearing = project->Get<SignalBus>()->On<OnPlayerCustomizationItemNewStateChanged>(
      [&](const auto& signal) { signs.push_back(signal.AnyItemNew); });
  // Refused because the cap is granted by default; the balloon on the next line because it is
  // unknown. Neither sends a signal.
  EXPECT_FALSE(manager->GrantItem("Hat", "cap", true));
  EXPECT_FALSE(manager->GrantItem("Hat", "balloon", true));
  EXPECT_TRUE(manager->GrantItem("Coat", "cloak", true));  // it doesn't fit her
  EXPECT_FALSE(manager->IsAnyItemNew());
  EXPECT_TRUE(manager->GrantItem("Hat", "crown", true));
  EXPECT_FALSE(manager->GrantItem("Hat", "crown", true));
  EXPECT_TRUE(manager->IsItemGranted("Hat", "crown") && manager->IsItemNew("Hat", "crown"));
  manager->MarkItemNewState("Hat", "crown", false);
  manager->MarkItemNewState("Hat", "crown", false);
  // The cloak sends false, as it doesn't fit her, the crown sends true, and taking the crown's
  // mark away sends false. The second, equal mark and the refused grants send nothing.
  EXPECT_THAT(signs, ElementsAre(false, true, false));
}

TEST_F(PlayersFigure, WithoutNamesToProposeThePlayerWritesOne) {
  // Two ways to have no names: no text asset at all, and one that holds just a line break.
  for (const auto& names : {std::shared_ptr<TextAsset>(), std::make_shared<TextAsset>("\n")}) {
    PlayerNamesConfigInstaller installer;
    installer.Config.GenderNeutralNames = names;
    Install(installer, *project);
    RandomNameSelector selector;
    project->Inject(selector);
    EXPECT_EQ(selector.GetRandomName(), "");
    EXPECT_THAT(errors, ElementsAre("There are no names to propose for the player's figure."));
    // Emptied so that the second round has to report the error again by itself.
    errors.clear();
  }
}

TEST_F(PlayersFigure, OnlyWhatIsOwnedIsChosenAtRandom) {
  auto& model = Model();
  // The two ends of the dice. A female figure owns one suitable item in each category, so index 0
  // must come out both times. The crown would suit her but isn't granted.
  for (const double share : {0., 0.99}) {
    dice->share = share;
    EXPECT_THAT(manager->RandomizePreview(model, Gender::Female), ElementsAre(Pair("Hat", "cap"), Pair("Coat", "red")));
  }
  // This call gives the items their predicate, so it has to come before they are asked whether
  // they are granted.
  const auto all = manager->GetAvailableCustomizations();
  ASSERT_EQ(all.size(), 2u);
  EXPECT_TRUE(all[0]->ItemList()[0]->IsGranted());
  EXPECT_FALSE(all[0]->ItemList()[2]->IsGranted());
}

}  // namespace
}  // namespace lumora
