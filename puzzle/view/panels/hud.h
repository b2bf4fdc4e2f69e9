#pragma once
#include <functional>
#include <memory>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/objects/object.h"

// What the board and its animations tell the panels around them. Nothing here changes the game.
namespace lumora {

namespace puzzle {
class GameBoardCollectableTarget;
}
class Sprite;
class Text;
class ViewFactory;

// One goal in the panel of goals.
class IScoreItem {
 public:
  virtual ~IScoreItem() = default;
  virtual void SetSprite(std::shared_ptr<Sprite> sprite) = 0;
  virtual void SetCurrentScore(int score) = 0;
  virtual void SetTargetScore(int targetScore) = 0;
  virtual int GetCurrentScore() const = 0;
  virtual int GetTargetScore() const = 0;
  virtual Object& GetTransform() = 0;    // what flying pieces aim at
  virtual Object& GetSceneObject() = 0;  // the whole item

  // Pieces on their way here, by the id of the piece: first announced, then added when they land.
  virtual void PrepareSetCurrentScore(int /*id*/, int /*score*/) {}
  virtual void ConfirmSetScore(int /*id*/) {}
  virtual int GetCountPreparedItems() const { return 0; }
  std::set<int> Flying;  // ids of the pieces that fly here; the points of all others count where they stand
};

// The goals of the level, in their order.
class ScoresPanel final : public Component {
 public:
  void Init(const std::vector<const puzzle::GameBoardCollectableTarget*>& targets, ViewFactory& factory);
  void ClearItems();
  // For the builders of goals, which fill the new item.
  IScoreItem& CloneScoreItemTemplate(const puzzle::GameBoardCollectableTarget& target);

  IScoreItem* GetScoreItemByTarget(const puzzle::GameBoardCollectableTarget* target) const;  // null when there is none
  IScoreItem* GetScoreItemByType(std::string_view fullName) const;                           // likewise
  const auto& Items() const { return scoreItems; }

  void Describe(Fields& fields) override;
  void Created() override;

 private:
  Ref<Object> originalItemSceneObject;  // copied for every goal
  Ref<Object> separator;                // copied between them; may be missing
  std::vector<std::pair<Ref<IScoreItem>, const puzzle::GameBoardCollectableTarget*>> scoreItems;
  std::vector<Ref<Object>> separators;
};

class LevelLabel final : public Component {
 public:
  void SetLevelId(int id);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> label;
};

// "Level 7". Unused in this game.
class LevelCaption final : public Component {
 public:
  void SetLevelNumber(int number);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> levelCaption;
};

// The moves that are left.
class MovesCounter final : public Component {
 public:
  void SetMovesAmount(int newMovesAmount, bool disableAnimation = false);
  Object* MovesTextTransform() const;  // what flying moves aim at
  void Describe(Fields& fields) override;

 private:
  Ref<Text> movesText;
  int movesAmount = 0;
};

// --- the boosters of the star meter

class BoostOverlay final : public Component {  // marks where their effects show
 public:
  void Describe(Fields&) override {}
};

class SuperGlintButton final : public Component {
 public:
  void Init(std::function<void()> click);  // instead of what it did before
  void TurnCheckMark(bool on);             // the booster is active
  void Spend();                            // it was used: the button fades and takes no more taps
  void Describe(Fields& fields) override { fields("checkMark", checkMark); }
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> checkMark;
  Subscription clicks;
};

class BoostsButtons final : public Component {
 public:
  Ref<SuperGlintButton> SuperGlintArrowButton, SuperGlintBombButton, SuperGlintStarButton, SuperGlintVolleyButton;
  void Describe(Fields& fields) override;
};

// Frames a second while a level is played, for the reports at its end.
class FPSCounter final : public Component {
 public:
  void StartFPSCounter();
  void StopFPSCounter();
  double AvgFPS() const;
  double MinFPS() const;  // of the longest frame
  void Update() override;
  void Describe(Fields&) override {}

 private:
  float maxElapsedSeconds = 0;
  long framesStart = 0, framesFinal = 0;
  double timeStart = 0, timeFinal = 0;
};

}  // namespace lumora
