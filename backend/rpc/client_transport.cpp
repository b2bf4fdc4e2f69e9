/*
 * Takes a call from the generated clients to the request processor and its answer back to one of
 * the two callbacks. Send settles how the call is authorized, Start chooses the thread, Build
 * writes the request, Process hands it over and Finish judges the answer. A Call object goes along
 * and gathers what each step makes. Errors from building and reading are stored in it instead of
 * thrown, because those steps may run on other threads; Process and Finish report them later.
 */
#include "backend/rpc/client_transport.h"

#include <stdexcept>

#include "backend/rpc/signature.h"
#include "backend/rpc/transport_exception.h"
#include "base/date_time.h"
#include "base/log.h"
#include "base/thread_pool.h"

namespace lumora::backend {
namespace {

// What an exception says, and where it was caught.
std::string Describe(const std::exception& problem) { return std::string(problem.what()) + '\n' + log::StackTrace(); }

}  // namespace

// One call from Send to its callback. It is handed from thread to thread, never shared.
struct ClientTransport::Call {
  std::string service, method;
  wire::Box request;
  ClientTransportCallback callback;
  ClientTransportContext options;
  HeaderMap headers{};

  std::string url{}, verb{};
  RequestProcessorInput input{};
  // Empty means that the request was built; Process goes by that alone.
  std::string notBuilt{};  // what went wrong while the request was built
  wire::Box result{};
  std::exception_ptr notRead{};  // what went wrong while the answer was read
  std::string notReadText{};

  // Runs on the thread of the request processor if it has one, else on the main thread.
  void Read(const RequestProcessorOutput& output) {
    // Leaves both result and notRead empty for an answer that isn't worth reading. Finish tests
    // the same conditions and picks the error.
    if (output.NetworkError || output.Code != 200 || !output.Text || output.Text->empty()) return;
    try {
      result = callback.Unmarshal(*output.Text);
    } catch (const std::exception& problem) {
      notRead = std::current_exception();
      notReadText = "Unexpected exception occured while unmarshalling response (" + url + ") " + Describe(problem);
    }
  }
};

ClientTransport::ClientTransport(const std::string& endpoint, std::shared_ptr<ITransportLogger> logger,
                                 std::shared_ptr<IMainThreadDispatcher> mainThreadDispatcher,
                                 std::shared_ptr<IAuthenticator> authenticator,
                                 std::shared_ptr<IRequestProcessor> requestProcessor,
                                 std::shared_ptr<IConnectionChecker> internetConnectionChecker, const std::string& path,
                                 int timeout)
    : internetConnectionChecker(std::move(internetConnectionChecker)),
      logger(std::move(logger)),
      authenticator(std::move(authenticator)),
      requestProcessor(std::move(requestProcessor)),
      mainThreadDispatcher(std::move(mainThreadDispatcher)),
      endpoint(AbsoluteUri(endpoint) + path),
      timeout(timeout) {}

std::string ClientTransport::FormatUrl(std::string_view service, std::string_view method) const {
  return endpoint + '/' + std::string(service) + '/' + std::string(method);
}

void ClientTransport::Send(std::string_view service, std::string_view method, wire::Box request,
                           ClientTransportCallback callback, const IClientTransportContext* context) {
  using Auth = ClientTransportContext::AuthMethod;
  // The cast gives null for a missing context as well as for one of another type, and both get the
  // defaults. The options are copied, since the caller's context may be gone before a login ends.
  const auto* given = dynamic_cast<const ClientTransportContext*>(context);
  const ClientTransportContext options = given ? *given : ClientTransportContext(Auth::Jwt, false, false);
  const auto call = std::make_shared<Call>(Call{.service = std::string(service),
                                                .method = std::string(method),
                                                .request = std::move(request),
                                                .callback = std::move(callback),
                                                .options = options});
  // The headers stay in the transport between calls, so each case removes what an earlier call of
  // another kind may have left there.
  switch (options.Auth) {
    case Auth::Jwt:
      return authenticator->GetOrActualizeCredentials(
          options.FailOnAuthError,
          [self = shared_from_this(), call](const backend::AuthMethod& auth) {
            // Start copies the headers before it returns, so this token belongs to the call even
            // if the next one changes them.
            self->httpHeaders[REQUEST_JSON_WEB_TOKEN_HEADER] = auth.ToValue();
            self->httpHeaders.Remove(REQUEST_HEADER_X_SIG);
            self->Start(call);
          },
          [call](std::exception_ptr error) { call->callback.Failure(std::move(error)); },
          call->service + '/' + call->method);
    // An old X-Sig needs no removal: Build overwrites it in the call's own headers.
    case Auth::Signature:
      httpHeaders.Remove(REQUEST_JSON_WEB_TOKEN_HEADER);
      return Start(call);
    case Auth::NoAuth:
      httpHeaders.Remove(REQUEST_HEADER_X_SIG);
      httpHeaders.Remove(REQUEST_JSON_WEB_TOKEN_HEADER);
      return Start(call);
  }
  // Reached only with a value outside the enum.
  throw std::out_of_range("Auth");
}

void ClientTransport::Start(std::shared_ptr<Call> call) {
  call->headers = httpHeaders;  // of its own: others change them while this call is built on another thread
  // Here a request that can't be built reaches the Failure callback before Start returns.
  if (!call->options.SerializeInSeparateThread) {
    Build(*call);
    return Process(std::move(call));
  }
  auto work = [self = shared_from_this(), call = std::move(call)]() mutable {
    self->Build(*call);
    // A pointer of its own, because self is moved into the task: the main thread may run that and
    // let go of the transport while Dispatch is still at work here.
    if (const auto mainThread = self->mainThreadDispatcher) {
      mainThread->Dispatch([self = std::move(self), call = std::move(call)] { self->Process(call); });
    } else {
      self->Process(std::move(call));
    }
  };
  mainThreadDispatcher ? mainThreadDispatcher->StartPoolThread(std::move(work))
                       : ThreadPool::Shared().Run(std::move(work));
}

void ClientTransport::Build(Call& call) const {
  try {
    call.url = FormatUrl(call.service, call.method);
    // A call without a request becomes a GET without a body.
    call.verb = call.request ? "POST" : "GET";
    call.input = {.Url = call.url, .Method = call.verb, .Timeout = call.options.CustomTimeout.value_or(timeout)};
    if (call.request) call.input.Body = call.request.ToJson();
    if (call.options.Auth == ClientTransportContext::AuthMethod::Signature) {
      // Must come after the body is written, since the signature covers exactly that text (an
      // empty one for a GET), and before the headers are copied into the input.
      const std::string now = DateTime::UtcNow().Text("yyyy-MM-ddTHH:mm:ss.fffZ") + "[UTC]";
      call.headers[REQUEST_HEADER_X_SIG] = ComputeSignature(call.input.Body.value_or(""), now);
    }
    call.input.Headers.assign(call.headers.begin(), call.headers.end());
    logger->LogRequest(call.verb, call.url, call.input.Body, call.input.Headers);
  } catch (const std::exception& problem) {
    call.notBuilt = "Unexpected exception " + Describe(problem);
  }
}

void ClientTransport::Process(std::shared_ptr<Call> call) {
  if (!call->notBuilt.empty()) {
    return call->callback.Failure(std::make_exception_ptr(TransportException(call->notBuilt)));
  }
  // Moved out of the call before Prepare is set. If the input stayed there, the call would own a
  // lambda that owns the call, and neither would ever be freed.
  RequestProcessorInput input = std::move(call->input);
  // Lets the processor have the answer read on its own thread, before Finish.
  input.Prepare = [call](const RequestProcessorOutput& output) { call->Read(output); };
  requestProcessor->ProcessRequest(
      std::move(input), [self = shared_from_this(), call](const auto& output) { self->Finish(*call, output); });
}

void ClientTransport::Finish(Call& call, const RequestProcessorOutput& output) {
  const auto fail = [&](auto exception) { call.callback.Failure(std::make_exception_ptr(std::move(exception))); };
  const std::string code = output.Code ? std::to_string(*output.Code) : "";

  logger->LogResponse(call.verb, call.url, output.Text, output.Code, output.RequestTime, output.NetworkError);
  // Any answer without a transport error counts as online, even a 401 or a 500.
  internetConnectionChecker->SetOnline(!output.IsTransportError());
  if (output.IsTransportError()) return call.callback.Failure(output.NetworkError);
  // Tested before the empty text, so that a 401 without a body also invalidates the token.
  if (output.Code == 401) {
    authenticator->InvalidateToken();
    return fail(UnauthorizedException("Request failed due to authorization reason.", output.Code));
  }
  if (!output.Text || output.Text->empty()) {
    return fail(TransportException("Request failed. Empty response. Code: " + code, output.Code));
  }
  // An answer without a code ends here too, because an empty optional differs from 200.
  if (output.Code != 200) {
    return fail(TransportException("Request failed. Response code: " + code + ". Message: \"" + *output.Text + '"',
                                   output.Code));
  }
  // Reads the answer here if the processor never called Prepare. A stored error means that reading
  // was already tried, and it isn't tried twice.
  if (!call.result && !call.notRead) call.Read(output);
  if (call.result) return call.callback.Success(call.result);
  logger->Logf(LogLevel::Error, "{0}", {"ClientTransport:: " + call.notReadText});
  fail(TransportMarshallingException(call.notReadText, call.notRead));
}

}  // namespace lumora::backend
