#pragma once
#include <filesystem>
#include <string>

#include "backend/local/content_store.h"
#include "base/files.h"
#include "sdk/testing.h"
#include "tools/live/live.h"

namespace lumora::live {

// For tests: sources of their own, beside the game's settings and catalogue.
struct TestSources {
  TestSources() {
    std::filesystem::create_directories(folder.path / "resources");
    std::filesystem::create_directories(folder.path / "live");
    for (const char* name : {"resources/QVSettings.json", "palette.json", "backend"})
      std::filesystem::copy(std::filesystem::path("content") / name, folder.path / name);
  }

  void Write(const std::string& file, const std::string& text) const { WriteFile(folder.path / file, text); }
  void Remove(const std::string& file) const { std::filesystem::remove(folder.path / file); }
  void Ship() const { live::Ship(places, now); }
  // All that is told, in its order.
  std::vector<std::string> Publish(const ContentStore& store) const {
    std::vector<std::string> told;
    const auto warn = [&](const std::string& line) { told.push_back(line); };
    const auto news = live::Publish(places, folder.path / "live", store, now, {}, warn);
    told.insert(told.end(), news.begin(), news.end());
    return told;
  }

  const TestFolder folder;
  const Places places{folder.path, folder.path / "made"};
  DateTime now = DateTime::UtcNow();
};

}  // namespace lumora::live
