#include "modules/map/map_stop.h"

namespace lumora {

void MapStop::Describe(Fields& fields) {
  fields("number", number);
  fields("passed", passed);
  fields("active", active);
  fields("locked", locked);
}

void MapStop::Show(int level, LevelStatus status) {
  number->text = std::to_string(level);
  passed->SetActive(status == LevelStatus::Passed);
  active->SetActive(status == LevelStatus::Active);
  locked->SetActive(status == LevelStatus::Locked);
}

}  // namespace lumora
