#pragma once

namespace lumora {

class ClassTable;

// Names the console's components in documents.
void AddMonitoringClasses(ClassTable& classes);

}  // namespace lumora
