#pragma once
#include <filesystem>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "backend/wire/codec.h"

namespace lumora::backend {

// All that the server keeps: JSON texts by key. The changes of one call become one line at the end of a file, so after
// a kill they are all there or none. The line is there twice, so one wrong bit costs nothing. The file is read at the
// first use; what is damaged is logged and set aside in "journal.damaged", as if it had never been written. Throws
// std::runtime_error when the disk refuses, or another server has the folder.
class Journal {
 public:
  explicit Journal(std::filesystem::path folder) : folder(std::move(folder)) {}  // empty: nothing goes to the disk
  ~Journal();
  Journal(const Journal&) = delete;
  Journal& operator=(const Journal&) = delete;

  const std::string* Text(const std::string& key);
  std::vector<std::string> Keys(const std::string& prefix);  // sorted
  // Neither holds a tab or a line break: what comes from outside goes into a key as JSON.
  void PutText(const std::string& key, std::string json);
  void Erase(const std::string& key) { PutText(key, ""); }

  template <class T>
  std::optional<T> Find(const std::string& key) {
    std::optional<T> value;
    if (const std::string* json = Text(key); json && !Read(key, *json, *wire::TypeOf<T>(), &value.emplace()))
      value.reset();
    return value;
  }
  template <class T>
  T Get(const std::string& key) {
    return Find<T>(key).value_or(T());
  }
  template <class T>
  std::vector<T> All(const std::string& prefix) {
    std::vector<T> values;
    for (const std::string& key : Keys(prefix))
      if (auto value = Find<T>(key)) values.push_back(std::move(*value));
    return values;
  }
  template <class T>
  void Put(const std::string& key, const T& value) {
    PutText(key, ToJson(value));
  }

  void Commit();    // when it returns, the changes are on the disk
  void Rollback();  // takes back all since the last commit

 private:
  bool Read(const std::string& key, const std::string& json, const wire::Type& type, void* value);
  void Open();
  [[noreturn]] void Refuse(const std::string& why);  // every call; but the log hears it once
  bool SetAside(const std::string& lines) const;
  void Set(const std::string& key, std::string json);
  void Append(std::string_view line);
  void Compact();

  const std::filesystem::path folder;
  bool isOpen = false;
  int lock = -1;  // the open folder
  size_t fileSize = 0, liveSize = 0;
  std::map<std::string, std::string> values;
  std::string refusal;                        // the last
  std::map<std::string, std::string> before;  // of the keys that changed since the last commit; empty: absent
};

}  // namespace lumora::backend
