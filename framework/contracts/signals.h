#pragma once

namespace lumora {

class SignalBus;

// Declares the signals of all modules' contracts.
void DeclareContractSignals(SignalBus& signals);

}  // namespace lumora
