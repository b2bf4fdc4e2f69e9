#pragma once
#include <functional>
#include <memory>
#include <string_view>

#include "engine/assets/asset.h"
#include "engine/objects/object.h"

namespace lumora {

class Container;

// A stored tree of objects that is copied into scenes. Documents look like this; everything but the name may be left
// out:
//
//   {
//     "name": "LivesPopup",
//     "active": true,
//     "rect": {"anchors": [0, 0, 1, 1], "pivot": [0.5, 0.5], "position": [0, 0], "size": [0, 0]},   // user interface
//     "position": [0, 0, 0], "rotation": [0, 0, 0], "scale": [1, 1, 1],
//     "components": [{"class": "Image", "sprite": "art/heart", "enabled": true}],
//     "children": [{"template": "ui/button", "name": "Close", "set": {"Label:Text": {"text": "OK"}}}]
//   }
//
// "template" starts from another template, whose document is asked for by name: what else the object says adds to it,
// and "set" changes fields of its components, each named "path/of/child:ClassName". Fields that refer to objects hold
// such a path from the document's top, those that refer to components may add ":ClassName".
class Template : public Asset {
 public:
  ~Template() override;
  Object& Top() const { return *top; }

 private:
  friend class TemplateReader;
  Ref<Object> top;
};

// Where a document finds other things by name.
struct TemplateSources {
  const ClassTable& classes;
  std::function<const Json*(std::string_view name)> document;  // of another template; null when there is none
  // Of several assets with this name one that fits, of others any; null when there is none.
  std::function<std::shared_ptr<Asset>(std::string_view name, const std::function<bool(Asset&)>& fits)> asset;
};

// Reads the fields of described assets, which may name other assets.
class AssetFieldReader : public FieldReader {
 public:
  explicit AssetFieldReader(const TemplateSources& sources) : sources(sources) {}
  std::shared_ptr<Asset> FindAsset(const Json& name, bool (*fits)(Asset&), const std::string& wanted) override;

 protected:
  const TemplateSources& sources;
};

// Throws JsonError at the place of a mistake, which may lie in the document of a template that this one uses.
std::shared_ptr<Template> ReadTemplate(World& world, const Json& document, const TemplateSources& sources);
// The same, straight into a scene: nothing is active before `prepare` has seen every component, parents first.
Object& ReadObject(World& world, const Json& document, const TemplateSources& sources, Object& parent,
                   const std::function<void(Component&)>& prepare = {});

// A copy of a template or a live object whose components get what they need from the container before any of their
// hooks run. Without a parent it becomes a root of the active scene. Here and below, a failed injection throws and
// leaves nothing behind.
Object& Instantiate(Container& container, const Object& source, Object* parent = nullptr);
inline Object& Instantiate(Container& container, const Template& source, Object* parent = nullptr) {
  return Instantiate(container, source.Top(), parent);
}
// A new component whose needs the container fills before any of its hooks run.
Component& AddInjected(Container& container, Object& object, const ClassInfo& info);
template <class T>
T& AddInjected(Container& container, Object& object) {
  return static_cast<T&>(AddInjected(container, object, ClassInfo::Of<T>()));
}
// The same on an object that was made only to carry it.
Component& AddInjectedOrDestroy(Container& container, Object& fresh, const ClassInfo& info);

}  // namespace lumora
