#include "puzzle/view/view_factory.h"

namespace lumora {

void AddViewBuilders(ViewFactory& /*factory*/) {}

}  // namespace lumora
