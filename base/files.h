#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace lumora {

// Why the system has refused the last call, for who has just heard that it did.
std::error_code LastRefusal();

// The whole file, or nothing when it cannot be read.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Replaces the file in one step: after a crash the old or the new content is there, never half of it. Makes missing
// folders. False when the disk refuses.
bool WriteFile(const std::filesystem::path& path, std::string_view content);

void CloseToOthers(const std::filesystem::path& path);  // a file or folder, to all users but its owner

// Both take folders too. False when the disk refuses.
bool MoveFile(const std::filesystem::path& from, const std::filesystem::path& to);  // in one step
bool RemoveFile(const std::filesystem::path& path);

float FreeMegabytes(const std::filesystem::path& folder);  // on its disk; endless when that is not known

}  // namespace lumora
