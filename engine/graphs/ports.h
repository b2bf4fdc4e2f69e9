#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/objects/describe.h"

// How a node meets the others. A flow is pushed: calling an output runs the inputs that it is connected to, at once. A
// value is pulled: reading an input asks the output that it is connected to, every time.
namespace lumora {

class GraphNode;

// What can be done with the value of a port without knowing its type.
struct PortType {
  const std::type_info& info;
  std::shared_ptr<void> (*make)();
  void (*assign)(void* to, const void* from);
  const FieldType* field;  // how documents write it; null when they cannot
};

template <class T, bool IsWritten>
const PortType& PortTypeOf() {
  static const PortType type{typeid(T), []() -> std::shared_ptr<void> { return std::shared_ptr<T>(new T()); },
                             [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
                             []() -> const FieldType* {
                               if constexpr (IsWritten) return &FieldTypeOf<T>();
                               return nullptr;
                             }()};
  return type;
}

// One port, as the graph and those who walk through it see it.
struct Port {
  std::string id;
  bool isFlow = false;
  const PortType* type = nullptr;        // of a value; a macro's own takes that of its first connection
  void* member = nullptr;                // a flow output's FlowOutput; a value input's stored value
  std::function<void()> run;             // of a flow input
  std::function<void(void* into)> give;  // of a value output
};

// A member of a node through which the flow leaves it.
class FlowOutput {
 public:
  // Runs what it is connected to, in the order of the connections, as long as the graph keeps running. A flow that
  // goes round without ever waiting is cut off, with a line in the log.
  void Call() const;
  bool Exists() const;  // the node has registered it
  bool IsConnected() const;

 private:
  friend class Ports;
  GraphNode* node = nullptr;
};

namespace detail {
// Fills `into` from what the input with this stored value is connected to. False when that is nothing.
bool PullInput(const GraphNode& node, const void* stored, void* into);
}  // namespace detail

// A member of a node that it reads a value from. One that is not connected, or not registered, gives `stored`: what the
// document says, or else what it was initialised with.
template <class T>
class ValueInput {
 public:
  ValueInput(T value = {}) : stored(std::move(value)) {}

  T operator()() const {
    T pulled{};
    return node && detail::PullInput(*node, &stored, &pulled) ? pulled : stored;
  }

  T stored;

 private:
  friend class Ports;
  GraphNode* node = nullptr;
};

// Collects what RegisterPorts() tells. Ids are unique among a node's inputs, and among its outputs.
class Ports {
 public:
  // --- flows
  void In(std::string id, std::function<void()> run);
  void Out(std::string id, FlowOutput& output);

  // --- values; only ports of the very same type can be connected
  template <class T>
  void In(std::string id, ValueInput<T>& input) {
    input.node = &node;
    In(std::move(id), &PortTypeOf<T, true>(), &input.stored);
  }
  // For a type that documents cannot write, so that it comes through a connection or not at all.
  template <class T>
  void LinkedIn(std::string id, ValueInput<T>& input) {
    input.node = &node;
    In(std::move(id), &PortTypeOf<T, false>(), &input.stored);
  }
  template <std::invocable Get>
  void Out(std::string id, Get get) {
    using T = std::remove_cvref_t<decltype(get())>;
    Out(std::move(id), &PortTypeOf<T, false>(), [get](void* into) { *static_cast<T*>(into) = get(); });
  }

  // --- values whose type is known only while the game runs
  void In(std::string id, const PortType* type, void* stored);
  void Out(std::string id, const PortType* type, std::function<void(void* into)> give);

 private:
  friend class GraphNode;
  explicit Ports(GraphNode& node) : node(node) {}
  static void Add(std::vector<Port>& ports, Port port);

  GraphNode& node;
};

// From an output of one node to an input of another in the same graph.
struct PortConnection {
  GraphNode *source, *target;
  size_t output, input;  // places among their ports

  const Port& From() const;
  const Port& To() const;
  bool IsFlow() const { return To().isFlow; }
};

}  // namespace lumora
