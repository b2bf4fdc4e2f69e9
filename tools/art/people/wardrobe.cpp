/*
 * Turns the written wardrobe into a catalogue of items, with the meshes, materials, figure
 * template and icons that belong to it. The constructor does it all: tints first, then each body
 * with its hair and clothes. Every item passes through AddItem, which puts it both into the
 * catalogue and into the list that Dress picks from. Files and pictures gather in one product that
 * Order copies out. The icons are painted only when that product's functions are called, so the
 * wardrobe must still exist then.
 */
#include "tools/art/people/wardrobe.h"

#include "tools/art/meshes.h"

namespace lumora::art {
namespace {

constexpr float FineDetail = 0.75f;  // no other figure is seen as large
constexpr Color White, Black{0, 0, 0};
constexpr Vec3 Hand{0, -0.02f, -0.18f};
const std::string Folder = "wardrobe/";

constexpr const char* Categories[] = {"Body", "Hair", "HairColor", "Skin", "Clothes"};  // as the screen shows them

Json Values(const Color& color) { return Json::Object({{"colors", Json::Object({{"_Color", color.Text()}})}}); }

// A mask of the map may cut the figure; until one does, it has a number of its own.
Json MaterialOf(const Color& color) {
  Json values = Values(color);
  values["numbers"] = Json::Object({{"_StencilRef", 255}});
  return Json::Object({{"class", "Material"}, {"stencil", "Outside"}, {"properties", values}});
}

}  // namespace

Wardrobe::Wardrobe(const Source& source, const Cast& cast, const Library& library)
    : source(source), cast(cast), library(library) {
  source.Blame([&] {
    AllowKeys(source.document, "names Skin HairColor Female Male");
    // Taken by reference, since the address of an entry tells its index. That gives "Order" and
    // marks the first one, Body, which has no name in the document and gets an empty one.
    for (const char* const& category : Categories)
      categories[category] =
          Json::Object({{"Id", category},
                        {"Name", &category == Categories ? Json("") : source.document.At("names").At(category)},
                        {"Order", int(&category - Categories)},
                        {"Items", Json::List()}});
    made.files["index.json"] = Json::Object({{"dependencies", Json::List({Cast::Bundle})}}).Write();
    made.files[Folder + "cloth.json"] = MaterialOf(White).Write();
    AddTints("Skin", "skin");
    AddTints("HairColor", "hair");
    for (const char* const body : {"Female", "Male"}) AddBody(body);
  });
  bodies[0].person.OrderShadow(made);
  const Json components =
      Json::Parse(R"([{"class": "SortingGroup"}, {"class": "Animator", "controller": "FigureAnimator"}])");
  made.files["Figure.json"] = bodies[0].person.Figure(components).Write();
  Json all = Json::List();
  for (const auto& [id, category] : categories.Members()) all.Add(category);
  made.files["PlayerCustomizationConfig.json"] =
      Json::Object({{"class", "CustomizationConfigInstaller"}, {"Config", Json::Object({{"Categories", all}})}})
          .Write(true);
}

void Wardrobe::Order(Product& product) const { product = made; }

// --- items

void Wardrobe::AddItem(Item item, Json details) {
  // The first item of a category for one body is the usual one, so this is asked before the item
  // joins the list. Female and Male each have a first hair of their own; tints have no body and
  // share one first.
  const bool isUsual = !std::ranges::any_of(
      items, [&](const Item& other) { return other.category == item.category && other.body == item.body; });
  if (isUsual && details.Find("isGrantedByDefault")) source.document.Fail("the first " + item.category + " is won");
  Json& all = categories[item.category]["Items"];
  details["id"] = item.id;
  details["order"] = int(all.Items().size());
  details["availableForGender"] = item.body.empty() ? "Both" : item.body;
  details["isDefault"] = isUsual;
  details["Items"] = item.elements;
  all.Add(std::move(details));
  items.push_back(std::move(item));
}

void Wardrobe::AddTints(const std::string& category, const std::string& material) {
  categories[category]["Type"] = "Color";
  for (const auto& [id, name] : source.document.At(category).Members()) {
    const Color color = Style{library}.ColorOf(name);
    // Only the first tint gets in. Its colour starts off the material that the meshes share, such
    // as wardrobe/skin. The element below then names that material as the one to modify and the
    // tint's own file as the source.
    if (usual.try_emplace(material, color).second) made.files[Folder + material + ".json"] = MaterialOf(color).Write();
    made.files[Folder + id + ".json"] = Json::Object({{"class", "Material"}, {"properties", Values(color)}}).Write();
    const Json element =
        Json::Object({{"Type", "Material"}, {"MaterialToModify", Folder + material}, {"SourceMaterial", Folder + id}});
    AddItem({category, id, "", Json::List({element})}, Json::Object({{"iconColor", color.Text()}}));
  }
}

void Wardrobe::AddBody(const std::string& name) {
  const Json& written = source.document.At(name);
  AllowKeys(written, "colors wears face Hair Clothes");
  const Json skin = source.document.At("Skin").Members().at(0).value;
  Json face = Json::Object(
      {{"isDressed", true},
       {"colors", Json::Object({{"skin", skin}, {"hair", "plum"}, {"eyes", written.At("colors").At("eyes")}})},
       {"wears", Json::Object()}});
  if (const Json* own = written.Find("face")) face["face"] = *own;
  const Json usualHair = source.document.At("HairColor").Members().at(0).value;
  // A deque leaves its elements in place when it grows at the end, and a vector would not. The
  // icon functions below keep a reference to this body.
  const Body& body = bodies.emplace_back(name, written, Source{source.file.parent_path() / name, face}, cast, library);

  Json elements = Worn(body, name, written);
  const Json faces = Faces(body);
  for (const Json& piece : faces.Items()) elements.Add(piece);
  AddItem({"Body", name, name, elements}, {});
  for (const char* const category : {"Hair", "Clothes"})
    for (const auto& [id, item] : written.At(category).Members()) {
      AllowKeys(item, "wears colors won holds");
      Json worn = Worn(body, id, item);
      // Worn lists skin, hair and cloth in this order, so if skin comes last there is nothing
      // else. What is held joins only after this test and cannot make up for it.
      if (worn.Items().back().At("MeshSceneObject").Text().ends_with("/skin"))
        item.Fail("there is nothing to see of it");
      if (item.Find("holds")) worn.Add(Held(body, id, item));
      Json details = Json::Object({{"icon", Folder + id + "/icon"}});
      if (FlagOr(item, "won", false)) details["isGrantedByDefault"] = false;
      AddItem({category, id, name, worn}, details);
      const bool isHair = category == std::string_view("Hair");
      // The recipe spells out what the icon is painted from: the face with its skin, the usual
      // hair, the body's colours and the item. Anything else that PaintIcon comes to depend on has
      // to be added here, or the kept painting would be used again.
      made.pictures.push_back(
          {Folder + id + "/icon", library.Spelled(Json::List({face, usualHair, written.At("colors"), item})),
           [=, this, &body] { return PaintIcon(body, item, isHair); }, MapPixelsPerUnit, Folder + "icons"});
    }
}

Style Wardrobe::StyleOf(const Body& body, const Json& item, const Color& skin, const Color& hair) const {
  Style style{library};
  style.detail = FineDetail;
  style.colors = {{"skin", skin}, {"hair", hair}};
  return style.With(body.written).With(item);
}

// --- meshes

Json Wardrobe::Piece(const std::string& name, const char* material, Json mesh, const char* behaviour) {
  // Writes two files, the mesh and an object that shows it, and answers with an element that names
  // just the object. The caller still fills in the type and where it hangs.
  made.files[Folder + name + "_mesh.mesh"] = std::move(mesh).Write();
  const Json renderer = Json::Object({{"class", "MeshRenderer"},
                                      {"mesh", Folder + name + "_mesh"},
                                      {"sprite", "figure_light"},
                                      {"materials", Json::List({Folder + material})},
                                      {"outlineWidth", 0.0095}});
  Json components = Json::List({renderer});
  if (behaviour) components.Add(Json::Object({{"class", behaviour}}));
  made.files[Folder + name + ".json"] = Json::Object({{"name", material}, {"components", components}}).Write();
  return Json::Object({{"MeshSceneObject", Folder + name}});
}

// What changes with the colour of the skin or of the hair gets a mesh of its own, with that material.
Json Wardrobe::Worn(const Body& body, const std::string& id, const Json& item) {
  // Read three times: all in white, then with black skin, then with black hair. A solid that comes
  // out white, black, white follows the skin; white, white, black follows the hair; one that never
  // changes is cloth. Solids are matched by index, so each reading has to give the same ones in
  // the same order.
  const auto read = [&](const Color& skin, const Color& hair) {
    const Style style = StyleOf(body, item, skin, hair);
    Person::Worn worn;
    // Compared by address: for the body itself its own entry is passed as the item, and only then
    // is the head added. A copy of the entry would lose it.
    if (&item == &body.written) worn.emplace_back(Bone::Skull, Person::Head(FineDetail, skin));
    for (const Json& part : item.At("wears").Items())
      std::ranges::move(body.person.Wearing(part, style), std::back_inserter(worn));
    return worn;
  };
  const Person::Worn plain = read(White, White), otherSkin = read(Black, White), otherHair = read(White, Black);
  const auto materialOf = [&](size_t i) {
    if (plain[i].second.color != otherSkin[i].second.color) return "skin";
    return plain[i].second.color != otherHair[i].second.color ? "hair" : "cloth";
  };

  Json elements = Json::List();
  for (const std::string_view material : {"skin", "hair", "cloth"}) {
    std::vector<size_t> own;
    std::vector<Bone::Id> bones;
    for (size_t i = 0; i < plain.size(); ++i) {
      if (materialOf(i) != material) continue;
      own.push_back(i);
      if (!std::ranges::count(bones, plain[i].first)) bones.push_back(plain[i].first);
    }
    if (own.empty()) continue;
    // Solids on a single bone hang on it as a plain mesh. With more bones the mesh is skinned, and
    // each part names its own. Solids on Chest and ArmL give a SkinnedMesh with two bones, and
    // those on Skull alone a Mesh with that parent.
    const bool bends = bones.size() > 1;
    Json parts = Json::List();
    for (const size_t i : own) {
      parts.Add(MeshPart(plain[i].second));
      if (bends) parts.Items().back()["bone"] = Bone::All[plain[i].first].name;
    }
    Json element = Piece(id + '/' + std::string(material), material.data(), MeshDocument(std::move(parts)));
    element["Type"] = bends ? "SkinnedMesh" : "Mesh";
    element[bends ? "RootBone" : "Parent"] = bends ? "Hips" : Bone::All[bones[0]].name;
    for (const Bone::Id bone : bones)
      if (bends) element["Bones"].Add(Bone::All[bone].name);
    elements.Add(std::move(element));
  }
  return elements;
}

// Turned as it hangs from the arm at rest, since it stays so.
Json Wardrobe::Held(const Body& body, const std::string& id, const Json& item) {
  // Read from the right: from cells to the engine's terms, from the forearm to the figure at rest,
  // and back to cells, in which the shapes are written. The scale in ToEngine cancels out. The
  // origin is dropped because the offset below gives the place.
  Matrix turn = ToEngine.Inverse() * cast.rest.PlaceOf(Bone::ForearmR, 1) * ToEngine;
  turn.origin = {};
  Json parts = Json::List();
  for (Solid& solid : ReadShapes(Json::List({item.At("holds")}), StyleOf(body, item, White, White))) {
    solid.Move(turn);
    parts.Add(MeshPart(std::move(solid)));
  }
  Json element = Piece(id + "/held", "cloth", MeshDocument(std::move(parts)), "HeldThing");
  // Up is z in cells and y in the engine, and the front is -y here and +z there. So the hand is
  // 0.18 cells below the joint and 0.02 in front of it, times CellEdge.
  const Vec3 hand = ToEngine.Point(Hand);
  element["Type"] = "Mesh";
  element["Parent"] = Bone::All[Bone::ForearmR].name;
  element["MeshOffset"] = WriteNumbers({hand.x, hand.y, hand.z});
  return element;
}

// Each hangs on the object that clips switch on for its mood.
Json Wardrobe::Faces(const Body& body) {
  body.person.OrderFaces(made, FineDetail);
  Json elements = Json::List();
  for (const Cast::Mood& mood : cast.moods) {
    const std::string sprite = body.name + "/faces/" + mood.name, piece = Folder + sprite;
    const Json renderer = Json::Object({{"class", "MeshRenderer"},
                                        {"mesh", body.name + "/face"},
                                        {"sprite", sprite},
                                        {"materials", Json::List({Folder + "cloth"})},
                                        {"sortingOrder", 1}});
    made.files[piece + ".json"] = Json::Object({{"name", "face"}, {"components", Json::List({renderer})}}).Write();
    elements.Add(Json::Object({{"Type", "Mesh"}, {"Parent", mood.name}, {"MeshSceneObject", piece}}));
  }
  return elements;
}

// Hair is shown on a head, clothes without anybody in them.
Painting Wardrobe::PaintIcon(const Body& body, const Json& item, bool isHair) const {
  Cast::Mood mood = cast.moods.front();
  if (!mood.portrait) mood.portrait = cast.rest;
  const Color skin = usual.at("skin");
  Solids solids = isHair ? body.person.SolidsOf(mood) : Solids();
  Style style = StyleOf(body, item, skin, usual.at("hair"));
  style.detail = 1.3f;
  for (const Json& part : item.At("wears").Items())
    for (auto& [bone, solid] : body.person.Wearing(part, style)) {
      // Whatever has exactly the usual skin's colour counts as body and is left out, so a garment
      // needs another colour to show in its icon.
      if (!isHair && solid.color == skin) continue;
      solid.Move(ToEngine.Inverse() * (isHair ? *mood.portrait : cast.rest).PlaceOf(bone, 1) * ToEngine);
      solids.push_back(std::move(solid));
    }
  return Paint(solids, {.toEye = Vec3(-0.24f, -1, 0.09f).Normalized(),
                        .sun = {-0.6f, -0.75f, 1},
                        .pixelsPerCell = isHair ? 190.f : 170.f,
                        .line = 2,
                        .shadow = View::Shadow::None,
                        .joinsLikeColors = true});
}

// --- samples

void Wardrobe::Dress(Json& figure, const std::string& body, const std::vector<const Item*>& chosen) const {
  // The items stand in the order they were added, so the first that fits the body is the usual
  // one, and try_emplace keeps it. Chosen items then replace it in their category.
  std::map<std::string, const Item*> look;
  for (const Item& item : items)
    if (item.body.empty() || item.body == body) look.try_emplace(item.category, &item);
  for (const Item* const item : chosen) look[item->category] = item;
  figure["set"][":ActivePlayerCustomizationInstance"] = Json::Object({{"enabled", false}});
  for (const auto& [category, item] : look)
    for (const Json& element : item->elements.Items()) {
      const Json* const sample = element.Find("MeshSceneObject");
      if (!sample) continue;
      Json piece = Json::Object({{"template", *sample}});
      // The tint's own material goes straight onto the piece: with Skin_Umber chosen,
      // wardrobe/Female/skin gets wardrobe/Skin_Umber. The shared material stays as it is.
      for (const auto& [material, tint] : {std::pair("/skin", "Skin"), {"/hair", "HairColor"}})
        if (sample->Text().ends_with(material))
          piece["set"][":MeshRenderer"]["materials"] = Json::List({Folder + look.at(tint)->id});
      if (const Json* offset = element.Find("MeshOffset")) piece["position"] = *offset;
      const Json* const parent = element.Find("Parent");
      // Skinned meshes name a root bone and no parent, so they go directly onto the figure.
      if (!parent) {
        figure["children"].Add(piece);
        continue;
      }
      // A parent that is no bone is the name of a mood, as Faces writes it.
      const auto bone = std::ranges::find(Bone::All, parent->Text(), &Bone::name);
      const std::string path =
          bone == Bone::All.end() ? "Faces/" + parent->Text() : Bone::PathOf(Bone::Id(bone - Bone::All.begin()));
      figure["set"][path]["children"].Add(piece);
    }
}

}  // namespace lumora::art
