#include "base/zip.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>

#include "base/files.h"
#include "base/text.h"

namespace lumora {
namespace {

using Contents = std::vector<std::pair<std::string, std::string>>;

std::optional<Contents> ReadAll(const ZipReader* archive) {
  if (!archive) return std::nullopt;
  Contents all;
  for (const std::string& name : archive->Names()) all.emplace_back(name, archive->Read(name).value_or("(damaged)"));
  return all;
}
std::optional<Contents> ReadAll(std::string bytes) {
  std::string error;
  return ReadAll(ZipReader::FromBytes(std::move(bytes), error).get());
}

const Contents Few{
    {"folder/text", std::string(3000, 'a') + "b"}, {"", ""}, {"empty", ""}, {"wörter", std::string("a\0b", 3)}};

std::string Archive(bool compressed) {
  std::vector<ZipFile> files;
  for (const auto& [name, content] : Few) files.push_back({name, content, compressed});
  return WriteZip(files);
}

TEST(Zip, GivesBackWhatItTook) {
  const auto file = std::filesystem::temp_directory_path() / ("zip" + std::to_string(getpid()));
  for (const bool compressed : {false, true}) {
    EXPECT_EQ(ReadAll(Archive(compressed)), Few);
    ASSERT_TRUE(WriteFile(file, Archive(compressed)));
    std::string error;
    const auto archive = ZipReader::Open(file, error);
    EXPECT_EQ(ReadAll(archive.get()), Few) << error;
    EXPECT_EQ(archive->ReadHead("folder/text", 3), compressed ? "" : "aaa");
  }
  RemoveFile(file);
  EXPECT_LT(Archive(true).size(), 500u);
  EXPECT_EQ(ReadAll(WriteZip({})), Contents());
  EXPECT_THROW(WriteZip(std::vector<ZipFile>(65536)), std::length_error);  // and not an archive that lacks some
}

TEST(Zip, ReadsArchivesOfOtherPrograms) {  // Python's, with a comment at the end
  std::string bytes;
  ASSERT_TRUE(
      FromBase64("UEsDBBQAAAAAAH2/nyfPYiAZBQAAAAUAAAAQAAAAZm9sZGVyL3BsYWluLnR4dHBsYWluUEsDBBQAAAgIAAAAIVCdfazH"
                 "DwAAACMAAAALAAAAd8O2cnRlci50eHRLTE/MzFNIzEtRSMTFAgBQSwECFAMUAAAAAAB9v58nz2IgGQUAAAAFAAAAEAAA"
                 "AAAAAAAAAAAAgAEAAAAAZm9sZGVyL3BsYWluLnR4dFBLAQIUAxQAAAgIAAAAIVCdfazHDwAAACMAAAALAAAAAAAAAAAA"
                 "AACAATMAAAB3w7ZydGVyLnR4dFBLBQYAAAAAAgACAHcAAABrAAAADgBtYWRlIGVsc2V3aGVyZQ==",
                 bytes));
  EXPECT_EQ(ReadAll(bytes),
            (Contents{{"folder/plain.txt", "plain"}, {"wörter.txt", "again and again and again and again"}}));
}

TEST(Zip, NeverGivesWhatIsDamaged) {
  const auto check = [](std::string bytes, const std::string& damage) {
    for (const auto& [name, content] : ReadAll(std::move(bytes)).value_or(Contents()))
      EXPECT_TRUE(content == "(damaged)" || std::ranges::count(Few, content, &Contents::value_type::second)) << damage;
  };
  for (const bool compressed : {false, true}) {
    const std::string whole = Archive(compressed);
    for (size_t at = 0; at < whole.size(); ++at) {
      check(whole.substr(0, at), "cut at " + std::to_string(at));
      for (const char change : {1, -128, -1}) {
        std::string changed = whole;
        changed[at] ^= change;
        check(changed, "changed at " + std::to_string(at));
      }
    }
  }
  std::string error;
  const auto archive = ZipReader::FromBytes(Archive(true), error);
  EXPECT_FALSE(archive->Read("folder/text", 3000));
  EXPECT_TRUE(archive->Read("folder/text", 3001));
  EXPECT_FALSE(archive->Read("missing"));
  EXPECT_EQ(ZipReader::FromBytes("this is no archive", error), nullptr);
  EXPECT_EQ(error, "Not a zip archive");
  EXPECT_EQ(ZipReader::Open("/missing", error), nullptr);
}

}  // namespace
}  // namespace lumora
