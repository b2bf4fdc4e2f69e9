#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "sdk/core/json/json_serializer.h"

namespace lumora {

class SdkRuntime;

enum class FileLoadingResultEnum { FileNotExists, ParsingFailed, Success };

struct FileLoadingResult {
  FileLoadingResultEnum Result = FileLoadingResultEnum::Success;
  std::string ErrorMessage;  // of ParsingFailed
  explicit operator bool() const { return Result == FileLoadingResultEnum::Success; }
};

// One file of the SDK.
struct StateFile {
  std::filesystem::path DataPath;  // empty: nothing is read or written
  bool SerializeTypes = false;
  std::filesystem::path BackupPath;  // empty for none
  bool IsEncrypted = true;           // with the application's id
};

struct FileLoading {
  bool removeOnParsingFail = true, logError = true;
};

class PersistenceManager;

// A state that is ready for its file.
struct PreparedState {
  const PersistenceManager* file;
  std::string text;
  uint64_t number;  // of this state among those of its file
};

// Keeps one JSON document in one file, through SavedFiles. Nothing here throws: failures are logged. A file that cannot
// be read, or holds another kind of state, is kept as "NAME.unreadable.N" before anything takes its place.
class PersistenceManager {
 public:
  PersistenceManager(SdkRuntime& sdk, StateFile file) : file(std::move(file)), sdk(sdk) {}
  const StateFile file;

  static Event<std::exception_ptr>& WriteOnDiskFailed(SdkRuntime& sdk);

  // True once no kill can undo it.
  template <class T>
  bool Save(const T& state) {
    return Save(FieldTypeOf<T>(), &state, TypeName<T>());
  }
  // Serializes and encrypts on a worker, and writes on the main thread. Then it tells whether this state or a newer one
  // is saved: an older one never replaces a newer.
  template <class T>
  void AsyncSave(T state, std::function<void(bool isSaved)> done = {}) {
    AsyncSave(FieldTypeOf<T>(), std::make_shared<const T>(std::move(state)), TypeName<T>(), std::move(done));
  }

  // For states that are right only together, such as the player's goods and the profile that counts them as received:
  // after a crash all of them are new, or none is. Nothing when the state cannot be serialized.
  template <class T>
  std::optional<PreparedState> Prepare(const T& state) {
    return Prepare(FieldTypeOf<T>(), &state, TypeName<T>());
  }
  static bool Write(SdkRuntime& sdk, const std::vector<PreparedState>& states);

  // From the file, or else its backup. Without success the state stays as it is, so give it its default first.
  template <class T>
  FileLoadingResult Load(T& state, FileLoading how = {}) {
    const auto take = [&](const Json& document) {
      CheckKind(document, FieldTypeOf<T>().Open(&state));
      state = Serializer().Deserialize<T>(document);
    };
    return Load(take, TypeName<T>(), how);
  }
  std::optional<Json> Peek() const;  // the file's document, if it has one; logs and changes nothing

  void Delete();     // the backup stays
  void KeepAside();  // the file, if there is one, before it is overwritten

 private:
  using Take = std::function<void(const Json& document)>;
  // The numbers of the newest state that was handed in, and of the one on the disk.
  struct Saves {
    uint64_t asked = 0, written = 0;
  };

  const JsonSerializer& Serializer() const;
  static void CheckKind(const Json& document, const FieldContent& state);
  bool Save(const FieldType& type, const void* state, const std::string& typeName);
  std::optional<PreparedState> Prepare(const FieldType& type, const void* state, const std::string& typeName);
  void AsyncSave(const FieldType& type, std::shared_ptr<const void> state, const std::string& typeName,
                 std::function<void(bool)> done);
  std::optional<std::string> Encode(const FieldType& type, const void* state, const std::string& typeName) const;
  FileLoadingResult Load(const Take& take, const std::string& typeName, FileLoading how);
  FileLoadingResult Read(const std::filesystem::path& path, const Take& take, const std::string& typeName) const;

  SdkRuntime& sdk;
  const std::shared_ptr<Saves> saves = std::make_shared<Saves>();
};

}  // namespace lumora
