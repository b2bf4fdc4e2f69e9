#include "framework/module_frame/install_modules.h"

#include <algorithm>
#include <cctype>

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "framework/module_frame/modules_settings.h"
#include "sdk/monitoring/monitoring_classes.h"

namespace lumora {

std::string ModuleLibrary::FullName() const { return name + ", Version=0.0.0.0, Culture=neutral, PublicKeyToken=null"; }

std::string ModuleLibrary::NameWithin(std::string_view className) const {
  return Replace(name, "-", ".") + '.' + std::string(className);
}

bool ComesBefore(std::string_view name, std::string_view other) {
  const auto lower = [](char letter) { return std::tolower(static_cast<unsigned char>(letter)); };
  const auto [a, b] = std::ranges::mismatch(name, other, {}, lower, lower);
  if (a != name.end() && b != other.end()) return lower(*a) < lower(*b);
  return name.size() != other.size() ? name.size() < other.size() : name < other;
}

std::vector<const ModuleInstaller*> SortedInstallers(const ModuleLibraries& libraries,
                                                     const ModulesSettings& settings) {
  std::vector<const ModuleInstaller*> installers;
  for (const ModuleLibrary& library : libraries) {
    if (settings.Ignores(library.FullName())) continue;
    for (const ModuleInstaller& installer : library.installers) installers.push_back(&installer);
  }
  std::ranges::stable_sort(installers, [](const ModuleInstaller* a, const ModuleInstaller* b) {
    return a->order != b->order ? a->order < b->order : ComesBefore(a->fullName, b->fullName);
  });
  return installers;
}

void AddClasses(const ModuleLibraries& libraries, ClassTable& classes) {
  classes.Add<ZemblaSettings>();
  classes.Add<ModulesSettingsInstaller>();
  AddMonitoringClasses(classes);
  for (const ModuleLibrary& library : libraries)
    for (const ClassInfo* info : library.classes) classes.Add(*info);
}

void RunInstaller(const ModuleInstaller& installer, Container& project) {
  try {
    installer.install(project);
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("Failed to call install method on " + installer.fullName +
                           "\n Message: The installer failed." + "\n Inner exception: " + log::TextOf(error));
  }
}

}  // namespace lumora
