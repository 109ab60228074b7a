#include "platform/HttpClient.h"

#include "engine/system/Text.h"

#include <algorithm>
#include <curl/curl.h>
#include <stdexcept>

namespace platform {

using namespace engine;

struct HttpClient::Transfer {
    int id;
    HttpRequest request;
    HttpReply reply;
    int redirections = 0;
    CURL* easy = nullptr;
    curl_slist* headers = nullptr;

    ~Transfer() { Free(); }
    void Free()
    {
        curl_easy_cleanup(std::exchange(easy, nullptr));
        curl_slist_free_all(std::exchange(headers, nullptr));
    }
};

namespace {

struct Library {
    Library() { curl_global_init(CURL_GLOBAL_DEFAULT); }
    ~Library() { curl_global_cleanup(); }
};

struct ParsedUrl {
    CURLU* parsed = curl_url();
    ParsedUrl() = default;
    ParsedUrl(const ParsedUrl&) = delete;
    ~ParsedUrl() { curl_url_cleanup(parsed); }

    // The address may be relative to the one before, as in a redirection.
    bool Set(const std::string& address)
    {
        return curl_url_set(parsed, CURLUPART_URL, address.c_str(), 0) == CURLUE_OK;
    }
    std::string Get(CURLUPart part) const
    {
        char* text = nullptr;
        std::string value = curl_url_get(parsed, part, &text, CURLU_DEFAULT_PORT) == CURLUE_OK ? text : "";
        curl_free(text);
        return value;
    }
};

HttpFailure FailureFrom(CURLcode code)
{
    switch (code) {
    case CURLE_OK: return HttpFailure::None;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY: return HttpFailure::NameNotFound;
    case CURLE_COULDNT_CONNECT:
    case CURLE_OPERATION_TIMEDOUT: return HttpFailure::NoConnection;
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE: return HttpFailure::ConnectionClosed;
    case CURLE_SEND_ERROR: return HttpFailure::Sending;
    case CURLE_RECV_ERROR: return HttpFailure::Receiving;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR: return HttpFailure::ServerNotTrusted;
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CIPHER:
    case CURLE_USE_SSL_FAILED: return HttpFailure::ServerNotSecure;
    default: return HttpFailure::Protocol;
    }
}

size_t TakeHeader(char* bytes, size_t size, size_t count, void* target)
{
    auto& reply = *static_cast<HttpReply*>(target);
    std::string_view line(bytes, size * count);
    size_t colon = line.find(':');
    if (line.starts_with("HTTP/"))
        reply.headers.clear();
    else if (colon != line.npos)
        reply.headers[Lowered(Trimmed(line.substr(0, colon)))] = Trimmed(line.substr(colon + 1));
    return size * count;
}

} // namespace

HttpClient::HttpClient()
{
    static Library library;
    m_curl = curl_multi_init();
    if (!m_curl)
        throw std::bad_alloc();
}

HttpClient::~HttpClient()
{
    for (auto& transfer : m_transfers)
        curl_multi_remove_handle(m_curl, transfer->easy);
    m_transfers.clear();
    curl_multi_cleanup(m_curl);
}

std::string HttpClient::ServerOf(const std::string& address)
{
    ParsedUrl parsed;
    if (!parsed.Set(address))
        return {};
    std::string scheme = Lowered(parsed.Get(CURLUPART_SCHEME));
    if (scheme != "http" && scheme != "https")
        return {};
    return Concat(scheme, "://", Lowered(parsed.Get(CURLUPART_HOST)), ":", parsed.Get(CURLUPART_PORT));
}

int HttpClient::Begin(HttpRequest request)
{
    if (ServerOf(request.address).empty())
        throw std::invalid_argument(Concat("\"", request.address, "\" is no web address"));
    auto& transfer = *m_transfers.emplace_back(new Transfer{++m_lastId, std::move(request), {}});
    Send(transfer);
    return transfer.id;
}

void HttpClient::Send(Transfer& transfer)
{
    transfer.Free();
    transfer.reply = {.address = transfer.request.address};
    CURL* easy = transfer.easy = curl_easy_init();
    if (!easy)
        throw std::bad_alloc();
    curl_easy_setopt(easy, CURLOPT_PRIVATE, &transfer);
    curl_easy_setopt(easy, CURLOPT_URL, transfer.request.address.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, timeout);
    curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXFILESIZE_LARGE, curl_off_t(MostBytes));
    if (!trustedCertificates.empty())
        curl_easy_setopt(easy, CURLOPT_CAINFO, trustedCertificates.c_str());
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, TakeHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &transfer.reply);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
    size_t (*takeBody)(char*, size_t, size_t, void*) = [](char* bytes, size_t size, size_t count, void* target) {
        std::string& body = static_cast<Transfer*>(target)->reply.body;
        // Anything but the full count ends the transfer.
        if (body.size() + size * count > MostBytes)
            return size_t(0);
        body.append(bytes, size * count);
        return size * count;
    };
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, takeBody);
    if (transfer.request.cookie)
        transfer.headers = curl_slist_append(
            transfer.headers,
            transfer.request.cookie->empty() ? "cookie;" : Concat("cookie: ", *transfer.request.cookie).c_str());
    if (transfer.request.body) {
        transfer.headers =
            curl_slist_append(transfer.headers, Concat("content-type: ", transfer.request.contentType).c_str());
        // Sends the body without asking first: servers that don't know that question would keep us waiting.
        transfer.headers = curl_slist_append(transfer.headers, "expect:");
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(transfer.request.body->size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, transfer.request.body->data());
    }
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.headers);
    curl_multi_add_handle(m_curl, easy);
}

// True when the request goes on at another address.
bool HttpClient::Redirect(Transfer& transfer)
{
    int status = transfer.reply.status;
    auto location = transfer.reply.headers.find("location");
    if ((status != 301 && status != 302 && status != 303 && status != 307 && status != 308) ||
        location == transfer.reply.headers.end())
        return false;
    ParsedUrl address;
    address.Set(transfer.request.address);
    std::string next = address.Set(location->second) ? address.Get(CURLUPART_URL) : "";
    if (ServerOf(next).empty() || ++transfer.redirections > MostRedirections) {
        transfer.reply.failure = HttpFailure::Protocol;
        return false;
    }
    if (ServerOf(next) != ServerOf(transfer.request.address))
        transfer.request.cookie.reset();
    if (status <= 303)
        transfer.request.body.reset();
    transfer.request.address = next;
    Send(transfer);
    return true;
}

std::vector<std::pair<int, HttpReply>> HttpClient::Step()
{
    std::vector<std::pair<int, HttpReply>> replies;
    int running = 0, waiting = 0;
    curl_multi_perform(m_curl, &running);
    while (CURLMsg* message = curl_multi_info_read(m_curl, &waiting)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        CURLcode result = message->data.result;
        Transfer* transfer = nullptr;
        long status = 0;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
        curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
        curl_multi_remove_handle(m_curl, message->easy_handle);
        transfer->reply.status = int(status);
        transfer->reply.failure = FailureFrom(result);
        if (transfer->reply.failure == HttpFailure::None && Redirect(*transfer))
            continue;
        replies.emplace_back(transfer->id, std::move(transfer->reply));
        std::erase_if(m_transfers, [&](auto& one) { return one.get() == transfer; });
    }
    return replies;
}

} // namespace platform
