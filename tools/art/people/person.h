#pragma once
#include "tools/art/people/cast.h"
#include "tools/art/shapes.h"

namespace lumora::art {

// One of the story's people. The file's name is that of the bundle and of the template in it.
//
//   {"label": "Wren", "size": 1, "girth": 1, "plate": ["coral", "apricot"],
//    "colors": {"skin": "peach", "hair": "tangerine"},
//    "wears": {"body": "body", "hair": ["pigtails", "bob"], "top": "blouse"},
//    "face": {"eyes_open": "eyes_lashes"}}
//
// What is worn is a part that names bones, each with a list of shapes around its joint: "head" (around its middle),
// "chest", "hips", "skirt", "arms", "forearms", "legs", "shins", "feet" (written for the left side), or one of a pair
// such as "forearmR". Patterns and marks show in portraits only. Each slot is a renderer of its own, "Parts/hair", with
// the mesh "Wren/pigtails"; further parts of a list become meshes to put in its place. "face" exchanges parts of the
// moods' faces. "Body/Overhead" is just above the head. Portraits are the sprites "Wren/portraits/MOOD".
//
// With "isDressed": true the player chooses what is worn (wardrobe.h): the template has no more than a skeleton with a
// place for each face, and the portrait is a figure, too.
//
// The template gets the "components" of the cast and of the person. In them these texts stand for values: "@label",
// "@isMain" (the person says "isMain"), "@figure" (the component that dresses it, or null), "@portrait" (its template,
// or null), "@plateLeft", "@plateRight", "@speed" (cells a second at which the feet do not slide), "@physicsSpeed" (the
// same where a cell is half a unit), "@height" (world units), "@portraits" [{Name, Sprite}], "@gestures" [{Number,
// Animation}] and "@parts" [{renderer}].
class Person {
 public:
  // All three must outlive it and the pictures that it orders. Throws ArtError, as do the others.
  Person(const Source& source, const Cast& cast, const Library& library);

  // What is worn, at the joints of its bones.
  using Worn = std::vector<std::pair<Bone::Id, Solid>>;
  Worn Wearing(const Json& part, const Style& by) const;
  static Solid Head(float detail, const Color& skin);

  Json TemplateDocument() const;
  Json Figure(Json components) const;             // the same with other components
  Solids SolidsOf(const Cast::Mood& mood) const;  // in the pose of its portrait
  void Order(Product& product) const;
  void OrderShadow(Product& product) const;
  void OrderFaces(Product& product, float detail) const;  // the mesh "NAME/face" for the sprites "NAME/faces/MOOD"

  std::string name;
  bool isDressed = false;

 private:
  Style In(float detail) const;
  std::vector<Mark> FaceOf(const Cast::Mood& mood) const;
  std::string RecipeOf(const Cast::Mood& mood) const;
  Json BoneObject(Bone::Id id) const;
  std::array<Json, 2> Renderers() const;  // below "Parts" and "Faces"
  float Height() const { return 1.65f * size * CellEdge; }
  Json Values(Json parts) const;

  const Source* source;
  const Cast* cast;
  Style style;
  Color skin;
  float size = 1, girth = 1;
  std::vector<std::pair<std::string, std::vector<const Json*>>> slots;  // the first part of each is worn
};

}  // namespace lumora::art
