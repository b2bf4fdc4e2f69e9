#include "tools/story/made_files.h"

#include <stdexcept>

#include "base/files.h"

namespace lumora::tale {
namespace {

// Begins a new line wherever the source's line changes.
struct TracingWriter {
  std::string text;
  Json lines = Json::List({1});

  void Write(const Json& json, int line) {
    if (json.Line() > 0) line = json.Line();
    if (lines.Items().back().Int() != line) text += '\n', lines.Add(line);
    if (json.IsList()) {
      text += '[';
      for (const Json& item : json.Items()) Separate(), Write(item, line);
      text += ']';
    } else if (json.IsObject()) {
      text += '{';
      for (const auto& [key, value] : json.Members()) Separate(), text += Json(key).Write() + ':', Write(value, line);
      text += '}';
    } else {
      text += json.Write();
    }
  }

  void Separate() {
    if (text.back() != '[' && text.back() != '{') text += ',';
  }
};

}  // namespace

void MadeFiles::Add(const std::string& name, const Json& document, const std::filesystem::path& source) {
  TracingWriter writer;
  writer.Write(document, 1);
  texts[name] = std::move(writer.text);
  origins[name] = Json::Object({{"source", source.string()}, {"lines", std::move(writer.lines)}});
}

void MadeFiles::Claim(const std::string& id, const Json& place) {
  if (!ids.insert(id).second) place.Fail("the id \"" + id + "\" is used twice");
}

void MadeFiles::Write(const std::filesystem::path& folder) const {
  std::filesystem::remove_all(folder);
  const auto write = [&](const std::string& name, const std::string& text) {
    if (!WriteFile(folder / name, text)) throw std::runtime_error((folder / name).string() + ": cannot be written");
  };
  for (const auto& [name, text] : texts) write(name, text);
  write("origins.json", origins.Write());
}

}  // namespace lumora::tale
