#pragma once
#include <string>

#include "engine/describe.h"

namespace lumora {

// Something loaded that many use: a picture, a sound, a template, a configuration. Held through std::shared_ptr.
class Asset : public Described {
 public:
  std::string name;  // the path it was loaded under

  // False once the bundle it came from was unloaded together with its contents: it then shows and sounds like nothing.
  bool IsAlive() const { return alive; }
  virtual void Unload() { alive = false; }

 private:
  bool alive = true;
};

}  // namespace lumora
