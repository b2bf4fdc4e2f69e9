/*
 * Loads the JSON files, keeps the parts that they define by name, and offers checked readers for
 * single values. The readers throw JsonError from the value at fault, which knows its line but not
 * its file. Blame adds the file through Place and throws ArtError instead, so values have to be
 * read within the Blame of the source that they come from.
 */
#include "tools/art/source.h"

#include <set>

#include "base/files.h"
#include "base/json_source.h"
#include "base/text.h"

namespace lumora::art {

Source Source::Read(const std::filesystem::path& file) {
  const auto text = ReadFile(file);
  if (!text) throw ArtError(file.string() + ": error: cannot be read");
  return Parse(file, *text);
}

Source Source::Parse(const std::filesystem::path& file, std::string_view text) {
  // The file is set before parsing, as Blame needs it to tell of broken syntax.
  Source source{file};
  source.document = source.Blame([&] { return ParseJsonSource(text); });
  return source;
}

std::string Source::Place(const JsonError& error) const {
  return file.string() + ':' + std::to_string(error.line) + ':' + std::to_string(error.column) +
         ": error: " + error.reason;
}

std::vector<std::filesystem::path> SourcesIn(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  std::error_code none;
  // Given an error code, the iterator starts at its end for a missing folder instead of throwing.
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, none))
    if (entry.path().extension() == ".json") files.push_back(entry.path());
  // Folders are listed in no set order; sorting keeps the results the same from run to run.
  std::ranges::sort(files);
  return files;
}

void Library::AddParts(Source added) {
  // The parts point into the document, so the source is stored first and read from there. Its
  // unique_ptr keeps the address when the vector grows.
  const Source& source = *sources.emplace_back(std::make_unique<Source>(std::move(added)));
  source.Blame([&] {
    for (const auto& [name, value] : source.document.Members())
      if (const auto [first, isNew] = parts.emplace(name, Part{&source, &value}); !isNew)
        value.Fail("the part \"" + name + "\" is in " + first->second.source->file.filename().string() + " already");
  });
}

Library::Part Library::PartNamed(const Json& name) const {
  const auto found = parts.find(name.Text());
  if (found == parts.end()) name.Fail("there is no part \"" + name.Text() + '"');
  return found->second;
}

std::string Library::Spelled(const Json& value) const {
  // Begins with the value's own text and appends that of each colour and part it leads to, so a
  // change in any of them changes the result. Every text is tried as a name, whatever key it
  // stands under.
  std::string text = value.Write();
  std::set<std::string> met;
  // A lambda cannot name itself, so it is handed to itself as `deeper`.
  const auto follow = [&](const auto& deeper, const Json& inner) -> void {
    if (inner.IsList())
      for (const Json& item : inner.Items()) deeper(deeper, item);
    if (inner.IsObject())
      for (const Json::Member& member : inner.Members()) deeper(deeper, member.value);
    // Each text is followed once, which also ends parts that use each other.
    if (!inner.IsText() || !met.insert(inner.Text()).second) return;
    // The signs are cut off, so "honey+" finds "honey".
    if (const Json* color = palette.Find(inner.Text().substr(0, inner.Text().find_first_of("+-"))))
      text += color->Write();
    if (const auto part = parts.find(inner.Text()); part != parts.end()) {
      text += part->second.value->Write();
      deeper(deeper, *part->second.value);
    }
  };
  follow(follow, value);
  return text;
}

void AllowKeys(const Json& object, std::string_view keys) {
  const std::vector<std::string> allowed = Split(keys, ' ');
  for (const auto& [key, value] : object.Members())
    if (std::ranges::find(allowed, key) == allowed.end())
      value.Fail('"' + key + "\" means nothing here; there are " + Join(allowed, ", "));
}

std::vector<float> ReadNumbers(const Json& list, size_t count, size_t orCount) {
  std::vector<float> numbers;
  for (const Json& number : list.Items()) numbers.push_back(number.Float());
  // An orCount of 0 means that there is no second length.
  if (numbers.size() != count && (!orCount || numbers.size() != orCount))
    list.Fail("expected " + std::to_string(count) + (orCount ? " or " + std::to_string(orCount) : "") + " numbers");
  return numbers;
}

Vec2 ReadVec2(const Json& list) {
  const auto numbers = ReadNumbers(list, 2);
  return {numbers[0], numbers[1]};
}

Vec3 ReadVec3(const Json& list) {
  const auto numbers = ReadNumbers(list, 3);
  return {numbers[0], numbers[1], numbers[2]};
}

float ReadPositive(const Json& number) {
  if (number.Float() <= 0) number.Fail("expected a number above 0");
  return number.Float();
}

size_t ReadChoice(const Json& text, std::span<const std::string_view> choices) {
  const auto found = std::ranges::find(choices, text.Text());
  if (found == choices.end())
    text.Fail("expected one of " + Join(std::vector<std::string>(choices.begin(), choices.end()), ", "));
  return found - choices.begin();
}

float NumberOr(const Json& object, std::string_view key, float otherwise) {
  return object.Find(key) ? object.At(key).Float() : otherwise;
}

bool FlagOr(const Json& object, std::string_view key, bool otherwise) {
  return object.Find(key) ? object.At(key).Bool() : otherwise;
}

Json WriteNumbers(std::initializer_list<float> numbers) {
  Json list = Json::List();
  // Rounding as a double turns 0.1f into 0.1 rather than 0.10000000149. Adding 0.0 makes a
  // negative zero, as from -0.00001, a plain 0.
  for (const float number : numbers) list.Add(std::round(double(number) * 1e4) / 1e4 + 0.0);
  return list;
}

}  // namespace lumora::art
