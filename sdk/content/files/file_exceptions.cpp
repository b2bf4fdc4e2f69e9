/*
 * Builds the message texts for failed downloads and unusable stored files, filling a URL or
 * location and the details into a fixed sentence. A failed transfer also keeps the wrapped failure
 * and the HTTP status as fields, so callers can decide by status without parsing text. The storage
 * exceptions share one base, which lets a reader catch them together.
 */
#include "sdk/content/files/file_exceptions.h"

#include <map>

#include "backend/rpc/transport_exception.h"
#include "base/text.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {
namespace {

// A status outside the table comes back as its digits: 404 gives "NotFound", 418 gives "418". The
// check with contains comes first because at throws on a missing key.
std::string NameOfHttpStatus(int status) {
  // clang-format off
  static const std::map<int, const char*> names{
      {200, "OK"}, {204, "NoContent"}, {206, "PartialContent"}, {301, "MovedPermanently"}, {302, "Found"},
      {304, "NotModified"}, {400, "BadRequest"}, {401, "Unauthorized"}, {403, "Forbidden"}, {404, "NotFound"},
      {405, "MethodNotAllowed"}, {408, "RequestTimeout"}, {410, "Gone"}, {416, "RequestedRangeNotSatisfiable"},
      {429, "TooManyRequests"}, {500, "InternalServerError"}, {501, "NotImplemented"}, {502, "BadGateway"},
      {503, "ServiceUnavailable"}, {504, "GatewayTimeout"}};
  // clang-format on
  return names.contains(status) ? names.at(status) : std::to_string(status);
}

}  // namespace

ShaMismatchException::ShaMismatchException(const std::string& url, const std::string& computed,
                                           const std::string& expected)
    : runtime_error(Compose(R"(SHA for "{0}" is "{1}". But expected: "{2}".)", {url, computed, expected})) {}

// Without a status the last placeholder gets empty text; with 503 it reads "Code:
// ServiceUnavailable".
DownloadErrorException::DownloadErrorException(std::exception_ptr inner, const std::string& url,
                                               std::optional<int> code)
    : runtime_error(Compose(R"(Load "{0}" with error: "{1}". {2})",
                            {url, backend::MessageOf(inner), code ? "Code: " + NameOfHttpStatus(*code) : ""})),
      InternalException(inner),
      Code(code) {}

// False for a failure of another type, and for a transfer that got no status, since an empty
// optional never equals 404.
bool DownloadErrorException::IsNotFound(const std::exception_ptr& failure) {
  const auto* error = FailureAs<DownloadErrorException>(failure);
  return error && error->Code == 404;
}

FileInfoNotFoundException::FileInfoNotFoundException(const std::string& location)
    : FileStorageException(Compose(R"(Can't find file info for file with location: "{0}".)", {location})) {}

FileNotReadyException::FileNotReadyException(const std::string& location, const std::string& status)
    : FileStorageException(Compose(R"(File "{0}" is not ready. Status: "{1}".)", {location, status})) {}

FileIsNotAssetBundleException::FileIsNotAssetBundleException(const std::string& location)
    : FileStorageException(Compose(R"(File "{0}" is not asset bundle. )", {location})) {}

FileNotFoundOnDiskException::FileNotFoundOnDiskException(const std::string& location)
    : FileStorageException(Compose(R"(File "{0}" is not found on disk. )", {location})) {}

FileCorruptedException::FileCorruptedException(const std::string& location)
    : FileStorageException(Compose(R"(File "{0}" is corrupted. )", {location})) {}

}  // namespace lumora
