// Requests to web servers, without a thread: they move on whenever Step is called.
//
// What is sent and received is bytes; no cookie, address or certificate is taken on trust.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace platform {

enum class HttpFailure {
    None,
    NameNotFound,
    NoConnection,
    ConnectionClosed,
    Sending,
    Receiving,
    ServerNotTrusted,
    ServerNotSecure,
    // Too long an answer, too many redirections, or nothing like HTTP.
    Protocol,
};

struct HttpRequest {
    // http:// or https://
    std::string address;
    // With one it is a POST.
    std::optional<std::string> body;
    std::string contentType;
    // Goes to the server of the address only, never to where it redirects.
    std::optional<std::string> cookie;
};

struct HttpReply {
    HttpFailure failure = HttpFailure::None;
    // 0 when there was no answer.
    int status = 0;
    // By their names in lower case. Of several with one name the last.
    std::map<std::string, std::string> headers;
    std::string body;
    // Where the answer came from in the end.
    std::string address;
};

class HttpClient {
public:
    static constexpr size_t MostBytes = size_t(64) << 20;
    static constexpr int MostRedirections = 5;
    static constexpr long Timeout = 30000;

    HttpClient();
    ~HttpClient();

    // The answer comes with a later Step, under this number. Throws for an address of another kind.
    int Begin(HttpRequest request);
    std::vector<std::pair<int, HttpReply>> Step();

    // "https://example.org:8443" of an address, in lower case and with the port that it uses. Empty for other kinds.
    static std::string ServerOf(const std::string& address);

    // Milliseconds, and a file of certificates to trust instead of the system's. For tests.
    long timeout = Timeout;
    std::string trustedCertificates;

private:
    struct Transfer;

    void Send(Transfer& transfer);
    bool Redirect(Transfer& transfer);

    void* m_curl;
    std::vector<std::unique_ptr<Transfer>> m_transfers;
    int m_lastId = 0;
};

} // namespace platform
