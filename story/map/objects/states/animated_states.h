#pragma once
#include <vector>

#include "story/map/objects/states/object_state.h"

// The states that play an animation on request.
namespace lumora {

// Opens, stays open until any other request comes, and closes. A new interaction turns the closing back.
class InteractionObjectState : public AbstractObjectState {
 public:
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
  void EndState() override { view.StopMask(); }

 protected:
  enum class Part { Start, End };
  virtual bool Has(Part part) const { return upgradeModel->IsAnimationValid(NameOf(part)); }
  virtual void Play(Part part) { view.PlayAnimation(0, NameOf(part), false); }
  virtual bool CanReverse(Part playing) const { return playing == Part::End; }
  virtual void Reverse();  // in every step, until it calls Reversed()
  void Reversed();

  bool isReverse = false;
  Subscription completion;

 private:
  const std::string& NameOf(Part part) const;
  void Close();
  void PlayNext();

  std::vector<Part> queue;  // the first one plays
  bool closesAfterReverse = false;
};

class InteractionObject3DState final : public InteractionObjectState {
 public:
  using InteractionObjectState::InteractionObjectState;

 private:
  bool Has(Part) const override { return true; }
  void Play(Part part) override;
  bool CanReverse(Part) const override { return true; }
  void Reverse() override;
};

// Plays a custom animation until it ends, is replaced or is stopped.
class AnimationObjectState : public AbstractObjectState {
 public:
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
  void EndState() override { view.StopMask(); }

 protected:
  virtual std::string AnimationFor(const std::string& name);  // empty: there is none
  virtual void KeepPlaying() {}
  virtual void Leave();

 private:
  void PlayRequested();
  void Stop();

  Subscription completion;
};

// While it plays, the progress names the animation, so that it shows again after a load.
class Animation3DObjectState final : public AnimationObjectState {
 public:
  using AnimationObjectState::AnimationObjectState;
  void EndState() override;

 private:
  std::string AnimationFor(const std::string& name) override;
  void KeepPlaying() override;
  void Leave() override;
  void SaveAnimation();

  int saveFramesDelay = 0;
};

}  // namespace lumora
