#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/core/persistence/saved_files.h"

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
    const auto text = Prepare(state);
    return text && Write(sdk, {*text});
  }
  // In two steps, for states that are right only together: after a kill all of them are new, or none is. Nothing when
  // the state cannot be serialized.
  template <class T>
  std::optional<SavedFiles::Change> Prepare(const T& state) const {
    return Prepare(FieldTypeOf<T>(), &state, TypeName<T>());
  }
  static bool Write(SdkRuntime& sdk, const std::vector<SavedFiles::Change>& texts);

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

  const JsonSerializer& Serializer() const;
  static void CheckKind(const Json& document, const FieldContent& state);
  std::optional<SavedFiles::Change> Prepare(const FieldType& type, const void* state,
                                            const std::string& typeName) const;
  FileLoadingResult Load(const Take& take, const std::string& typeName, FileLoading how);
  FileLoadingResult Read(const std::filesystem::path& path, const Take& take, const std::string& typeName) const;

  SdkRuntime& sdk;
};

}  // namespace lumora
