// Any record, as lines of "key=value": it is undecodable, or it gives a value of a size in keeping with its own, which
// can be saved and read again, and whose own record is decodable.
#include <cstdlib>

#include "base/text.h"
#include "sdk/session/profile/json_flattenizer.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora;
  JsonFlattenizer::Values values;
  for (const std::string& line : Split(std::string(data, data + size), '\n')) {
    const size_t sign = line.find('=');
    values[line.substr(0, sign)] = sign == line.npos ? "" : line.substr(sign + 1);
  }
  const auto value = JsonFlattenizer::ToJson(values);
  if (!value) return 0;
  const std::string text = value->Write();
  if (text.size() > 1'000 + 20 * size) std::abort();
  Json::Parse(text);
  if (!JsonFlattenizer::ToJson(JsonFlattenizer::JsonToDictionary(*value))) std::abort();
  return 0;
}
