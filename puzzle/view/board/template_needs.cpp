#include "puzzle/view/board/template_needs.h"

#include "engine/animation/animator.h"
#include "engine/assets/content_check.h"

namespace lumora {

TemplateNeeds::TemplateNeeds(ContentCheck& check, const Component& view)
    : check(check), view(view), animator(view.Owner().InChildren<Animator>(Include::Inactive)) {}

void TemplateNeeds::Lacks(std::string_view what, std::string_view name) {
  check.Refuse(
      view, std::string(view.Class().shortName) + " needs the " + std::string(what) + " \"" + std::string(name) + '"');
}

TemplateNeeds& TemplateNeeds::Children(Names paths) {
  for (const std::string_view path : paths)
    if (!view.Owner().FindChild(path)) Lacks("child", path);
  return *this;
}

TemplateNeeds& TemplateNeeds::Field(std::string_view name, bool isSet) {
  if (!isSet) Lacks("field", name);
  return *this;
}

TemplateNeeds& TemplateNeeds::Of(const Animator* other) {
  if (other) animator = other;
  return *this;
}

TemplateNeeds& TemplateNeeds::States(Names names) {
  for (const std::string_view name : names)
    if (!animator || !animator->HasState(name)) Lacks("state", name);
  return *this;
}

bool TemplateNeeds::HasParameter(std::string_view name, bool asTrigger) const {
  if (!animator || !animator->controller) return false;
  for (const AnimatorController::Parameter& parameter : animator->controller->parameters)
    if (parameter.name == name) return !asTrigger || parameter.kind == AnimatorController::Kind::Trigger;
  return false;
}

TemplateNeeds& TemplateNeeds::Triggers(Names names) {
  for (const std::string_view name : names)
    if (!HasParameter(name, true)) Lacks("trigger", name);
  return *this;
}

TemplateNeeds& TemplateNeeds::Parameters(Names names) {
  for (const std::string_view name : names)
    if (!HasParameter(name, false)) Lacks("parameter", name);
  return *this;
}

}  // namespace lumora
