#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace lumora {

// Keeps the SDK's state files under a name and brings them back, for developers and testers. Use it before the SDK
// starts: one that runs goes on with what it has in memory, and writes that over what is restored.
struct QVSnapshot {
  // Replaces the snapshot of that name. Throws when it cannot; then the older one is still there.
  static void SaveSnapshot(const std::string& name);

  // Each answers whether it has done so.
  static bool LoadSnapshot(const std::string& name);  // files that the snapshot lacks stay
  static bool RemoveSnapshot(const std::string& name);
  static bool RenameSnapshot(const std::string& currentFileName, const std::string& newFileName);

  static bool IsSnapshotExists(const std::string& name);
  static std::vector<std::string> GetAllSnapshots();                  // by name
  static std::filesystem::path GetFullPath(const std::string& name);  // throws for what is no bare file name
  static void CheckDirectoryValid();                                  // makes the folder of snapshots
};

}  // namespace lumora
