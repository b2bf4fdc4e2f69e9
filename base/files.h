#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>

namespace lumora {

// Why the system has refused the last call, for who has just heard that it did.
std::error_code LastRefusal();

// The whole file, or nothing when it cannot be read.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// All that write make missing folders, and answer false when the disk refuses.
//
// What a player would miss is synced, on another thread: else a power cut may tear it for half a minute.

// Replaces the file in one step: however the program dies, the old or the new content is there, never half of it.
bool WriteFile(const std::filesystem::path& path, std::string_view content);  // for what nobody would miss
bool SaveFile(const std::filesystem::path& path, std::string_view content);   // another thread syncs it at once
// Waits until that is done, and no power cut tears even what was there before: for what must never be lost, such as the
// device's identity.
bool WriteSyncedFile(const std::filesystem::path& path, std::string_view content);
// A disk that refuses leaves the file as it was; a program that dies meanwhile may leave a part of the text.
bool AppendToFile(const std::filesystem::path& path, std::string_view text);

bool SyncFile(const std::filesystem::path& path);  // or a folder: waits until a power cut spares it
void SyncSoon(const std::filesystem::path& path);  // with its folder, on another thread

// Stands around each write of a file. Tests refuse, count or die there.
using AroundWrite = std::function<bool(const std::filesystem::path& file, const std::function<bool()>& write)>;
inline bool JustWrite(const std::filesystem::path&, const std::function<bool()>& write) { return write(); }

void CloseToOthers(const std::filesystem::path& path);  // a file or folder, to all users but its owner

// Both take folders too. False when the disk refuses.
bool MoveFile(const std::filesystem::path& from, const std::filesystem::path& to);  // in one step
bool RemoveFile(const std::filesystem::path& path);

float FreeMegabytes(const std::filesystem::path& folder);  // on its disk; endless when that is not known

}  // namespace lumora
