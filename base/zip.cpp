#include "base/zip.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <stdexcept>

#include "base/deflate.h"
#include "base/little_endian.h"

// An archive holds each file with a short head before it, then the directory, which tells all about them once more, and
// last where the directory is.
namespace lumora {
namespace {

constexpr std::string_view FileMark = "PK\3\4", EntryMark = "PK\1\2", EndMark = "PK\5\6";
constexpr size_t FileHead = 30, EntryHead = 46, EndSize = 22, LongestComment = 0xffff, MostFiles = 0xffff;
constexpr uint16_t Stored = 0, Packed = 8;
constexpr uint16_t Encrypted = 1;       // flags of a file
constexpr uint16_t Utf8 = 1 << 11;      // its name's letters
constexpr uint32_t SomeDay = 0x210000;  // 1980: archives know nothing earlier
constexpr size_t MostPacked = 1032;     // bytes in one, at best

// Nothing when it is damaged or has another size than its archive says.
std::optional<std::string> Unpack(std::string_view packed, size_t size) {
  if (size / MostPacked > packed.size()) return std::nullopt;  // no room is made for what cannot come
  std::optional<std::string> plain(std::in_place, size, '\0');
  if (!Inflate(packed, Deflated::Bare, *plain)) plain.reset();
  return plain;
}

template <class... Numbers>
void Append(std::string& bytes, Numbers... numbers) {
  (bytes.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
}

}  // namespace

// What the directory tells about a file.
struct ZipReader::Entry {
  Entry(std::string_view directory, size_t at)
      : flags(NumberAt<uint16_t>(directory, at + 8)),
        method(NumberAt<uint16_t>(directory, at + 10)),
        sum(NumberAt<uint32_t>(directory, at + 16)),
        packedSize(NumberAt<uint32_t>(directory, at + 20)),
        size(NumberAt<uint32_t>(directory, at + 24)),
        nameSize(NumberAt<uint16_t>(directory, at + 28)),
        rest(size_t{NumberAt<uint16_t>(directory, at + 30)} + NumberAt<uint16_t>(directory, at + 32)),
        place(NumberAt<uint32_t>(directory, at + 42)) {}
  uint16_t flags, method;
  uint32_t sum, packedSize, size;
  size_t nameSize, rest;  // of the entry, after its head
  uint32_t place;
};

std::unique_ptr<ZipReader> ZipReader::Open(const std::filesystem::path& path, std::string& error) {
  std::unique_ptr<ZipReader> reader(new ZipReader);
  struct stat facts {};
  reader->file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (reader->file < 0 || fstat(reader->file, &facts) != 0) {
    error = std::generic_category().message(errno);
    return nullptr;
  }
  reader->size = static_cast<uint64_t>(facts.st_size);
  return reader->ReadDirectory(error) ? std::move(reader) : nullptr;
}

std::unique_ptr<ZipReader> ZipReader::FromBytes(std::string bytes, std::string& error) {
  std::unique_ptr<ZipReader> reader(new ZipReader);
  reader->size = bytes.size();
  reader->bytes = std::move(bytes);
  return reader->ReadDirectory(error) ? std::move(reader) : nullptr;
}

ZipReader::~ZipReader() {
  if (file >= 0) close(file);
}

std::string ZipReader::Part(uint64_t from, uint64_t count) const {
  if (from >= size) return "";
  count = std::min(count, size - from);
  if (file < 0) return bytes.substr(from, count);
  std::string part(count, '\0');
  size_t done = 0;
  for (ssize_t got = 0; done < count; done += static_cast<size_t>(got)) {
    got = pread(file, part.data() + done, count - done, static_cast<off_t>(from + done));
    if (got <= 0) break;  // the file was cut since
  }
  part.resize(done);
  return part;
}

bool ZipReader::ReadDirectory(std::string& error) try {
  const std::string tail = Part(size - std::min<uint64_t>(size, EndSize + LongestComment), size);
  const size_t end = tail.size() < EndSize ? tail.npos : tail.rfind(EndMark, tail.size() - EndSize);
  if (end == tail.npos) throw std::runtime_error("Not a zip archive");
  const size_t count = NumberAt<uint16_t>(tail, end + 10);
  directory = Part(NumberAt<uint32_t>(tail, end + 16), NumberAt<uint32_t>(tail, end + 12));
  names.reserve(count);
  entries.reserve(count);
  for (size_t at = 0; names.size() < count;) {
    const Entry entry(directory, at);
    const std::string_view name = std::string_view(directory).substr(at + EntryHead, entry.nameSize);
    if (directory.compare(at, EntryMark.size(), EntryMark) != 0 || name.size() < entry.nameSize)
      throw std::runtime_error("The archive's directory is damaged");
    names.push_back(name);
    entries.try_emplace(name, at);
    at += EntryHead + entry.nameSize + entry.rest;
  }
  return true;
} catch (const std::exception& problem) {
  error = problem.what();
  return false;
}

std::vector<std::string> ZipReader::Names() const { return {names.begin(), names.end()}; }

std::string ZipReader::Content(const Entry& entry, uint64_t most) const {
  const std::string head = Part(entry.place, FileHead);
  if (head.size() < FileHead || !head.starts_with(FileMark)) return "";
  const uint64_t start = uint64_t{entry.place} + FileHead + NumberAt<uint16_t>(head, 26) + NumberAt<uint16_t>(head, 28);
  return Part(start, std::min<uint64_t>(entry.packedSize, most));
}

std::string ZipReader::ReadHead(std::string_view name, size_t count) const {
  const auto found = entries.find(name);
  if (found == entries.end()) return "";
  const Entry entry(directory, found->second);
  return entry.method == Stored && !(entry.flags & Encrypted) ? Content(entry, count) : "";
}

std::optional<std::string> ZipReader::Read(std::string_view name, size_t maxSize) const {
  const auto found = entries.find(name);
  if (found == entries.end()) return std::nullopt;
  const Entry entry(directory, found->second);
  if (entry.size > maxSize || entry.flags & Encrypted) return std::nullopt;

  std::optional<std::string> content = Content(entry, entry.packedSize);
  if (content->size() != entry.packedSize) return std::nullopt;
  if (entry.method == Packed) content = Unpack(*content, entry.size);
  if (!content || (entry.method != Packed && entry.method != Stored)) return std::nullopt;
  return content->size() == entry.size && Crc32(*content) == entry.sum ? content : std::nullopt;
}

std::string WriteZip(const std::vector<ZipFile>& files) {
  if (files.size() > MostFiles) throw std::length_error("An archive has no room for so many files");
  std::string bytes, directory;
  size_t most = 0;
  for (const ZipFile& file : files) most += file.content.size() + 200;
  bytes.reserve(most);
  for (const ZipFile& file : files) {
    const std::string packed = file.compressed ? Deflate(file.content, Deflated::Bare, 9) : file.content;
    const auto place = static_cast<uint32_t>(bytes.size());
    std::string facts;
    Append(facts, uint16_t{20}, Utf8, file.compressed ? Packed : Stored, SomeDay, Crc32(file.content),
           static_cast<uint32_t>(packed.size()), static_cast<uint32_t>(file.content.size()),
           static_cast<uint16_t>(file.name.size()), uint16_t{0});
    bytes.append(FileMark).append(facts).append(file.name).append(packed);
    directory.append(EntryMark);
    Append(directory, uint16_t{20});
    directory.append(facts);
    Append(directory, uint16_t{0}, uint16_t{0}, uint16_t{0}, uint32_t{0}, place);
    directory.append(file.name);
  }
  const auto count = static_cast<uint16_t>(files.size()), none = uint16_t{0};
  const auto place = static_cast<uint32_t>(bytes.size());
  bytes.append(directory).append(EndMark);
  Append(bytes, none, none, count, count, static_cast<uint32_t>(directory.size()), place, none);
  return bytes;
}

}  // namespace lumora
