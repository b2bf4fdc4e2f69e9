#include "modules/tutorial_engine/tutorial_steps.h"

#include <algorithm>
#include <set>

#include "engine/objects/template.h"
#include "engine/services/container.h"

namespace lumora {
namespace {

// One of several kinds: {"class": "WaitSignalCondition", "SignalFullname": "OnMissionStartedSignal"}.
template <class Base, class... Kinds>
struct OneOf {
  using Field = std::shared_ptr<Base>;
  static void Read(Field& field, const Json& json, FieldReader& reader) {
    const Json& name = json.At("class");
    const ClassInfo* kind = nullptr;
    for (const ClassInfo* info : {&ClassInfo::Of<Kinds>()...})
      if (info->shortName == name.Text()) kind = info;
    if (!kind) name.Fail("there is no kind \"" + name.Text() + '"');
    field = std::shared_ptr<Base>(static_cast<Base*>(kind->make().release()));
    Json values = json;
    values.Remove("class");
    kind->layout().Read(static_cast<Described*>(field.get()), values, reader);
  }
  static void Write(const Field& field, JsonWriter& out) {
    field ? out.Text(TypeName(typeid(*field))) : out.Null();  // for log lines
  }
};
using EndStepConditions =
    OneOf<BaseEndStepCondition, AnyClickEndStepCondition, ClickOnAnyButtonCondition, WaitSignalCondition>;
using ElementPlacements = OneOf<BaseElementPlacement, ElementRectTransformPlacement, ElementWorldObjectPlacement,
                                ViewportTutorialElementPlacement>;

// Both the step and its end pass taps on, and so does an open screen.
void RefuseDoubleTaps(const MapTutorialStep& step, const Json& document) {
  const auto* const click = dynamic_cast<const ClickOnAnyButtonCondition*>(step.EndStepCondition.get());
  std::set<std::string> heard(step.DontBlockedButtonsDuringStep.begin(), step.DontBlockedButtonsDuringStep.end());
  if (heard.size() < step.DontBlockedButtonsDuringStep.size() || (step.otherSettings.EnableAllInput && !heard.empty()))
    document.At("DontBlockedButtonsDuringStep").Fail("an object would hear one tap twice");
  if (!click) return;
  for (const std::string& path : click->SceneObjectsToClick)
    if (!heard.insert(path).second || step.otherSettings.EnableAllInput)
      document.At("EndStepCondition").At("SceneObjectsToClick").Fail("an object would hear one tap twice");
}

}  // namespace

void BaseElementPlacement::Describe(Fields& fields) {
  fields("OffsetInPixels", OffsetInPixels);
  fields("ZRotation", ZRotation);
}

void ElementRectTransformPlacement::Describe(Fields& fields) {
  BaseElementPlacement::Describe(fields);
  fields("AnchorSceneObject", AnchorSceneObject);
  fields("AnchorPosition", AnchorPosition);
}

void ElementWorldObjectPlacement::Describe(Fields& fields) {
  BaseElementPlacement::Describe(fields);
  fields("AnchorSceneObject", AnchorSceneObject);
}

void ViewportTutorialElementPlacement::Describe(Fields& fields) {
  BaseElementPlacement::Describe(fields);
  fields("ViewportPosition", ViewportPosition);
}

void TutorialElementInformation::Describe(Fields& fields) {
  fields.Converted<ElementPlacements>("Placement", Placement);
  fields("Template", Template);
}

void MapTutorialStep::Describe(Fields& fields) {
  fields("DontBlockedButtonsDuringStep", DontBlockedButtonsDuringStep);
  fields("DontBlocketWorldSceneObjects", DontBlocketWorldSceneObjects);
  fields("Elements", Elements);
  fields.Converted<EndStepConditions>("EndStepCondition", EndStepCondition);
  fields("WaitForSecondsBeforeStep", WaitForSecondsBeforeStep);
  fields("otherSettings", otherSettings);
}

void MapTutorial::Describe(Fields& fields) {
  fields("TutorialId", TutorialId);
  fields("Steps", Steps);
}

void MapTutorial::Check(const Json& document) {
  if (TutorialId.empty()) document.Fail("a tutorial needs a TutorialId");
  for (size_t i = 0; i < Steps.size(); ++i) {
    const Json& step = document.At("Steps").Items()[i];
    const auto* const click = dynamic_cast<const ClickOnAnyButtonCondition*>(Steps[i].EndStepCondition.get());
    if (click && click->SceneObjectsToClick.empty()) step.Fail("nothing can end this step");
    RefuseDoubleTaps(Steps[i], step);
  }
}

std::shared_ptr<MapTutorial> MapTutorials::Find(const std::string& id) const {
  const auto found = std::ranges::find_if(Tutorials, [&](const auto& tutorial) { return tutorial->TutorialId == id; });
  return found == Tutorials.end() ? nullptr : *found;
}

void MapTutorialsConfigInstaller::InstallBindings(Container& project) {
  project.Rebind<MapTutorials>().Value({Tutorials});
}

}  // namespace lumora
