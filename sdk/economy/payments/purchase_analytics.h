#pragma once

namespace lumora {

class SystemAnalyticsController;
class TallyholdController;

// From now on each purchase with a sound receipt is a system event.
void ReportPurchases(TallyholdController& economy, SystemAnalyticsController& analytics);

}  // namespace lumora
