#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/views.h"

namespace lumora {

class Canvas;
class Image;
class Text;

// Stands beside an animator, and passes on what its clips call.
class AnimationCallback final : public Component {
 public:
  Event<const std::string&> OnAnimationEventFired;
  void OnAnimationEvent(const std::string& name) { OnAnimationEventFired.Fire(name); }
  void Describe(Fields& fields) override { fields.Operation("OnAnimationEvent", &AnimationCallback::OnAnimationEvent); }
};

// Shows its `rootObject`, whose animation begins by itself and ends with the event "AnimationCompleted".
class FloatingText : public Component {
 public:
  bool IsActive() const { return rootObject->IsActiveSelf(); }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;

 protected:
  void Show(Callback onComplete);  // completes what it was showing

  Ref<Object> rootObject;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;

 private:
  void Complete();

  Ref<AnimationCallback> animationCallback;
  Callback onAnimationComplete;
};

// One with a canvas of its own, which goes where the text belongs.
class ICurrencyTextView : public FloatingText {
 public:
  void ShowText(const CurrencyTextEntity& entity, Callback onComplete);
  void Describe(Fields& fields) override;

 protected:
  virtual void Fill(const CurrencyTextEntity& entity) = 0;
  virtual bool UsesCamera() const { return false; }

 private:
  void Place(const CurrencyTextEntity& entity);
  Vec2 WayIntoSight(Vec2 place, float pixelsPerUnit) const;

  Ref<Canvas> rootCanvas;
  Vec2 room;      // that a text in the world keeps free to its sides and above its place, for its words and for the HUD
  float way = 0;  // by which it goes below its place where there is no room above, so as not to cover what stands there
};

// Tells amounts in words and pictures, or where to get what is lacking.
class CurrencyTextView final : public ICurrencyTextView {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void Fill(const CurrencyTextEntity& entity) override;
  bool UsesCamera() const override { return true; }
  std::string IconOf(const Guid& item) const;

  Ref<Text> label;
  std::shared_ptr<IInventoryItemsInfoManager> itemsInfoManager;
  std::shared_ptr<ILocalizationManager> localization;
};

// Lists what something has cost, as far as it has rows.
class CalloutTextView final : public ICurrencyTextView {
 public:
  void Describe(Fields& fields) override;

 private:
  struct ImageLablePair {
    Ref<Image> image;
    Ref<Text> label;
    void Describe(Fields& fields);
  };
  void Fill(const CurrencyTextEntity& entity) override;
  std::vector<ImageLablePair> rows;
};

// Tells the first item of a reward, on somebody else's canvas.
class RewardTextView final : public FloatingText {
 public:
  void ShowText(const CurrencyTextEntity& entity, Object& parent);
  void Describe(Fields& fields) override;

 private:
  Ref<Image> icon;
  Ref<Text> label;
};

}  // namespace lumora
