#pragma once
#include "engine/widgets/image.h"
#include "sdk/monitoring/window/scene_objects_pool.h"

namespace lumora {

// An arrow that tells whether the text below a header is unfolded.
class DropDownIcon final : public Component {
 public:
  Ref<Image> icon;
  float foldRotation = 0, unfoldRotation = 90;  // degrees, anticlockwise

  void SetIsVisible(bool isVisible) { icon->SetEnabled(isVisible); }
  void SetIsUnfold(bool isUnfold);

  void Describe(Fields& fields) override;
};

// A row whose header unfolds a text.
class FoldableEntry : public PoolObject {
 public:
  Ref<Text> entryName, contentText;
  Ref<Object> contentToHide;
  Ref<DropDownIcon> dropDownIcon;

  bool IsOpened() const { return opened; }
  void Fold() { SetOpened(false); }
  virtual void OpenClose() { SetOpened(!opened); }  // by the header

  void Describe(Fields& fields) override;
  void Created() override { Fold(); }
  void ResetState() override { Fold(); }

 private:
  void SetOpened(bool isOpened);
  bool opened = false;
};

}  // namespace lumora
