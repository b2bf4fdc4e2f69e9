#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/objects/describe.h"

namespace lumora {

// Something loaded that many use: a picture, a sound, a template, a configuration. Held through std::shared_ptr.
class Asset : public Described {
 public:
  std::string name;  // the path it was loaded under

  // False once the bundle it came from was unloaded together with its contents: it then shows and sounds like nothing.
  bool IsAlive() const { return alive; }
  virtual void Unload() { alive = false; }

  // Makes ready what otherwise waits for its first use. Throws what is wrong with it.
  virtual void Complete() const {}
  virtual bool IsComplete() const { return true; }
  // Takes that from another asset of the same file, which another thread has completed.
  virtual void TakeFrom(Asset&) {}
  // Lets go of it if nobody has used it yet. It is made again when somebody wants it.
  virtual void Rest() {}

  // Called once its fields were read from this document; fails at the place of whatever else is wrong.
  virtual void Check(const Json&) {}

  // An asset within this one, as a sprite of an atlas; documents name it "icons:heart". Null when there is none.
  virtual std::shared_ptr<Asset> Part(std::string_view) { return nullptr; }

 private:
  bool alive = true;
};

}  // namespace lumora
