#include "tools/live/sources/values.h"

#include "base/files.h"
#include "base/json_file.h"
#include "base/text.h"
#include "base/zip.h"
#include "engine/draw/texture.h"
#include "puzzle/level/document.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/level/things_to_know.h"
#include "sdk/core/util/hashing.h"
#include "tools/levels/fairness.h"
#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"
#include "tools/pack/packer.h"
#include "tools/pictures/palette.h"
#include "tools/pictures/picture_folder.h"
#include "tools/pictures/rasterize.h"

namespace lumora::live {
namespace {

struct ValueKind {
  std::string_view code, text;
  std::optional<VariableType> inFormulas;
};

const ValueKind& KindOfValue(const Json& nodeVar) {
  using enum VariableType;
  static constexpr ValueKind kinds[] = {
      {"nin", "a whole number", Int}, {"nlo", "a long number", Int}, {"ndb", "a number", Double},
      {"nbo", "a Boolean", Boolean},  {"nst", "a text", String},     {"ndt", "a date", DateTime},
      {"nbi", "a file", {}},          {"nfl", "a flow", Int},        {"npk", "a package", String},
      {"nit", "an item", String},     {"nle", "a ladder", String},   {"nfo", "a formula", {}},
      {"nfs", "segments", {}}};
  return *std::ranges::find(kinds, CodeOf(nodeVar), &ValueKind::code);
}

Json PlainValue(const Json& source) {
  if (source.IsBool()) return NodeVar("nbo", source);
  if (source.IsText()) return NodeVar("nst", source);
  if (!source.IsNumber()) source.Fail("expected a value");
  if (source.Number().find_first_of(".eE") != std::string::npos) return NodeVar("ndb", source.Double());
  return NodeVar(std::in_range<int32_t>(source.Int64()) ? "nin" : "nlo", source.Int64());
}

}  // namespace

std::string Place::Text() const {
  return file.lexically_normal().string() + (line > 0 ? ':' + std::to_string(line) + ':' + std::to_string(column) : "");
}

Json NodeVar(const char* code, Json value) { return Tagged(code, Tagged("val", std::move(value))); }
const std::string& CodeOf(const Json& nodeVar) { return nodeVar.Members()[0].key; }
const Json& ValOf(const Json& nodeVar) { return nodeVar.Members()[0].value.At("val"); }
std::optional<VariableType> KindInFormulas(const Json& nodeVar) { return KindOfValue(nodeVar).inFormulas; }

bool ValueReader::IsValue(const Json& source) {
  if (!source.IsObject()) return !source.IsList();
  return !source.Members().empty() && source.Members()[0].key.starts_with('$');
}

Json ValueReader::Read(const Json& source, const Json* replaced) {
  const Json value = source.IsObject() && IsValue(source) ? Marked(source) : PlainValue(source);
  if (!replaced || CodeOf(value) == CodeOf(*replaced)) return value;
  if (CodeOf(value) == "nin" && CodeOf(*replaced) == "nlo") return NodeVar("nlo", ValOf(value));
  if (CodeOf(value) == "nin" && CodeOf(*replaced) == "ndb") return NodeVar("ndb", ValOf(value).Double());
  source.Fail(std::string(KindOfValue(value).text) + " cannot stand for " + std::string(KindOfValue(*replaced).text));
}

Json ValueReader::Marked(const Json& source) {
  const auto& [mark, value] = source.Members()[0];
  if (mark == "$file") return File(source);
  if (mark == "$segments") return Segments(source);
  if (mark == "$level") return AllowOnly(source, {mark, "zip"}), Level(value, FlagAt(source, "zip"));

  AllowOnly(source, {mark});
  if (mark == "$bundle") return Bundle(value);
  if (mark == "$long") return NodeVar("nlo", value.Int64());
  if (mark == "$date") return NodeVar("ndt", DateOf(value, day).WireText());
  if (mark == "$flow") return NodeVar("nfl", FlowId(value));
  if (mark == "$package") return NodeVar("npk", Known(vocabulary.packages, value, "package"));
  if (mark == "$item") return NodeVar("nit", Known(vocabulary.items, value, "item"));
  if (mark == "$ladder") return NodeVar("nle", Known(vocabulary.ladders, value, "ladder"));
  if (mark == "$formula") return NodeVar("nfo", CompileFormula(value, {vocabulary.traits}));
  source.Fail(
      "unknown mark " + Quoted(mark) +
      "; there are $long, $date, $file, $bundle, $level, $flow, $package, $item, $ladder, $formula and $segments");
}

Json ValueReader::FlowId(const Json& name) const {
  return "FlowID#" + std::to_string(vocabulary.portalApp) + ':' + std::to_string(Known(flows, name, "flow"));
}

Json ValueReader::Segments(const Json& source) const {
  AllowOnly(source, {"$segments", "otherwise"});
  Json segments = Json::List();
  for (const auto& [name, condition] : source.At("$segments").Members())
    segments.Add(
        Json::Object({{"name", name}, {"segment", CompileFormula(condition, {vocabulary.traits})}, {"id", name}}));
  return NodeVar("nfs", Json::Object({{"defaultSegmentID", source.At("otherwise").Text()}, {"segments", segments}}));
}

std::filesystem::path ValueReader::Named(const Json& name) {
  const auto path = std::filesystem::path(name.Text()).lexically_normal();
  if (!path.empty()) named.insert(folder / *path.begin());
  return (folder / path).lexically_normal();
}

Json ValueReader::Level(const Json& name, bool zipped) {
  const auto file = Named(name);
  if (!std::filesystem::is_regular_file(file)) name.Fail("there is no level " + file.string());
  std::set<std::string> thingsToKnow;
  const auto expand = [&](const Json& source) {
    const auto level = puzzle::ReadLevelOfGame(source);
    thingsToKnow = puzzle::ThingsToKnow(*level);
    const Json document = puzzle::WriteLevel(*level);
    std::string text = document.Write();
    if (const auto proof = won / SHA256Digest::Get(text); !std::filesystem::exists(proof)) {
      if (!puzzle::CanBeWon(document))
        (source.Find("goals") ? source.At("goals") : source).Fail("this level was lost 1,000 times and never won");
      WriteFile(proof, "");
    }
    return text;
  };
  Json binary = Binary(name.Text(), ReadJsonFile(file, expand), zipped, false);
  levels.push_back({file, ValOf(binary).At("loc").Text(), std::move(thingsToKnow)});
  return binary;
}

Json ValueReader::File(const Json& source) {
  AllowOnly(source, {"$file", "zip", "delayed"});
  const Json& place = source.At("$file");
  std::filesystem::path name = place.Text();
  const auto file = Named(place);
  auto bytes = ReadFile(file);
  if (!bytes) place.Fail("there is no file " + file.string());
  const std::string ending = ToLower(name.extension().string());
  if (ending == ".json") ReadJsonFile(file, [](const Json&) {});
  try {
    if (ending == ".svg") {
      const std::string drawing = FillColors(*bytes, vocabulary.palette);
      const auto picture = drawn / (SHA256Digest::Get(drawing) + ".png");
      if (!std::filesystem::exists(picture)) Rasterize(drawing, 1, picture);
      bytes = ReadFile(picture).value();
      name.replace_extension(".png");
    }
    if (ending == ".svg") Texture::DecodeLater(*bytes);  // tells its size; the rest has just been drawn
    if (ending == ".png" || ending == ".jpg" || ending == ".jpeg") Texture::Decode(*bytes);
  } catch (const std::exception& error) {
    place.Fail(place.Text() + ": " + error.what());
  }
  return Binary(name, std::move(*bytes), FlagAt(source, "zip"), FlagAt(source, "delayed"));
}

Json ValueReader::Bundle(const Json& name) {
  const auto sources = Named(name), pictures = drawn / "bundles" / name.Text();
  if (!std::filesystem::is_directory(sources)) name.Fail("there is no folder " + sources.string());
  for (const auto& entry : std::filesystem::recursive_directory_iterator(sources))
    if (entry.path().extension() == ".json") ReadJsonFile(entry.path(), [](const Json&) {});
  try {
    MakePictures(sources, pictures, vocabulary.palette, drawn);
    Json binary = Binary(name.Text(), PackBundle({sources, pictures}, vocabulary.palette), false, false);
    bundles[ValOf(binary).At("loc").Text()] = sources;
    return binary;
  } catch (const std::runtime_error& error) {
    name.Fail(error.what());
  }
}

Json ValueReader::Binary(const std::filesystem::path& name, std::string bytes, bool zipped, bool delayed) {
  std::filesystem::path told = name.lexically_normal();
  while (*told.begin() == "..") told = told.lexically_relative("..");  // a live level follows the shipped one
  if (zipped) {
    bytes = WriteZip({{told.filename(), std::move(bytes)}});
    told += ".zip";
  }
  const uint32_t version = versionOf(told, bytes);
  const int32_t id = IdOf(told.string());
  const std::string location = "files/" + std::to_string(id) + '/' + std::to_string(version);
  Json info = Json::Object({{"name", told.filename().string()},
                            {"sha256", SHA256Digest::Get(bytes)},
                            {"id", id},
                            {"ver", version},
                            {"loc", location}});
  if (delayed) info["delayedDownload"] = true;
  files[location] = std::move(bytes);
  return NodeVar("nbi", info);
}

}  // namespace lumora::live
