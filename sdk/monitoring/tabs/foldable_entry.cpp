#include "sdk/monitoring/tabs/foldable_entry.h"

namespace lumora {

void DropDownIcon::SetIsUnfold(bool isUnfold) {
  icon->Owner().SetLocalRotation(Quaternion::AroundZ(isUnfold ? unfoldRotation : foldRotation));
}

void DropDownIcon::Describe(Fields& fields) {
  fields("icon", icon);
  fields("foldRotation", foldRotation);
  fields("unfoldRotation", unfoldRotation);
}

void FoldableEntry::SetOpened(bool isOpened) {
  opened = isOpened;
  contentToHide->SetActive(isOpened);
  dropDownIcon->SetIsUnfold(isOpened);
}

void FoldableEntry::Describe(Fields& fields) {
  fields("entryName", entryName);
  fields("contentText", contentText);
  fields("contentToHide", contentToHide);
  fields("dropDownIcon", dropDownIcon);
  fields.Operation("OpenClose", &FoldableEntry::OpenClose);
}

}  // namespace lumora
