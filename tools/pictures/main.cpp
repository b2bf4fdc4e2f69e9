// make_pictures CONTENT OUTPUT
//
// Draws the pictures of the built-in resources and of each bundle (picture_folder.h).
#include <iostream>

#include "base/files.h"
#include "tools/pictures/picture_folder.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

void Make(const fs::path& content, const fs::path& output) {
  const Json palette = Json::Parse(ReadFile(content / "palette.json").value_or("{}"));
  const fs::path cache = output / ".drawn";
  const Json pages = Json::Parse(ReadFile(content / "pages.json").value_or("{}"));
  MakePictures(content / "resources", output / "resources", palette, cache, pages);
  const fs::path bundles = content / "bundles", made = output / "bundles";
  if (fs::exists(made))
    for (const fs::directory_entry& old : fs::directory_iterator(made))
      if (!fs::exists(bundles / old.path().filename())) fs::remove_all(old.path());
  if (!fs::exists(bundles)) return;
  for (const fs::directory_entry& bundle : fs::directory_iterator(bundles))
    if (bundle.is_directory()) MakePictures(bundle.path(), made / bundle.path().filename(), palette, cache);
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "make_pictures CONTENT OUTPUT\n";
    return 2;
  }
  try {
    lumora::Make(arguments[1], arguments[2]);
  } catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
  }
}
