#include "tools/languages/terms.h"

#include <algorithm>
#include <cctype>

#include "base/json_file.h"
#include "tools/languages/translations.h"

namespace lumora::tongue {
namespace {

using std::filesystem::path;
using Texts = std::vector<std::string>;

// The keys whose texts show on the screen, by folder of the content. "Text.text" holds only in a component of this
// class, also where a template changes one: {"Card/Caption:Text": {"text": "Hello"}}.
struct Place {
  const char* folder;
  Texts keys;
};
const std::vector<Place>& Places() {
  static const Texts templates{"Text.text",
                               "TextChanger.options",
                               "HudPlayButtonContainerView.prefix",
                               "MacroNode.lines",
                               "LocalizationBehavior.term",
                               "TooltipsPatternsManager.headerText",
                               "TooltipsPatternsManager.mainText",
                               "TooltipsPatternsManager.scoreText"};
  static const Texts configuration{"Name", "Title",       "title",   "title_localization_key",
                                   "text", "description", "Message", "body"};
  static const std::vector<Place> places{
      {"resources", templates},
      {"resources/QVSettings.json", {"PrettyName", "Description"}},
      {"bundles", templates},
      {"shipped/config", configuration},
      {"shipped/mutations", configuration},
      {"live/config", configuration},
      {"live/bundles", templates},
      {"live/mutations", configuration},
      {"live/events", configuration},
      {"live/experiments", configuration},
      {"map.json", {"name"}},
      {"tutorials", {"title", "description"}},
      {"art/wardrobe.json", {"Hair", "HairColor", "Skin", "Clothes"}},
      {"art/people", {"label"}},
      {"story", {"title", "text", "choice", "notify"}},
  };
  return places;
}

std::vector<path> FilesBelow(const path& folder, std::initializer_list<const char*> endings) {
  std::vector<path> files;
  if (std::filesystem::is_regular_file(folder)) return {folder};
  std::error_code none;
  for (const auto& file : std::filesystem::recursive_directory_iterator(folder, none))
    if (std::ranges::count(endings, file.path().extension())) files.push_back(file.path());
  std::ranges::sort(files);
  return files;
}

// --- documents

struct Reader {
  const path& file;
  const Texts& keys;
  const Texts& names;
  Sources& found;

  void Read(const Json& json, std::string_view className, std::string_view key) {
    if (json.IsText()) {
      found.mentions.push_back(json.Text());
      const std::string inClass = std::string(className) + '.' + std::string(key);
      const bool isShown = std::ranges::count(keys, key) || std::ranges::count(keys, inClass);
      if (isShown && HasWords(json.Text(), names))
        found.terms.push_back({json.Text(), PlaceIn(file, json), std::string(key)});
    } else if (json.IsList()) {
      for (const Json& item : json.Items()) Read(item, className, key);
    } else if (json.IsObject()) {
      const Json* own = json.Find("class");
      if (own && own->IsText()) className = own->Text();
      for (const Json::Member& member : json.Members()) {
        if (member.key == "act") continue;  // the people in there say nothing, they move
        const size_t colon = member.key.rfind(':');
        const std::string_view path = member.key;  // where an experiment tells it
        Read(member.value, colon == path.npos ? className : path.substr(colon + 1), path.substr(path.rfind('.') + 1));
      }
    }
  }
};

// --- code

// What opens brackets around texts for the player, and the key of such a text.
struct Opening {
  std::string_view code, key;
};
const Opening* OpeningAt(std::string_view code) {
  static constexpr Opening openings[] = {{"GetTranslation(", ""}, {"Description() const override {", LoadingStep}};
  for (const Opening& opening : openings)
    if (code.starts_with(opening.code)) return &opening;
  return nullptr;
}

// Every literal, and whether it shows. Neighbours are one text.
class CodeReader {
 public:
  CodeReader(const path& file, const Texts& names, Sources& found) : file(file), names(names), found(found) {}

  void Read(std::string_view code) {
    int depth = 0;  // of the brackets around what the player reads
    for (size_t at = 0; at < code.size(); ++at) {
      if (code[at] == '\n') {
        ++line;
      } else if (code.substr(at).starts_with("//")) {
        at = std::min(code.find('\n', at), code.size()) - 1;
      } else if (code.substr(at).starts_with("R\"(")) {
        const size_t end = std::min(code.find(")\"", at), code.size() - 1);
        line += static_cast<int>(std::ranges::count(code.substr(at, end - at), '\n'));
        at = end + 1;
      } else if (const Opening* const opening = OpeningAt(code.substr(at))) {
        Finish();
        at += opening->code.size() - 1;
        key = opening->key;
        depth = 1;
      } else if (code[at] == '\'' && at + 2 < code.size() && (at == 0 || !std::isalnum(code[at - 1]))) {
        at = code.find('\'', at + (code[at + 1] == '\\' ? 3 : 2));
      } else if (code[at] == '"') {
        if (text.empty()) start = line;
        isShown |= depth > 0;
        at = ReadLiteral(code, at + 1);
      } else if (!std::isspace(static_cast<unsigned char>(code[at]))) {
        Finish();
        if (depth > 0) depth += std::string_view("({").find(code[at]) != std::string_view::npos;
        if (depth > 0) depth -= std::string_view(")}").find(code[at]) != std::string_view::npos;
      }
    }
    Finish();
  }

 private:
  size_t ReadLiteral(std::string_view code, size_t at) {
    for (; at < code.size() && code[at] != '"'; ++at) {
      if (code[at] == '\\' && ++at < code.size()) {
        text += code[at] == 'n' ? '\n' : code[at];
      } else {
        text += code[at];
      }
    }
    return at;
  }
  void Finish() {
    if (text.empty()) return;
    if (isShown && HasWords(text, names))
      found.terms.push_back({text, file.string() + ':' + std::to_string(start), std::string(key)});
    found.mentions.push_back(std::move(text));
    text.clear();
    isShown = false;
  }

  const path& file;
  const Texts& names;
  Sources& found;
  std::string text;
  std::string_view key;
  int line = 1, start = 1;
  bool isShown = false;
};

}  // namespace

bool HasWords(std::string_view text, const std::vector<std::string>& names) {
  std::string word;
  const auto isWord = [&] { return word.size() > 1 && !std::ranges::count(names, word); };
  for (size_t at = 0; at < text.size(); ++at) {
    const char end = text[at] == '<' ? '>' : text[at] == '{' ? '}' : 0;
    if (const size_t close = end ? text.find(end, at) : text.npos; close != text.npos) at = close;
    if (std::isalpha(static_cast<unsigned char>(text[at])) || text[at] < 0) {
      word += text[at];
    } else if (isWord()) {
      return true;
    } else {
      word.clear();
    }
  }
  return isWord();
}

Sources Sources::Of(const path& root, const path& live) {
  const path content = root / "content";
  Texts names{"Lumora"};
  for (const path& person : FilesBelow(content / "art/people", {".json"})) names.push_back(person.stem());

  Sources found;
  for (const Place& place : Places()) {
    const std::string_view name = place.folder;
    Texts keys = place.keys;
    if (name == "story") keys.insert(keys.end(), names.begin(), names.end());
    const path folder = name.starts_with("live/") ? live / name.substr(5) : content / name;
    for (const path& file : FilesBelow(folder, {".json"}))
      ReadJsonFile(file, [&](const Json& document) { Reader{file, keys, names, found}.Read(document, "", ""); });
  }
  for (const char* room : {"framework", "ui", "puzzle", "story", "modules", "game"})
    for (const path& file : FilesBelow(root / room, {".cpp", ".h"}))
      if (!file.stem().string().ends_with("_test")) CodeReader(file, names, found).Read(ReadFile(file).value_or(""));
  return found;
}

}  // namespace lumora::tongue
