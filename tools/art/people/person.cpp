/*
 * Makes a person's template, meshes, face sprites and portraits from their document and the
 * cast's. The constructor checks the names of parts and keeps pointers to them; Wearing later
 * turns a part into solids at bones, coarse for the meshes in Order and finer for the portraits in
 * SolidsOf. TemplateDocument builds skeleton and renderers through Figure and fills the components
 * with what Values gives. The pictures are functions that run later on a copy of the person, whose
 * pointers still lead to source, cast and library.
 */
#include "tools/art/people/person.h"

#include "base/json_source.h"
#include "tools/art/meshes.h"

namespace lumora::art {
namespace {

constexpr Vec3 HeadRadii{0.335f, 0.3f, 0.295f};
// At 250 pixels a cell this makes a sprite of 160 by 120.
constexpr Rect FaceArea{-0.32f, -0.28f, 0.64f, 0.48f};  // of the head, seen from the front
constexpr float FacePixelsPerCell = 250, MeshDetail = 0.5f;
constexpr float ChinUp = 17;  // degrees: the map is seen from above

Json PartOn(Bone::Id bone, Solid solid) {
  Json part = MeshPart(std::move(solid));
  part["bone"] = Bone::All[bone].name;
  return part;
}

// Its sprite lies over the `drawn` area of the form's front.
Json DrawnPartOn(Bone::Id bone, Solid solid, const Rect& drawn) {
  // Weld comes first, because there is one pair of uvs for each corner that it leaves. The face
  // stands upright and is measured in x and z, the shadow lies flat in x and y. On FaceArea, x = 0
  // and z = -0.04 give 0.5 and 0.5.
  Json uvs;
  solid.form.Weld();
  for (const auto& [point, normal] : solid.form.corners)
    AddNumbers(
        uvs, {(point.x - drawn.x) / drawn.width, ((bone == Bone::Skull ? point.z : point.y) - drawn.y) / drawn.height});
  Json part = MeshPart(std::move(solid), uvs);
  part["bone"] = Bone::All[bone].name;
  return part;
}

// The triangles of a slightly larger head that carry the face.
Json FaceMesh(float detail) {
  // A triangle needs all three corners inside the area, so its uvs stay between 0 and 1. The test
  // of y leaves out the back of the head, where the same x and z occur again.
  const Form head = Ball({}, HeadRadii * 1.022f, detail);
  Solid face{{head.corners}};
  const auto isFace = [&](uint32_t corner) {
    const Vec3 point = head.corners[corner].position;
    return point.y < -0.05f && FaceArea.Contains({point.x, point.z});
  };
  for (auto three = head.triangles.begin(); three != head.triangles.end(); three += 3)
    if (std::all_of(three, three + 3, isFace)) face.form.triangles.insert(face.form.triangles.end(), three, three + 3);
  return MeshDocument(Json::List({DrawnPartOn(Bone::Skull, face, FaceArea)}));
}

Json ShadowMesh(float radius) {
  const Rect area{-radius, -radius, 2 * radius, 2 * radius};
  // Two triangles that count on the order in which the corners are added below, around the square.
  Solid ground{{.triangles = {0, 1, 2, 0, 2, 3}}};
  for (const Vec2 corner : {Vec2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) ground.form.corners.push_back({corner * radius});
  return MeshDocument(Json::List({DrawnPartOn(Bone::Body, ground, area)}));
}

Painting PaintFace(const std::vector<Mark>& marks, const Color& skin) {
  const Vec2 size = FaceArea.Size() * FacePixelsPerCell;
  const auto texture = std::make_shared<Texture>(int(size.x), int(size.y));
  for (int i = 0; Pixel & pixel : texture->Change()) {
    const Vec2 point =
        FaceArea.Min() + Vec2(i % texture->Width() + 0.5f, i / texture->Width() + 0.5f) / FacePixelsPerCell;
    // Clear, yet already in the colour of the skin.
    Color found = skin.WithAlpha(0);
    for (const Mark& mark : marks)
      if (const float cover = mark.Cover(point, 1 / FacePixelsPerCell); cover > 0 && mark.color == skin) {
        found.a *= 1 - cover;  // the head shows through, whatever its colour
      } else if (cover > 0) {
        // Usual blending over what may be partly clear: over alpha 0.5, a cover of 0.5 gives 0.75,
        // of which the mark has two thirds. As cover is above 0 here, so is the divisor.
        const float all = Lerp(found.a, 1, cover);
        found = Lerp(found, mark.color, cover / all).WithAlpha(all);
      }
    pixel = Pixel::Of(found);
    ++i;
  }
  return {texture, size / 2};
}

Json RendererObject(const std::string& name, const std::string& mesh, const std::string& sprite, int order) {
  const Json renderer = Json::Object({{"class", "MeshRenderer"},
                                      {"mesh", mesh},
                                      {"sprite", sprite},
                                      {"sortingOrder", order},
                                      {"outlineWidth", 0.0095}});
  return Json::Object({{"name", name}, {"components", Json::List({renderer})}});
}

// Replaces only texts that begin with '@', and each as a whole, so a value can be a list or null.
// What is put in isn't searched again, and names of members stay as they are.
Json Filled(Json value, const Json& values) {
  if (value.IsText() && value.Text().starts_with('@')) {
    if (!values.Find(value.Text())) value.Fail("there is no value \"" + value.Text() + '"');
    return values.At(value.Text());
  }
  if (value.IsList())
    for (Json& item : value.Items()) item = Filled(item, values);
  if (value.IsObject())
    for (Json::Member& member : value.Members()) member.value = Filled(member.value, values);
  return value;
}

}  // namespace

Person::Person(const Source& source, const Cast& cast, const Library& library)
    : name(source.file.stem()), source(&source), cast(&cast), style{library} {
  source.Blame([&] {
    const Json& written = source.document;
    AllowKeys(written, "label isMain isDressed size girth plate colors wears face components");
    isDressed = FlagOr(written, "isDressed", false);
    style.colors = style.With(written).colors;
    // Colours have to be in the style before the skin is looked up by name. One who is dressed by
    // the player may go without.
    if (!isDressed || written.Find("colors")) skin = style.ColorOf(written.At("colors").At("skin"));
    if (written.Find("size")) size = ReadPositive(written.At("size"));
    if (written.Find("girth")) girth = ReadPositive(written.At("girth"));
    if (const Json* face = written.Find("face"))
      for (const auto& [usual, own] : face->Members()) library.PartNamed(own);
    // From here on slots stay empty for them, so the loops over slots do nothing.
    if (isDressed) return;
    for (const auto& [slot, parts] : written.At("wears").Members()) {
      std::vector<const Json*>& named = slots.emplace_back(slot, 0).second;
      // A single part counts as a list of one. The pointers lead into the source's document.
      for (const Json& part : parts.IsList() ? std::span(parts.Items()) : std::span(&parts, 1)) {
        library.PartNamed(part);
        named.push_back(&part);
      }
      // Others take the first part of a slot without looking, so none may be empty.
      if (named.empty()) parts.Fail("expected a part");
    }
  });
}

Style Person::In(float detail) const {
  Style fine = style;
  fine.detail = detail;
  return fine;
}

Solid Person::Head(float detail, const Color& skin) { return {Ball({}, HeadRadii, detail), skin}; }

// Reads the shapes anew for each bone that a key names, so "arms" gives both arms. The right side
// is mirrored, even under a key of its own such as "armR". Girth widens x and y but not the
// length: 1.5 makes the chest 1.5 and the arms 1.2 times as wide, and leaves the head alone. What
// is written for the head goes to the skull, to tilt with the face.
Person::Worn Person::Wearing(const Json& partName, const Style& by) const {
  const Library::Part part = by.library.PartNamed(partName);
  Worn worn;
  part.source->Blame([&] {
    for (const auto& [key, shapes] : part.value->Members()) {
      const size_t before = worn.size();
      for (int id = 0; id < Bone::Count; ++id) {
        const Bone& bone = Bone::All[id];
        // Some bones have an empty key or pair, which an empty name would match.
        if (key.empty() || (key != bone.key && key != bone.pair)) continue;
        const float wide = id == Bone::Head ? 1 : bone.side ? Lerp(1, girth, 0.4f) : girth;
        for (Solid& solid : ReadShapes(shapes, by)) {
          solid.Move(Scaled({bone.side < 0 ? -wide : wide, wide, 1}));
          worn.emplace_back(id == Bone::Head ? Bone::Skull : Bone::Id(id), std::move(solid));
        }
      }
      if (worn.size() == before) shapes.Fail("expected the name of a bone, with shapes");
    }
  });
  return worn;
}

// Goes through the mood's parts in their order, which PaintFace needs, as later marks cover
// earlier ones. Where the person's "face" names a part, the exchanged one takes its place.
std::vector<Mark> Person::FaceOf(const Cast::Mood& mood) const {
  const Json* exchanged = source->document.Find("face");
  std::vector<Mark> marks;
  cast->source.Blame([&] {
    for (const Json& usual : mood.face->Items()) {
      const Json* own = exchanged ? exchanged->Find(usual.Text()) : nullptr;
      const Library::Part part = style.library.PartNamed(own ? *own : usual);
      std::ranges::move(part.source->Blame([&] { return ReadMarks(*part.value, style); }), std::back_inserter(marks));
    }
  });
  return marks;
}

// The mood must have a portrait; Order passes over those without.
Solids Person::SolidsOf(const Cast::Mood& mood) const {
  Worn all{{Bone::Skull, {.form = Ball({}, HeadRadii), .color = skin, .marks = FaceOf(mood)}}};
  for (const auto& [slot, parts] : slots) std::ranges::move(Wearing(*parts[0], In(1.3f)), std::back_inserter(all));
  Solids solids;
  for (auto& [bone, solid] : all) {
    // Solids are written with z up, but places are the engine's: read from the right, this goes to
    // the engine's axes, puts the solid at its bone and comes back.
    solid.Move(ToEngine.Inverse() * mood.portrait->PlaceOf(bone, girth) * ToEngine);
    solid.isSkin = solid.color == skin;
    solids.push_back(std::move(solid));
  }
  return solids;
}

// The skull gets its tilt here and keeps it, since it has no key and ClipOf therefore writes no
// rotation for it.
Json Person::BoneObject(Bone::Id id) const {
  const Vec3 joint = Bone::JointOf(id, girth), turn = id == Bone::Skull ? Vec3(-ChinUp, 0) : cast->rest.RotationOf(id);
  Json object = Json::Object({{"name", Bone::All[id].name},
                              {"position", WriteNumbers({joint.x, joint.y, joint.z})},
                              {"rotation", WriteNumbers({turn.x, turn.y, turn.z})}});
  // Children have large heads.
  const float scale = id == Bone::Size ? size : id == Bone::Head ? 1 / std::sqrt(size) : 1;
  // At size 0.64 the whole body shrinks to 0.64, but the head grows by 1 / 0.8 = 1.25 within it
  // and ends at 0.8.
  object["scale"] = WriteNumbers({scale, scale, scale});
  // Counts on parents standing before their children in the table. Starting after `id` also keeps
  // Body, its own parent, from calling itself without end.
  for (int child = id + 1; child < Bone::Count; ++child)
    if (Bone::All[child].parent == id) object["children"].Add(BoneObject(Bone::Id(child)));
  return object;
}

Json Person::Values(Json parts) const {
  Json portraits = Json::List(), gestures = Json::List();
  for (const Cast::Mood& mood : cast->moods)
    if (mood.portrait && !isDressed)
      portraits.Add(Json::Object({{"Name", mood.name}, {"Sprite", name + "/portraits/" + mood.name}}));
  for (const Cast::Move& move : cast->moves)
    if (move.number) gestures.Add(Json::Object({{"Number", move.number}, {"Animation", "moves/" + move.name}}));
  return source->Blame([&] {
    const Json& plate = source->document.At("plate");
    if (plate.Items().size() != 2) plate.Fail("expected two colours");
    // Legs scale with size, and so does the way they cover: 1.5 cells a second at size 0.8 become
    // 1.2, and 0.6 for physics.
    const float speed = cast->walkingSpeed * size;
    const Json numbers = WriteNumbers({speed, speed / 2, Height()});
    return Json::Object({{"@label", source->document.At("label").Text()},
                         {"@isMain", FlagAt(source->document, "isMain")},
                         {"@figure", isDressed ? Json("") : Json()},
                         {"@portrait", isDressed ? Json("Portrait") : Json()},
                         {"@plateLeft", style.ColorOf(plate.Items()[0]).Text()},
                         {"@plateRight", style.ColorOf(plate.Items()[1]).Text()},
                         {"@speed", numbers.Items()[0]},
                         {"@physicsSpeed", numbers.Items()[1]},
                         {"@height", numbers.Items()[2]},
                         {"@portraits", portraits},
                         {"@gestures", gestures},
                         {"@parts", parts}});
  });
}

// The names of meshes and sprites must match the files that Order, OrderShadow and OrderFaces
// write. Faces lie over the parts and the shadow below them, by their order of 1, 0 and -1.
std::array<Json, 2> Person::Renderers() const {
  Json parts = Json::List({RendererObject("shadow", name + "/shadow", "figure_shadow", -1)}), faces = Json::List();
  if (!isDressed) {
    parts.Add(RendererObject("head", name + "/head", "figure_light", 0));
    for (const auto& [slot, named] : slots)
      parts.Add(RendererObject(slot, name + '/' + named[0]->Text(), "figure_light", 0));
  }
  for (const Cast::Mood& mood : cast->moods) {
    // Without a renderer, this still gives the clips' "Faces/" tracks an object to switch.
    faces.Add(isDressed ? Json::Object({{"name", mood.name}})
                        : RendererObject(mood.name, name + "/face", name + "/faces/" + mood.name, 1));
    faces.Items().back()["active"] = mood.name == cast->rest.face;
  }
  return {parts, faces};
}

Json Person::Figure(Json components) const {
  Json body = BoneObject(Bone::Body);
  // Beside the Size bone and not below it, as Height() already contains the size.
  body["children"].Add(Json::Object({{"name", "Overhead"}, {"position", WriteNumbers({0, Height(), 0})}}));
  const auto [parts, faces] = Renderers();
  // Clips find their objects by these names, "Body", "Parts" and "Faces", so they change together
  // with the paths in ClipOf.
  const Json children = Json::List({body, Json::Object({{"name", "Parts"}, {"children", parts}}),
                                    Json::Object({{"name", "Faces"}, {"children", faces}})});
  return Json::Object({{"name", name}, {"components", std::move(components)}, {"children", children}});
}

Json Person::TemplateDocument() const {
  const auto [parts, faces] = Renderers();
  Json all = Json::List();
  // Leaves out the empty places for faces, which have nothing to draw.
  for (const auto& [group, objects] : {std::pair("Parts/", &parts), {"Faces/", &faces}})
    for (const Json& object : objects->Items())
      if (object.Find("components")) all.Add(Json::Object({{"renderer", group + object.At("name").Text()}}));
  const Json values = Values(std::move(all));
  Json components = Json::List();
  // The cast's components come first, then the person's own.
  for (const Source* owner : {&cast->source, source})
    if (const Json* written = owner->document.Find("components"))
      owner->Blame([&] {
        for (const Json& component : written->Items()) components.Add(Filled(component, values));
      });
  return Figure(std::move(components));
}

// All that a face depends on.
std::string Person::RecipeOf(const Cast::Mood& mood) const {
  // Clothes don't show on a face, so changing them leaves its recipe as it was; a portrait adds
  // them again.
  Json bare = source->document;
  bare.Remove("wears");
  return style.library.Spelled(Json::List({bare, cast->source.document.At("moods").At(mood.name)}));
}

// Grows slower than the girth: 1.44 at size 1 gives a radius of 0.48.
void Person::OrderShadow(Product& product) const {
  product.files[name + "/shadow.json"] = ShadowMesh(0.4f * size * std::sqrt(girth)).Write();
}

void Person::OrderFaces(Product& product, float detail) const {
  product.files[name + "/face.json"] = FaceMesh(detail).Write();
  // All moods share one mesh and differ in their sprite.
  for (const Cast::Mood& mood : cast->moods)
    product.pictures.push_back(
        {name + "/faces/" + mood.name, RecipeOf(mood), [=, *this] { return PaintFace(FaceOf(mood), skin); }});
}

void Person::Order(Product& product) const {
  Json needed = Json::List({Cast::Bundle});
  if (isDressed) needed.Add(Cast::Wardrobe);
  product.files["index.json"] = Json::Object({{"dependencies", needed}}).Write();
  product.files[name + ".json"] = TemplateDocument().Write(true);
  OrderShadow(product);
  if (isDressed) return;
  OrderFaces(product, MeshDetail);
  product.files[name + "/head.json"] = MeshDocument(Json::List({PartOn(Bone::Skull, Head(MeshDetail, skin))})).Write();
  // Every part of a slot becomes a mesh, though the template wears the first alone.
  for (const auto& [slot, parts] : slots)
    for (const Json* part : parts) {
      Json mesh = Json::List();
      for (const auto& [bone, solid] : Wearing(*part, In(MeshDetail))) mesh.Add(PartOn(bone, solid));
      product.files[name + '/' + part->Text() + ".json"] = MeshDocument(std::move(mesh)).Write();
    }

  const Json& common = cast->source.document;
  for (const Cast::Mood& mood : cast->moods) {
    if (!mood.portrait) continue;
    const std::string face = RecipeOf(mood);
    const View view{.toEye = Vec3(-0.24f, -1, 0.09f).Normalized(),
                    .sun = {-0.6f, -0.75f, 1},
                    .pixelsPerCell = 460,
                    .line = 3,
                    .shadow = View::Shadow::None,
                    .joinsLikeColors = true,
                    .bottom = 0.56f};
    // Besides the face, a portrait depends on what is worn and on the rest pose from which its own
    // begins.
    product.pictures.push_back(
        {name + "/portraits/" + mood.name,
         face + style.library.Spelled(Json::List({source->document.At("wears"), common.At("rest")})),
         [=, *this] {
           Painting painting = Paint(SolidsOf(mood), view);
           painting.origin.y = 0;  // it stands on its lower edge
           return painting;
         },
         100, ""});  // nobody shows two moods at once
  }
}

}  // namespace lumora::art
