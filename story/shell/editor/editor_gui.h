/*
 * Keeps the choices and the chosen position behind an editor's popups, and gives its drawing calls
 * bodies that draw nothing. A caller hands a list to a popup, then selects by item or by id; both
 * ways end in one scan, and each kind of popup decides how an item is named, identified and
 * compared. Position 0 stands for a match on the first item and for no match alike. The drawing
 * functions return their first argument or do nothing, so panel code can run through them with its
 * values unchanged.
 */
#pragma once
#include <concepts>
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/objects/object.h"

// What an editor's panels decide. Drawing them is the editor's own business: here nothing is drawn.
// Unused in this game.
namespace lumora {

class MapGroup;
class MapObject;
class UpgradableMapObject;
struct MissionRequiresData;

// A list to choose one of. To select something selects the last item that matches it, or else the first of all.
template <class T>
class EditorGUIPopup {
 public:
  virtual ~EditorGUIPopup() = default;

  // The list has to be moved in before the labels are built from it. They are built once, so a
  // later change of name does not show; the selected position stays as it was.
  void Initialize(std::vector<T> offered, std::string popupLabel, const std::string& itemLabel) {
    items = std::move(offered);
    itemsContent = GetGUIContents(itemLabel);
    popupLabelContent = std::move(popupLabel);
  }
  std::vector<std::string> GetGUIContents(const std::string& label) const {
    std::vector<std::string> contents;
    for (const T& item : items) contents.push_back(label + " : " + NameOfItem(item));
    return contents;
  }
  void Draw(const Rect&, float /*width*/) const {}

  void SetSelectedItem(const T& item) {
    Select([&](const T& other) { return IsSame(item, other); });
  }
  // An empty id is refused before the comparison, since an item may have an empty id itself and
  // would otherwise be selected.
  virtual void SetSelectedIndex(const std::string& id) {
    Select([&](const T& item) { return !id.empty() && IdOf(item) == id; });
  }
  int GetSelectedIndex() const { return static_cast<int>(selectedIndex); }
  // Null while the list is empty, where GetSelectedIndex still says 0. The pointer goes into the
  // list and holds until the next Initialize.
  const T* GetSelectedItem() const { return selectedIndex < items.size() ? &items[selectedIndex] : nullptr; }

  std::vector<std::string> itemsContent;
  std::string popupLabelContent;
  std::function<void(int)> OnIndexChanged;  // for whoever draws it

 private:
  virtual std::string NameOfItem(const T& item) const = 0;
  virtual std::string IdOf(const T& item) const { return NameOfItem(item); }
  virtual bool IsSame(const T& wanted, const T& item) const {
    return !IdOf(wanted).empty() && IdOf(wanted) == IdOf(item);
  }
  // Going back to 0 first is what makes a miss choose the first item. The scan does not stop at a
  // match: for the ids loft, hall, hall, a search for hall ends at 2.
  void Select(const std::function<bool(const T&)>& matches) {
    selectedIndex = 0;
    for (size_t i = 0; i < items.size(); ++i)
      if (matches(items[i])) selectedIndex = i;
  }

  std::vector<T> items;
  size_t selectedIndex = 0;
};

// Of things on a map, by the ids of their records.
template <class T>
class EditorGUIMapThingPopup final : public EditorGUIPopup<Ref<T>> {
  // Reads through the reference unchecked, so a list may hold no null things, whereas IdOf takes
  // null because one may be asked for.
  std::string NameOfItem(const Ref<T>& thing) const override {
    return (std::same_as<T, MapGroup> ? thing->model.name + "; " : "") + thing->Owner().name;
  }
  std::string IdOf(const Ref<T>& thing) const override { return thing ? thing->model.id : ""; }
};
using EditorGUIMapGroupPopup = EditorGUIMapThingPopup<MapGroup>;
using EditorGUIMapObjectPopup = EditorGUIMapThingPopup<MapObject>;
using EditorGUIUpgradableObjectPopup = EditorGUIMapThingPopup<UpgradableMapObject>;

// A template can read these fields although the record is only declared above; its definition is
// needed where the popup is used.
template <class Mission = MissionRequiresData>
class EditorGUIMissionDataPopup final : public EditorGUIPopup<Mission> {
  std::string NameOfItem(const Mission& mission) const override { return mission.MissionName; }
  std::string IdOf(const Mission& mission) const override { return mission.MissionID; }
};

// Of scene objects or assets, which have no ids.
template <class Pointer>
class EditorGUIObjectPopup final : public EditorGUIPopup<Pointer> {
 public:
  void SetSelectedIndex(const std::string&) override { throw std::logic_error("An object is not selected by an id"); }

 private:
  std::string NameOfItem(const Pointer& object) const override { return object->name; }
  // Compares addresses, so two objects of one name stay distinct; a null wanted matches nothing.
  bool IsSame(const Pointer& wanted, const Pointer& object) const override { return wanted && wanted == object; }
};

// Of texts or numbers; only a text equals an id.
template <class T>
class EditorGUIValueTypePopup final : public EditorGUIPopup<T> {
  std::string NameOfItem(const T& value) const override {
    const Json json(value);
    return json.IsText() ? json.Text() : json.Write();
  }
  // A number's id is empty, so choosing by the id "7" falls back to the first item even when 7 is
  // listed.
  std::string IdOf(const T& value) const override { return std::same_as<T, std::string> ? NameOfItem(value) : ""; }
  // Compares the values themselves, because the base would reject all numbers for their empty ids.
  bool IsSame(const T& wanted, const T& value) const override { return wanted == value; }
};

namespace EditorGUIStory {

namespace StoryEditorConstants {  // in pixels
inline constexpr int DEFAULT_SMALL_HORIZONTAL_PADDING = 15, DEFAULT_MEDIUM_HORIZONTAL_PADDING = 40,
                     DEFAULT_LARGE_HORIZONTAL_PADDING = 60, DEFAULT_SMALL_INT_FIELD_WIDTH = 40,
                     DEFAULT_LARGE_INT_FIELD_WIDTH = 70, DEFAULT_LARGE_BUTTON_WIDTH = 50,
                     DEFAULT_MIN_ELEMENT_WIDTH = 50, DEFAULT_SMALL_BUTTON_WIDTH = 25;
}

inline constexpr float SingleLineHeight = 0;
inline std::vector<Rect> GetProportionalRowCells(const Rect&, size_t count, float /*padding*/) {
  return std::vector<Rect>(count);
}

// A field takes its value first, and answers what has been made of it.
inline constexpr auto Field = [](auto value, const auto&...) { return value; };
inline constexpr auto DrawString = Field, DrawColor = Field, DrawEnum = Field, DrawRange = Field, DrawBool = Field,
                      DrawFloat = Field, DrawV2Int = Field, DrawV2 = Field, DrawInt = Field, DrawFoldout = Field,
                      DrawPropertyWithTexture = Field, DrawSlider = Field, DrawObjectField = Field,
                      DrawObjectPropertyWithCustomPicker = Field;
inline constexpr auto Ornament = [](const auto&...) {};
inline constexpr auto DrawTitle = Ornament, SingleLineSpace = Ornament, DrawUITexture = Ornament,
                      DrawUISprite = Ornament, DrawLabelInRow = Ornament, DrawLabel = Ornament,
                      DrawAddToListButton = Ornament;

}  // namespace EditorGUIStory

namespace EditorGUIUtils {
using EditorGUIStory::DrawUISprite, EditorGUIStory::DrawUITexture;
inline constexpr auto DrawUILine = EditorGUIStory::Ornament, DrawUILayoutTexture = EditorGUIStory::Ornament;
inline constexpr auto GetUISpriteHeight = [](const auto&...) { return 0.0f; };
}  // namespace EditorGUIUtils

}  // namespace lumora
