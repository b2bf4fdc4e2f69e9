// Clients, which send a request record for each method, and servers, which take it apart again.
#include "backend/generator/services.h"

#include "backend/generator/cpp.h"

namespace lumora::backend::schema {
namespace {

Speller SpellerFor(const Definition& service) {
  std::set<std::string> names = MemberNames(service);
  names.insert({"Transport", "Send", "Dispatch"});
  return {*service.package, names};
}

std::string Result(const Operation& operation, const Speller& spell) {
  if (!operation.hasResult) return "Void";
  const std::string result = spell.Name(operation.result);
  return operation.canFail ? "Either<" + spell.Name(operation.failure) + ", " + result + '>' : result;
}

std::string Parameters(const Operation& operation, const Speller& spell) {
  std::string list;
  for (const Property& argument : operation.arguments) {
    list += (list.empty() ? "" : ", ") + spell.Name(argument.type) + ' ' + Safe(argument.key);
  }
  return list;
}

std::string ServerName(const Definition& service) {
  return service.name + (service.IsPush() ? "BuzzerHandlers" : "Server");
}

// A handler of a push, or a method without result, returns nothing.
std::string Returned(const Operation& operation, const Speller& spell) {
  return operation.hasResult ? "std::optional<" + Result(operation, spell) + '>' : "void";
}

// The arguments, out of the request record "in".
std::string MovedArguments(const Operation& operation) {
  std::string list;
  for (const Property& argument : operation.arguments) {
    list += (list.empty() ? "std::move(in." : ", std::move(in.") + Member(argument.key, operation.request->name) + ')';
  }
  return list;
}

std::string ServerParameters(const Operation& operation, const Speller& spell) {
  const std::string parameters = Parameters(operation, spell);
  return "const ICallContext& context" + (parameters.empty() ? "" : ", " + parameters);
}

}  // namespace

std::string ClientClass(const Definition& service) {
  const Speller spell = SpellerFor(service);
  std::string out = Fill("class $0Client : public ServiceClient {\n public:\n  using ServiceClient::ServiceClient;\n",
                         {service.name});
  for (const Operation& operation : service.operations) {
    const std::string name = Capital(operation.name), parameters = Parameters(operation, spell);
    const std::string indent(name.size() + 8, ' ');
    out += Comment(operation.comment, "  ");
    out += Fill(
        "  void $0($1OnSuccess<$2> onSuccess = {},\n"
        "$3OnFailure onFailure = {}, OnAny onAny = {}, const IClientTransportContext* context = nullptr) const;\n",
        {name, parameters.empty() ? "" : parameters + ",\n" + indent, Result(operation, spell), indent});
  }
  return out + "};\n\n";
}

std::string ClientMethods(const Definition& service) {
  const Speller spell = SpellerFor(service);
  std::string out;
  for (const Operation& operation : service.operations) {
    const std::string parameters = Parameters(operation, spell);
    std::string request = "{}";
    if (operation.request) {
      request = "wire::Box(new " + service.name + "::" + operation.request->name + '{';
      for (const Property& argument : operation.arguments) {
        request += (request.ends_with('{') ? "std::move(" : ", std::move(") + Safe(argument.key) + ')';
      }
      request += "})";
    }
    out += Fill(
        "void $0Client::$1($2$3OnSuccess<$4> onSuccess, OnFailure onFailure, OnAny onAny,\n"
        "    const IClientTransportContext* context) const {\n"
        "  ServiceClient::Send(\"$0\", \"$5\", $6,\n"
        "      wire::resultOf<$4>, &onSuccess, onFailure, onAny, context);\n"
        "}\n",
        {service.name, Capital(operation.name), parameters, parameters.empty() ? "" : ", ", Result(operation, spell),
         operation.name, request});
  }
  return out + '\n';
}

std::string ServerClass(const Definition& service) {
  const Speller spell = SpellerFor(service);
  std::string out = service.IsPush() ? "// Override what should happen when a message arrives.\n"
                                     : "// Override the methods that are served; the others answer null.\n";
  out += Fill("class $0 : public wire::ServiceDispatcher {\n public:\n  $0();\n", {ServerName(service)});
  for (const Operation& operation : service.operations) {
    out += Fill("  virtual $0 $1($2);\n",
                {Returned(operation, spell), Capital(operation.name), ServerParameters(operation, spell)});
  }
  return out + "};\n" + Fill("using $0Dispatcher = $1;\n\n", {service.name, ServerName(service)});
}

std::string ServerMethods(const Definition& service) {
  const Speller spell = SpellerFor(service);
  const std::string server = ServerName(service);
  std::string out = Fill("static constexpr wire::Method $0Methods[] = {\n", {Small(service.name)});
  for (const Operation& operation : service.operations) {
    const std::string arguments = MovedArguments(operation);
    const std::string call = Fill("static_cast<$0&>(server).$1(context$2$3)",
                                  {server, Capital(operation.name), arguments.empty() ? "" : ", ", arguments});
    const std::string read =
        operation.request ? Fill("      auto in = FromJson<$0::$1>(data);\n", {service.name, operation.request->name})
                          : "";
    out += Fill(
        "    {\"$0\", [](wire::ServiceDispatcher& server, const ICallContext& context, std::string_view$1) -> "
        "std::string {\n$2",
        {operation.name, operation.request ? " data" : "", read});
    out += operation.hasResult ? "      return wire::Reply(" + call + ");\n"
                               : "      " + call + ";\n      return \"{}\";\n";
    out += "    }},\n";
  }
  out += Fill("};\n$0::$0() : ServiceDispatcher(\"$1\", $2Methods) {}\n", {server, service.name, Small(service.name)});
  for (const Operation& operation : service.operations) {
    std::string types = "const ICallContext&";
    for (const Property& argument : operation.arguments) types += ", " + spell.Name(argument.type);
    out += Fill("$0 $1::$2($3) {$4}\n", {Returned(operation, Speller(*service.package)), server,
                                         Capital(operation.name), types, operation.hasResult ? " return {}; " : ""});
  }
  return out + '\n';
}

std::string CallRows(const Definition& service) {
  std::string out;
  for (const Operation& operation : service.operations) {
    const std::string request = operation.request ? service.name + "::" + operation.request->name : "";
    const std::string arguments = MovedArguments(operation);
    out += Fill(
        "    {[] { return std::unique_ptr<IServiceDispatcher>(new $0); }, \"$1\", $2, wire::TypeOf<$3>(),\n"
        "     [](std::shared_ptr<IClientTransport> transport, std::string_view$4, OnAny onAny) {\n",
        {ServerName(service), operation.name, request.empty() ? "nullptr" : '&' + request + "::wireType",
         Result(operation, Speller(*service.package)), request.empty() ? "" : " data"});
    if (!request.empty()) out += "       auto in = FromJson<" + request + ">(data);\n";
    out += Fill("       $0Client(std::move(transport)).$1($2$3{}, {}, std::move(onAny));\n     }},\n",
                {service.name, Capital(operation.name), arguments, arguments.empty() ? "" : ", "});
  }
  return out;
}

}  // namespace lumora::backend::schema
