#pragma once
#include <filesystem>
#include <string>

#include "backend/local/content_store.h"
#include "base/date_time.h"
#include "base/guid.h"

namespace lumora {

// Who edits and publishes live content during a journey. Works on a copy of content/live, which later runs find again.
class LiveDesk {
 public:
  explicit LiveDesk(const std::filesystem::path& journey);

  void Write(const std::string& file, const std::string& text) const;
  void WriteSeason(const std::string& name, int firstDay, int end, int crystals, int coins) const;
  void Withdraw(const std::string& file) const;
  void Restore(const std::string& file) const;
  void PutInto(const std::string& experiment, const std::string& variant, const Guid& player) const;
  void Publish(DateTime now) const;
  // Each event that says `from` now says `to`, in the very version that is on offer.
  void Misprint(const std::string& from, const std::string& to) const;
  void LoseFiles(const std::string& event) const;
  // Behind the back of the manifest: a sound document, in which every `from` has become `to`.
  void FalsifyConfig(const std::string& from, const std::string& to) const;

 private:
  const std::filesystem::path folder;
  const ContentStore store;
};
}  // namespace lumora
