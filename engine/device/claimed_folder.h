#pragma once
#include <filesystem>

namespace lumora {

// A device's data folder, for this program and this user of the machine alone. It is free again when this ends, or when
// the program is killed.
//
//   const ClaimedFolder claim(folder);
//   Device::Current().KeepDataIn(folder);
class ClaimedFolder {
 public:
  // Throws a text for the player when another program has the folder, or when nothing can be kept there.
  explicit ClaimedFolder(const std::filesystem::path& folder);

  // Makes the folder, and closes it to other users. One that holds something already may be shared, so it stays as it
  // is, unless it is the usual one.
  static void Make(const std::filesystem::path& folder);

 private:
  struct Lock {
    ~Lock();
    int file = -1;
  } lock;
};

}  // namespace lumora
