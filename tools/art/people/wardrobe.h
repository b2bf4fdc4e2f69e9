#pragma once
#include <deque>

#include "tools/art/people/person.h"

namespace lumora::art {

// All that the player's own figure can look like, as content/art/wardrobe.json tells it:
//
//   "names": {"Hair": "Hair", "HairColor": "Hair colour", "Skin": "Skin", "Clothes": "Clothes"},
//   "Skin": {"Skin_Peach": "peach", "Skin_Umber": "umber"},
//   "HairColor": {"Hair_Honey": "honey"},
//   "Female": {
//     "colors": {"eyes": "teal", "socks": "skin"}, "wears": ["body"], "face": {"eyes_open": "eyes_lashes"},
//     "Hair": {"Female_Bob": {"wears": ["bob"]}},
//     "Clothes": {"Female_Gala": {"wears": ["blouse", "skirt"], "colors": {"top": "ruby"}, "won": true}}},
//   "Male": {...}
//
// "colors", "wears" and "face" mean the same as in a person (person.h). What has the colour "skin" or "hair" follows
// the player's choice. The first of each kind is what everybody begins with; what is "won" must be earned. An item may
// also put a shape into the right hand, "holds": {"use": "shell"}. There it stays upright, as it hangs from an arm at
// rest.
//
// All of it becomes the catalogue of the bundle, with a mesh for each material of an item, and a "Figure" to try it on.
class Wardrobe {
 public:
  // All must outlive it and the pictures that it orders. Throws ArtError, as do the others.
  Wardrobe(const Source& source, const Cast& cast, const Library& library);
  void Order(Product& product) const;

  // --- for samples
  struct Item {
    std::string category, id, body;  // no body: for all
    Json elements;                   // as the catalogue has them
  };
  std::vector<Item> items;
  // Puts items on an object that uses the figure's template. Where none is chosen, it wears the usual one.
  void Dress(Json& figure, const std::string& body, const std::vector<const Item*>& chosen = {}) const;

 private:
  struct Body {
    Body(std::string name, const Json& written, Source source, const Cast& cast, const Library& library)
        : name(std::move(name)), written(written), source(std::move(source)), person(this->source, cast, library) {}
    const std::string name;
    const Json& written;
    const Source source;
    const Person person;  // with no more than a face
  };
  void AddTints(const std::string& category, const std::string& material);
  void AddBody(const std::string& name);
  void AddItem(Item item, Json details);
  Style StyleOf(const Body& body, const Json& item, const Color& skin, const Color& hair) const;
  Json Worn(const Body& body, const std::string& id, const Json& item);
  Json Held(const Body& body, const std::string& id, const Json& item);
  Json Faces(const Body& body);
  Json Piece(const std::string& name, const char* material, Json mesh, const char* behaviour = nullptr);
  Painting PaintIcon(const Body& body, const Json& item, bool isHair) const;

  const Source& source;
  const Cast& cast;
  const Library& library;
  std::deque<Body> bodies;
  std::map<std::string, Color> usual;  // of "skin" and "hair"
  Json categories;
  Product made;
};

}  // namespace lumora::art
