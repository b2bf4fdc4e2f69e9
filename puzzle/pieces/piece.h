#pragma once
#include <initializer_list>
#include <string>

#include "engine/services/container.h"
#include "puzzle/animations/animation.h"
#include "puzzle/pieces/builders.h"
#include "puzzle/view/board/template_needs.h"
#include "puzzle/view/piece_table.h"

// All that shows a piece stands in one pair of files: its views and animations, and at the end of the .cpp file
//
//   void AddRadio(Piece& piece) {
//     piece.Views<RadioChipView, NoteView>();
//     piece.Templates("Game/Radio", {"Radio", "Note"});
//     piece.Builder<PlainPieceBuilder<puzzle::RadioComponent, RadioChipView>>();
//     piece.Goal<puzzle::RadioNoteCollectedTarget>("RadioNote");
//     piece.Animations<PlayActivateRadioAnimation>();
//   }
//
// One line in the list of pieces.cpp names that function. A view tells the build what its templates must have through
// TemplateNeeds.
namespace lumora {

class Piece {
 public:
  explicit Piece(PieceTable& table) : table(table) {}

  // The classes that its templates name.
  template <class... T>
  void Views() {
    (table.classes.push_back(&ClassInfo::Of<T>()), ...);
  }

  // --- what waits in the pool: so many of each at first, and more when a level needs them
  void Templates(const std::string& folder, std::initializer_list<const char*> names, int count = 1);
  void TemplateForEachColour(std::string pathWithoutColour, int count = 1);
  template <class T>
  void EmptyView(int count = 1) {  // needs no template: it is only a place for other views
    table.emptyViews.push_back({std::string(ShortTypeName<T>()), count});
  }

  // Makes its views for a class of the rules. Several builders of one class work in the order of the list of pieces.
  template <class T, class... Arguments>
  void Builder(Arguments... arguments) {
    table.builders.push_back([=] { return std::unique_ptr<ViewBuilderBase>(new T(arguments...)); });
  }

  // --- its item in the panel of goals: a picture made for it, or that of a view from the pool
  template <class TTarget>
  void Goal(const char* picture, const char* atlas = "UI/Targets/PieceTargets") {
    table.goalPictures.push_back({atlas, picture});
    Builder<PictureGoalBuilder<TTarget>>(atlas, picture);
  }
  template <class TTarget, class TView>
  void GoalLike(const char* poolKey) {
    Builder<PooledGoalBuilder<TTarget, TView>>(poolKey);
  }

  // Each for its own kind of view result. Throws std::logic_error when a kind has one already.
  template <class... T>
  void Animations() {
    (AddAnimation(puzzle::ViewResult::MarkOf<typename T::ViewResult>(), Make<BaseAnimation, T>), ...);
  }
  // An IDestroySubAnimation: how it goes when it is destroyed, instead of bursting or shrinking.
  template <class T>
  void WayToGo() {
    table.waysToGo.push_back(Make<IDestroySubAnimation, T>);
  }

 private:
  template <class Base, class T>
  static std::shared_ptr<Base> Make(Container& container) {
    return container.Make<T>();
  }
  void AddAnimation(const void* result, PieceTable::Maker<BaseAnimation> make);

  PieceTable& table;
};

}  // namespace lumora
