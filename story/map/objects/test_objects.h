/*
 * Gives tests of map objects a view that writes down its orders and a map to which they can add
 * objects. A test first describes its objects with Put, then calls Start, which loads the map and
 * begins to catch offers; after that it can reach an object, its view, its state and its save by
 * id. The view plays nothing: the test itself reports completions. Start may be called again to
 * restart, after which earlier references to objects should be fetched anew.
 */
#pragma once
#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/services/signals.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/objects/upgrade_process.h"
#include "story/map/objects/views/base_object_view.h"
#include "story/test_map.h"

// For tests of map objects.
namespace lumora {

// Notes what it is asked to show. Its animations end when the test says so.
struct NotingView final : BaseObjectView {
  void Initialize(const BaseObjectUpgradeModel& shown, const MapObjectModel& model) override {
    BaseObjectView::Initialize(shown, model);
    look = shown.id;
  }
  // A loop is marked with a star, so "spin" looped is noted as "spin*".
  void PlayAnimation(int, const std::string& name, bool isLoop) override { Note(isLoop ? name + "*" : name); }
  void StopAnimation() override { Note("stop"); }
  void PlayReversedAnimation(const std::function<void()>& done, float) override {
    // The flag serves one call: it is cleared as it is read, and that call reports done without a
    // note. Otherwise the call is noted and `done` is dropped.
    std::exchange(isBack, false) ? done() : Note("back");
  }
  // Notes the look shown at this moment, which tells whether it was changed before or after the
  // call.
  void PlayUpgradeAnimatedView(bool begins) override { Note((begins ? "begin:" : "end:") + look); }
  void PlayInteractionStartView() override { Note("in"); }
  void PlayInteractionEndView() override { Note("out"); }
  // A fixed answer, so that a test can recognise the 7 in the progress and after a restart.
  std::optional<ObjectAnimationState> GetAnimationState() const override { return ObjectAnimationState{7, 0.4f}; }
  void SetAnimationState(const ObjectAnimationState& state) override { Note("at" + std::to_string(state.StateName)); }
  void HideView(bool on) override { isHidden = on; }
  void PlayMask() override { isMasked = true; }
  void StopMask() override { isMasked = false; }
  void SetupEffectMaterial(const std::shared_ptr<Material>&) override { isSelected = true; }
  void StopEffectMaterial() override { isSelected = false; }
  // Ignores the property's name; whatever is set last counts as the fade.
  void SetupEffectProperty(std::string_view, float value) override { fade = value; }

  void Note(const std::string& word) { news.push_back(word); }
  // Hands the notes over and leaves the list empty, so a second call without new notes gives "".
  std::string News() { return Join(std::exchange(news, {}), " "); }
  void Complete() const { OnAnimationCompleteAction.Fire(); }

  std::vector<std::string> news;
  std::string look;
  float fade = 0;
  bool isHidden = false, isMasked = false, isSelected = false, isBack = false;
};

// The test map, with more objects in its garden. Errors that a test does not take away fail it.
struct ObjectsTest : testing::Test, TestMapScene {
  // The look "old" with its children "red" and "blue", and "gold" after "blue".
  static constexpr const char* Looks = R"({"id": "old"}, {"id": "blue", "parentStateId": "old", "stateIndex": 1},
      {"id": "red", "parentStateId": "old", "uiView": "grass"}, {"id": "gold", "parentStateId": "blue"})";

  ObjectsTest() {
    // Makes the view's class known by name, since Put refers to it in the text of the document.
    modules.push_back(Library<NotingView>("Views"));
    files.push_back({"rig.json", R"({"class": "Rig"})"});
  }
  // Without a started game there is nothing to check. Errors() takes the errors away, so a test
  // that expects some must read them before it ends.
  void TearDown() override { EXPECT_EQ(game ? Errors() : "", ""); }

  // One with a NotingView; `model` and `more` are further fields, each with a comma before it.
  void Put(const std::string& kind, const std::string& id, const std::string& looks, const std::string& model = "",
           const std::string& more = "") {
    // Cell [4, 1] is only a default; a `model` that names a cell itself keeps its own.
    const std::string cell = model.find("cellPosition") == model.npos ? R"(, "cellPosition": [4, 1])" : "";
    // `more` lands beside the looks, as a field of the component, while `model` lands inside the
    // object's record. A flip therefore belongs into `model`, and the numbered animations into
    // `more`.
    Add(R"({"name": ")" + id + R"(", "components": [{"class": "NotingView"}, {"class": ")" + kind +
        R"(", "upgradeData": [)" + looks + "]" + more + R"(, "localModel": {"id": ")" + id + R"(", "name": ")" + id +
        R"(", "floorLevel": "Main", "availableForInteraction": true)" + cell + model + "}}]}");
  }
  // Listens anew after each load and before the first steps, so that an offer made in them is
  // caught as well.
  void Start() {
    Load();
    Signals()
        .On<OnExecutorExecuteSignal>([this](const auto& signal) {
          // Throws if the signal carries anything but a list of offers.
          offer = std::any_cast<std::vector<UpgradeObjectProcessData>>(signal.ExecutorData);
        })
        .Forever();
    Wait(0.1);
  }

  UpgradableMapObject& Any(const std::string& id) const { return Thing<UpgradableMapObject>(id); }
  NotingView& View(const std::string& id) const { return *Any(id).Owner().Get<NotingView>(); }
  std::string State(const std::string& id) const { return NameOfKind(Any(id).StateMachine()->CurrentState()); }
  std::string Saved(const std::string& id) const {  // "red 1"
    return Any(id).ProgressModel->upgradeId + ' ' + std::to_string(Any(id).ProgressModel->upgradeLevel);
  }
  SignalBus& Signals() const { return *game->project.Get<SignalBus>(); }
  std::string Errors() const { return Join(std::exchange<std::vector<std::string>>(game->errors, {}), "\n"); }
  void Pick(int index) {  // as the HUD does
    // Takes the place in the list for the number of the look, and throws if there is no such
    // offer.
    offer.at(index).ChangeUpdateHandler(index);
    offer.at(index).ConfirmHandler();
  }

  std::vector<UpgradeObjectProcessData> offer;  // the last
};

}  // namespace lumora
