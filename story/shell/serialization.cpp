/*
 * Turns records into text and back, and defines how colours, assets and engine objects appear in
 * JSON. Pack and Unpack mirror each other: a zip with the single entry "record", written as
 * Base64. Unpack throws instead of returning an empty record.
 */
#include "story/shell/serialization.h"

#include <stdexcept>

#include "base/text.h"
#include "base/zip.h"
#include "engine/draw/texture.h"

namespace lumora {

std::string BynarySerializationService::Pack(std::string json) const {
  return ToBase64(WriteZip({{"record", std::move(json)}}));
}

std::string BynarySerializationService::Unpack(const std::string& text) const {
  std::string bytes, error;
  if (!FromBase64(text, bytes)) throw std::runtime_error("The record is not Base64");
  if (const auto archive = ZipReader::FromBytes(std::move(bytes), error))
    if (auto json = archive->Read("record")) return std::move(*json);
  // Reached when the bytes are no readable archive and also when the archive has no "record".
  throw std::runtime_error("The record is damaged");
}

// Serves Color and Pixel alike; "$type" tells the two apart in the document, though the Read
// methods here do not look at it.
template <class T>
static void WriteChannels(const T& color, JsonWriter& out) {
  out.Value(Json::Object({{"$type", TypeName<T>()}, {"r", color.r}, {"g", color.g}, {"b", color.b}, {"a", color.a}}));
}

void ColorConverter::Write(const Color& color, JsonWriter& out) { WriteChannels(color, out); }
void ColorConverter::Write(const Pixel& pixel, JsonWriter& out) { WriteChannels(pixel, out); }

void ColorConverter::Read(Color& color, const Json& json, FieldReader&) {
  color = {json.At("r").Float(), json.At("g").Float(), json.At("b").Float(), json.At("a").Float()};
}

void ColorConverter::Read(Pixel& pixel, const Json& json, FieldReader& reader) {
  // Goes through the field reader for bytes, so a channel is read by the same rules as other
  // uint8_t fields.
  for (const auto& [name, channel] : {std::pair{"r", &pixel.r}, {"g", &pixel.g}, {"b", &pixel.b}, {"a", &pixel.a}})
    FieldTraits<uint8_t>::Read(*channel, json.At(name), reader);
}

// Every asset fits here.
template <>
void FieldTraits<std::shared_ptr<Asset>>::Read(std::shared_ptr<Asset>& field, const Json& json, FieldReader& reader) {
  field = json.IsNull() ? nullptr
                        : reader.FindAsset(
                              json, [](Asset&) { return true; }, TypeName<Asset>());
}

void SerializableJsonEngineObject::Describe(Fields& fields) {
  // The strings are the keys in stored documents, so they must stay even if a member is renamed.
  fields("ModelID", ModelID);
  fields("EngineObjects", EngineObjects);
}

}  // namespace lumora
