/*
 * Opens a template with one component in an editor's world, lays a scene preview over it and
 * compares short texts of what can be seen. Open() comes first in a test, since it sets the object
 * and the preview that the helpers use. Then the test drives the previewer directly, or edits the
 * object's model and announces it with UpdateObjectAfterEditorsChanges().
 */
#include "engine/geometry/collider.h"
#include "engine/objects/template.h"
#include "story/map/editing/editor_previewers.h"
#include "story/map/editing/template_previews.h"
#include "story/map/objects/views/test_views.h"

namespace lumora {
namespace {

struct Previewers : ViewsTest {
  // A template on the table of an editor: it belongs to no map.
  template <class Preview>
  void Open(const std::string& component) {
    // The argument starts with the quoted class name and may go on with further fields; the tail
    // closes the JSON.
    files.push_back({"Edited.json", R"({"name": "Edited", "components": [{"class": )" + component + "}]}"});
    Load(&IsometricWorld::StartEditorWorld);
    edited = game->world.Clone(Asset<Template>("Edited")->Top()).Get<UpgradableMapObject>();
    preview = std::make_unique<Preview>(*services);
    preview->EnableScenePreview(*edited);
  }
  template <class T>
  T* Part() const {
    return edited->Owner().InChildren<T>();
  }
  std::string Shown() const {
    const RigPlayer* rig = Part<RigPlayer>();
    return Seen(edited->Owner()) + (rig ? ' ' + rig->Current(0)->animation : "");
  }

  Ref<UpgradableMapObject> edited;
  std::unique_ptr<ITemplateScenePreview> preview;
};

TEST_F(Previewers, AnObjectShowsALooksPictureOrOneOfItsAnimationsAndFollowsEdits) {
  Open<MapObjectTemplateScenePreview>(R"("MapObject", "upgradeData": [
      {"id": "old", "outsideSpriteSet": {"staticView": "out"}, "skeletonAnimationTemplate": "swing",
       "idleAnimationName": "None", "paths": [[[0, 0], [1, 0], [1, 1]], [[2, 0], [3, 0], [3, 1]]]},
      {"id": "new", "parentStateId": "old", "skeletonAnimationTemplate": "swing", "idleAnimationName": "idle",
       "upgradeAnimationName": "pop", "startInteractionAnimationName": "open", "endInteractionAnimationName": "shut"}])");
  using P = MapObjectEditorPreviewer;
  EXPECT_EQ(Shown(), "out");
  // The numbers are indexes into upgradeList. Going from "leaf pop" back to "out" also proves that
  // the rig is gone, since its animation would follow the picture. Look 0 has a rig template too,
  // but its idle animation is "None".
  const std::tuple<void (P::*)(size_t), size_t, const char*> steps[] = {
      {&P::SetUpgade, 0, "out"},  {&P::SetPreview, 1, "leaf idle"},       {&P::SetUpgade, 1, "leaf pop"},
      {&P::SetPreview, 0, "out"}, {&P::StartInteraction, 1, "leaf open"}, {&P::EndInteraction, 1, "leaf shut"}};
  for (const auto& [operation, look, expected] : steps) {
    (Part<P>()->*operation)(look);
    EXPECT_EQ(Shown(), expected);
  }

  EXPECT_EQ(Part<PolygonCollider>()->paths.size(), 2);
  edited->upgradeList[0].paths.pop_back();
  // "out" stays set, so "in" shows that the inside picture is preferred, and that the update went
  // from look 1 back to look 0.
  edited->upgradeList[0].insideSpriteSet.staticView = Asset<Sprite>("in");
  edited->UpdateObjectAfterEditorsChanges();
  EXPECT_EQ(Shown(), "in");
  ASSERT_EQ(edited->Owner().All<PolygonCollider>().size(), 1);
  EXPECT_EQ(Part<PolygonCollider>()->paths, edited->upgradeList[0].paths);

  preview->DisableScenePreview(*edited);
  Wait();
  edited->UpdateObjectAfterEditorsChanges();
  EXPECT_EQ(Shown(), "");
}

TEST_F(Previewers, AModelIsShownByItsOwnView) {
  Open<MapObject3DTemplateScenePreview>(R"("MapObject3D", "upgradeData": [{"id": "old", "stateViewTemplate3D": "Mill"},
      {"id": "new", "parentStateId": "old", "stateViewTemplate3D": "Pump"}])");
  const auto state = [&] {
    Wait(0.1);
    Animator* animator = Part<Animator>();
    return animator ? animator->Owner().name + ' ' + animator->State().name.Name() : "";
  };
  auto& previewer = *Part<MapObject3DEditorPreviewer>();
  EXPECT_EQ(state() + ' ' + Shown(), "old Idle in");
  EXPECT_FALSE(Part<PolygonCollider>());
  previewer.StartInteraction(1);
  EXPECT_EQ(state(), "new Used");
  previewer.EndInteraction(1);
  EXPECT_EQ(state(), "new Left");
  // No model stands between the beginning and the end of an upgrade, so the text is empty.
  previewer.SetUpgadeBegin(1);
  EXPECT_EQ(state(), "");
  previewer.SetUpgadeEnd(0);
  EXPECT_EQ(state(), "old Idle");
}

TEST_F(Previewers, ABlockerHasAHitAreaOnlyIfItCanBeUsed) {
  Open<WallBlockerTemplateScenePreview>(R"("WallBlockerObject", "previewSprite": "lawn",
      "upgradeData": [{"id": "only", "paths": [[[0, 0], [1, 0], [1, 1]]]}])");
  EXPECT_EQ(Shown(), "lawn");
  EXPECT_FALSE(Part<PolygonCollider>());
  // The look had a path from the start, but no collider is made from it before this flag is set.
  edited->model.availableForInteraction = true;
  edited->UpdateObjectAfterEditorsChanges();
  EXPECT_TRUE(Part<PolygonCollider>());
}

TEST_F(Previewers, AModifiersUpgradeCallsBackOnceAfterItsLastTile) {
  Open<MapModifierTemplateScenePreview>(R"("MapModifier", "localModel": {"complexSize": [[3, 1]]}, "upgradeData": [
      {"id": "new", "skeletonAnimationTemplate": "swing", "upgradeAnimationName": "pop",
       "upgradeAnimationSettings": {"isReplaceAttachment": true, "attachmentName": "picture"},
       "complexView": [{"elementPosition": [0, 0], "elementSprite": "lawn"}, {"elementPosition": [1, 0], "elementSprite": "lawn"},
                       {"elementPosition": [2, 0], "elementSprite": "lawn"}]}])");
  const auto stage = [&] { return edited->Owner().FindChild("EditorGrid/AnimationPreview"); };
  int calls = 0;
  // A call while the stage still stands counts 100, a later one 1, so a total of 1 proves a single
  // call after its removal.
  const auto count = [&] { calls += stage() ? 100 : 1; };
  Part<MapModifierEditorPreviewer>()->PlayPreviewAnimation(count);
  EXPECT_EQ(Seen(*stage()), "");
  Wait(1 + Frame);
  // It must stop the test: after the callback the stage is gone, and the next line would
  // dereference null.
  ASSERT_EQ(calls, 0);
  EXPECT_EQ(Seen(*stage()), "lawn lawn lawn");
  Wait(0.5);
  EXPECT_EQ(calls, 1);

  // Without an animation the callback comes within 0.1, which raises the total from 1 to 2.
  edited->upgradeList[0].upgradeAnimationName = "None";
  Part<MapModifierEditorPreviewer>()->PlayPreviewAnimation(count);
  Wait(0.1);
  EXPECT_EQ(calls, 2);
}

}  // namespace
}  // namespace lumora
