/*
 * Turns documents into trees of objects in two passes. Build makes the objects and components,
 * going into used templates first, and queues the document of each component; Read then works
 * through that queue and fills the fields, finding references from the scope stored with each
 * entry. The tree grows under the world's template scene and is destroyed as a whole if something
 * throws. The functions at the end keep it as a Template or move it below a parent, and add
 * components with injection.
 */
#include "engine/objects/template.h"

#include <algorithm>
#include <vector>

#include "engine/objects/own_fields.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"

namespace lumora {
namespace {

// Counted through "template" and "children": uses at depth 0 to 15 go on, and one at depth 16
// fails.
constexpr int MaxNesting = 16;  // of templates that use templates

// The rectangle as documents write it.
struct RectDocument {
  std::vector<float> anchors{0.5f, 0.5f, 0.5f, 0.5f};
  Vec2 pivot{0.5f, 0.5f}, position, size;
  void Describe(Fields& fields) {
    fields("anchors", anchors);
    fields("pivot", pivot);
    fields("position", position);
    fields("size", size);
  }
};

// Reading starts from value, so what the document leaves out keeps what was passed in. ReadRect
// relies on this.
template <class T>
T Read(const Json& json, T value = {}) {
  FieldReader reader;
  FieldTypeOf<T>().read(&value, json, reader);
  return value;
}

void ReadRect(const Json& json, Object& object) {
  const RectPlace& now = object.GetPlace();
  // Filled from the present place, so a document that gives only "size" keeps the anchors, pivot
  // and position that a template set before.
  RectDocument rect{
      {now.anchorMin.x, now.anchorMin.y, now.anchorMax.x, now.anchorMax.y}, now.pivot, now.position, now.size};
  rect = Read(json, rect);
  // The place read above gives 4 numbers, so another count can only come from the document's own
  // "anchors".
  if (rect.anchors.size() != 4) json.At("anchors").Fail("expected 4 numbers: left, bottom, right, top");
  object.SetPlace(
      {{rect.anchors[0], rect.anchors[1]}, {rect.anchors[2], rect.anchors[3]}, rect.pivot, rect.position, rect.size});
}

// What a name stands for; mistakes in there have their places in another document.
template <class Look>
auto LookUp(const Json& name, Look look) {
  try {
    return look(name.Text());
  } catch (const std::exception& error) {
    name.Fail("in \"" + name.Text() + "\": " + error.what());
  }
}

}  // namespace

std::shared_ptr<Asset> AssetFieldReader::FindAsset(const Json& name, bool (*fits)(Asset&), const std::string& wanted) {
  const std::shared_ptr<Asset> asset =
      LookUp(name, [&](const std::string& text) { return sources.asset ? sources.asset(text, fits) : nullptr; });
  if (!asset) name.Fail("there is no asset \"" + name.Text() + '"');
  // Tells an asset of the wrong kind apart from a missing one.
  if (!fits(*asset)) name.Fail("the asset \"" + name.Text() + "\" is not a " + wanted);
  return asset;
}

// Destroys what still hangs below top. When a scene is activated, its roots have moved out before,
// and just the empty top goes.
Template::~Template() {
  if (top) top->GetWorld().DestroyNow(*top);
}

// Builds all objects and components of a document first and reads the components' fields afterwards, when everything
// that they may refer to is there. Nothing is active meanwhile.
class TemplateReader : public AssetFieldReader {
 public:
  // Use one reader for one document: pending, uses and nested are not reset after a read.
  TemplateReader(World& world, const TemplateSources& sources) : AssetFieldReader(sources), world(world) {}

  // A scene's installers become components of one more object, its first.
  Object& Read(const Json& document, bool isScene = false) {
    Object& top = world.Create("", world.Templates().top.get());
    try {
      // Build recognizes the scene by this address, so a template used inside it is not mistaken
      // for one and may not have "installers".
      if (isScene) scene = &document;
      Build(document, top, top, 0);
      for (const Pending& next : pending) {
        scope = next.scope;
        try {
          // The two keys were already used in the first pass. The cast to Described must stand
          // here because the pointer becomes a void*, after which it can no longer be adjusted to
          // a base.
          ReadOwnFields(next.component->Class().layout(), static_cast<Described*>(next.component), *next.document,
                        *this, {"class", "enabled"});
        } catch (const JsonError& error) {
          Rethrow(error, next.from);
        }
      }
    } catch (...) {
      // Everything built so far is below top, so this one call clears it.
      world.DestroyNow(top);
      throw;
    }
    return top;
  }

  // From here on the Template owns the tree, and its destructor destroys it.
  static std::shared_ptr<Template> Keep(Object& top) {
    auto made = std::make_shared<Template>();
    made->name = top.name;
    made->top = top;
    return made;
  }

  Object* FindObject(const Json& path) override {
    // An empty path means the scope itself. For parts of a used template that is the object using
    // it, so the template's references stay within its own tree wherever it is placed.
    Object* found = path.Text().empty() ? scope : scope->FindChild(path.Text());
    if (!found) path.Fail("there is no object \"" + path.Text() + "\" below " + scope->name);
    return found;
  }

  Component* FindComponent(const Json& path, bool (*fits)(Component&), const std::string& wanted) override {
    const std::string& text = path.Text();
    // "Board/Chips:Board" splits into the place "Board/Chips" and the class "Board". Without a
    // colon the whole text is the place and the first component that fits is taken; ":Board" looks
    // on the scope itself.
    const size_t colon = text.rfind(':');
    const std::string className = colon == text.npos ? "" : text.substr(colon + 1);
    const std::string place = text.substr(0, colon);
    Object* object = place.empty() ? scope : scope->FindChild(place);
    if (!object) path.Fail("there is no object \"" + place + "\" below " + scope->name);
    for (const auto& component : object->Components())
      if (fits(*component) && (className.empty() || component->Class().shortName == className)) return component.get();
    path.Fail("expected a component " + (className.empty() ? wanted : className) + " on \"" + object->name + '"');
  }

 private:
  // Mistakes in the document of a used template are told at the place that uses it.
  struct Use {
    const Json* place = nullptr;
    const Use* outer = nullptr;
  };
  // Holds plain pointers into the documents, so those that the sources return must stay alive
  // until the second pass is over.
  struct Pending {
    Component* component;
    const Json* document;
    Object* scope;
    const Use* from;
  };

  // Climbs from the innermost use to the outermost. If A uses B and B uses C, a mistake in C is
  // first told where B names C, then where A names B, and leaves with the place in A and both
  // names in its text.
  [[noreturn]] static void Rethrow(const JsonError& error, const Use* from) {
    if (!from) throw error;
    try {
      from->place->Fail("in template \"" + from->place->Text() + "\": " + error.what());
    } catch (const JsonError& outer) {
      Rethrow(outer, from->outer);
    }
  }

  void Build(const Json& document, Object& object, Object& top, int nesting) {
    // The template comes first, so the keys below override what it set, and "set" can reach the
    // objects it made.
    if (const Json* used = document.Find("template")) {
      const Json* base =
          LookUp(*used, [&](const std::string& name) { return sources.document ? sources.document(name) : nullptr; });
      if (!base) used->Fail("there is no template \"" + used->Text() + '"');
      if (nesting >= MaxNesting) used->Fail("templates use each other in a circle");
      const Use* const outer = current;
      current = uses.emplace_back(std::make_unique<Use>(Use{used, outer})).get();
      try {
        // The object is passed as top too, which makes it the scope of the template's references.
        Build(*base, object, object, nesting + 1);
      } catch (const JsonError& error) {
        // The innermost catch has already added the whole chain of places; the outer ones let the
        // error pass, or the places would be named twice.
        if (nested) throw;
        nested = true;
        Rethrow(error, current);
      }
      // What follows belongs to this document again, so its mistakes must not be blamed on the
      // template.
      current = outer;
    }
    if (&document == scene) AddContext(top);
    for (const auto& [key, value] : document.Members()) {
      if (key == "name") {
        object.name = value.Text();
      } else if (key == "active") {
        object.SetActive(value.Bool());
      } else if (key == "rect") {
        ReadRect(value, object);
      } else if (key == "position") {
        object.SetLocalPosition(lumora::Read<Vec3>(value));
      } else if (key == "rotation") {
        object.SetLocalEuler(lumora::Read<Vec3>(value));
      } else if (key == "scale") {
        object.SetLocalScale(lumora::Read<Vec3>(value));
      } else if (key == "components") {
        for (const Json& component : value.Items()) AddComponent(component, object, top);
      } else if (key == "children") {
        // Children keep the same top, so references in them are paths from the document's root and
        // not from the child.
        for (const Json& child : value.Items()) Build(child, world.Create("", &object), top, nesting);
      } else if (key == "set") {
        // Each key names an object or component below this one, and its value is applied over what
        // is already there.
        for (const Json::Member& change : value.Members()) Change(change, object, top);
      } else if (key != "template" && !(&document == scene && key == "installers")) {
        value.Fail('"' + key +
                   "\" is not known here; expected one of: template, name, active, rect, position, rotation, scale, "
                   "components, children, set");
      }
    }
  }

  void AddContext(Object& top) {
    // Made even if the scene lists no installers.
    Object& context = world.Create("SceneContext", &top);
    const Json* const installers = scene->Find("installers");
    if (!installers) return;
    for (const Json& installer : installers->Items()) {
      // A bare class name brings no fields, so nothing is queued for the second pass.
      if (installer.IsText()) {
        MakeComponent(installer, context);
      } else {
        AddComponent(installer, context, top);
      }
    }
  }

  void AddComponent(const Json& json, Object& object, Object& top) {
    Later(MakeComponent(json.At("class"), object), json, top);
  }

  Component& MakeComponent(const Json& name, Object& object) {
    const ClassInfo* info = sources.classes.Find(name.Text());
    if (!info) name.Fail("there is no class \"" + name.Text() + "\", or nobody lists it");
    try {
      // The object may refuse the class; the error is turned into one with a place in the
      // document.
      return object.Add(*info);
    } catch (const std::invalid_argument& error) {
      name.Fail(error.what());
    }
  }

  void Change(const Json::Member& change, Object& object, Object& top) {
    // "Chips:Board" changes the component Board on Chips, ":Board" one on this object, and "Chips"
    // the object itself.
    const size_t colon = change.key.rfind(':');
    const std::string path = change.key.substr(0, colon);
    Object* target = path.empty() ? &object : object.FindChild(path);
    if (!target) change.value.Fail("there is no object \"" + path + "\" below " + object.name);
    // The value is then a document for an existing object, so it can change its name or place and
    // add components or children.
    if (colon == change.key.npos) return Build(change.value, *target, top, 0);
    for (const auto& component : target->Components())
      if (component->Class().shortName == change.key.substr(colon + 1)) return Later(*component, change.value, top);
    change.value.Fail("there is no component \"" + change.key + "\" below " + object.name);
  }

  void Later(Component& component, const Json& document, Object& top) {
    // Done at once, so the state is set before the fields are read.
    if (const Json* enabled = document.Find("enabled")) component.SetEnabled(enabled->Bool());
    // current is stored because by the second pass it no longer tells which template this came
    // from.
    pending.push_back({&component, &document, &top, current});
  }

  World& world;
  const Json* scene = nullptr;
  // Null during the first pass; Read sets it before each component, so references can be looked up
  // only from then on.
  Object* scope = nullptr;
  std::vector<Pending> pending;
  // Held by pointer so that the addresses in current and Pending stay valid when the vector grows.
  std::vector<std::unique_ptr<Use>> uses;
  const Use* current = nullptr;
  bool nested = false;  // the error on its way out names the outer places already
};

std::shared_ptr<Template> ReadTemplate(World& world, const Json& document, const TemplateSources& sources) {
  return TemplateReader::Keep(TemplateReader(world, sources).Read(document));
}

std::shared_ptr<Template> ReadScene(World& world, const Json& document, const TemplateSources& sources) {
  return TemplateReader::Keep(TemplateReader(world, sources).Read(document, true));
}

Object& ReadObject(World& world, const Json& document, const TemplateSources& sources, Object& parent,
                   const std::function<void(Component&)>& prepare) {
  Object& top = TemplateReader(world, sources).Read(document);
  try {
    if (prepare)
      for (Component* component : top.All<Component>(Include::Inactive)) prepare(*component);
  } catch (...) {
    world.DestroyNow(top);
    throw;
  }
  top.SetParent(&parent);
  return top;
}

// The injection goes to Clone as a callback, so it is done on the copies and not on the source.
Object& Instantiate(Container& container, const Object& source, Object* parent) {
  return source.GetWorld().Clone(source, parent, [&](Component& component) { container.Inject(component); });
}

Component& AddInjected(Container& container, Object& object, const ClassInfo& info) {
  return object.Add(info, [&](Component& component) { container.Inject(component); });
}

// Takes the whole object down if adding fails, so pass one made just for this component. After an
// exception the caller's reference to it is no longer valid.
Component& AddInjectedOrDestroy(Container& container, Object& fresh, const ClassInfo& info) {
  try {
    return AddInjected(container, fresh, info);
  } catch (...) {
    fresh.GetWorld().DestroyNow(fresh);
    throw;
  }
}

}  // namespace lumora
