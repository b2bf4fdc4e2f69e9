#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/geometry/math.h"
#include "framework/module_frame/modules_settings.h"

// What a map tutorial is made of, as content/README.md tells ("Tutorials of the map"). Paths name objects of the
// running game: see scene_paths.h.
namespace lumora {

class Template;

// --- what ends a step

struct BaseEndStepCondition : Described {};

// A finger, anywhere.
struct AnyClickEndStepCondition final : BaseEndStepCondition {};

// A tap on one of these objects, which then hears it.
struct ClickOnAnyButtonCondition final : BaseEndStepCondition {
  std::vector<std::string> SceneObjectsToClick;
  void Describe(Fields& fields) override { fields("SceneObjectsToClick", SceneObjectsToClick); }
};

struct WaitSignalCondition final : BaseEndStepCondition {
  std::string SignalFullname;
  void Describe(Fields& fields) override { fields("SignalFullname", SignalFullname); }
};

// --- where an element stands

struct BaseElementPlacement : Described {
  Vec2 OffsetInPixels;  // of the canvas
  float ZRotation = 0;  // degrees
  void Describe(Fields& fields) override;
};

// On an object of the user interface.
struct ElementRectTransformPlacement final : BaseElementPlacement {
  std::string AnchorSceneObject;
  Vec2 AnchorPosition;  // as shares of its rectangle, from the lower left corner
  void Describe(Fields& fields) override;
};

// On a thing of the world.
struct ElementWorldObjectPlacement final : BaseElementPlacement {
  std::string AnchorSceneObject;
  void Describe(Fields& fields) override;
};

// On the screen, as shares of it.
struct ViewportTutorialElementPlacement final : BaseElementPlacement {
  Vec2 ViewportPosition;
  void Describe(Fields& fields) override;
};

// --- tutorials

struct TutorialElementInformation {
  std::shared_ptr<BaseElementPlacement> Placement = std::make_shared<ElementRectTransformPlacement>();
  std::shared_ptr<lumora::Template> Template;  // with a MapTutorialBehaviourElement
  void Describe(Fields& fields);
};

struct OtherTutorialSettings {
  bool EnableAllInput = false;  // nothing keeps the player's fingers from the whole screen
  void Describe(Fields& fields) { fields("EnableAllInput", EnableAllInput); }
};

struct MapTutorialStep {
  std::vector<std::string> DontBlockedButtonsDuringStep;  // hear taps although the rest of the screen does not
  std::vector<std::string> DontBlocketWorldSceneObjects;  // only kept
  std::vector<TutorialElementInformation> Elements;
  std::shared_ptr<BaseEndStepCondition> EndStepCondition = std::make_shared<ClickOnAnyButtonCondition>();
  float WaitForSecondsBeforeStep = 0;
  OtherTutorialSettings otherSettings;
  void Describe(Fields& fields);
};

class MapTutorial final : public Asset {
 public:
  std::string TutorialId;
  std::vector<MapTutorialStep> Steps;

  void Describe(Fields& fields) override;
  void Check(const Json& document) override;
};

// What the tutorials' manager plays.
struct MapTutorials {
  std::vector<std::shared_ptr<MapTutorial>> Tutorials;
  std::shared_ptr<MapTutorial> Find(const std::string& id) const;  // the first of this id; null when there is none
};

class MapTutorialsConfigInstaller final : public BaseScriptableObjectInstaller {
 public:
  std::vector<std::shared_ptr<MapTutorial>> Tutorials;
  void Describe(Fields& fields) override { fields("Tutorials", Tutorials); }
  void InstallBindings(Container& project) override;
};

}  // namespace lumora
