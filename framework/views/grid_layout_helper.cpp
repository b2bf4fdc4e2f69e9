#include "framework/views/grid_layout_helper.h"

#include <string>
#include <utility>

#include "base/log.h"

namespace lumora {

void GridLayoutHelper::Describe(Fields& fields) {
  fields("container", container);
  fields("lg", lg);
  fields("parentContentFitter", parentContentFitter);
  fields("refreshAfterEnable", refreshAfterEnable);
  fields("updateNow", updateNow);
  fields("autoUpdate", autoUpdate);
}

void GridLayoutHelper::Enabled() {
  if (refreshAfterEnable) {
    // Below a context it is only being made, and gets its place afterwards.
    const Object* const parent = container ? container->Parent() : nullptr;
    if (parent && parent->name.find("Context") == std::string::npos) {
      ReBuild(false);
    } else {
      updateNow = true;
    }
  }
  if (container) numChildren = container->ChildCount();
}

void GridLayoutHelper::Update() {
  if (std::exchange(updateNow, false)) return ReBuild(false);
  if (!autoUpdate || !container) return;
  const size_t before = std::exchange(numChildren, container->ChildCount());
  if (numChildren != before) ReBuild(numChildren > before);
}

void GridLayoutHelper::ReBuild(bool addedChild) {
  log::Info(std::string("ReBuild addedChild=") + (addedChild ? "True" : "False"));
  if (!container) return log::Error("GridLayoutHelper container not assigned on object:" + Owner().name);
  if (Object* const parent = container->Parent(); !parentContentFitter && parent && parent->HasRect())
    parentContentFitter = parent;
  if (!parentContentFitter)
    return log::Warning(
        "GridLayoutHelper parent object has no 'ParentObject' with RectTransform, failed auto find a valid parent");
  log::Info("GridLayoutHelper() Update layouts");
  // Twice each: the first time may change the size that the second one arranges in.
  for (const auto& object : {container, container, parentContentFitter, parentContentFitter}) RebuildLayout(*object);
}

}  // namespace lumora
