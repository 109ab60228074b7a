#include "save/online/OnlineClient.h"

#include "core/DataUtils.h"
#include "engine/content/Fields.h"
#include "engine/system/Log.h"
#include "engine/system/Time.h"

#include <nlohmann/json.hpp>

namespace vantrel {

FIELDS(OnlineClient::CacheSettings, relativeUrlPath, cacheDuration, cacheDurationStale, cacheDurationOnError)
FIELDS(OnlineClient, serverAddress, cacheSettings)

using platform::HttpClient;
using platform::HttpFailure;
using platform::HttpReply;
using Result = OnlineClient::Result;

namespace {

struct Reason {
    const char* name;
    Result result;
};

// In the words of the server.
constexpr Reason Reasons[] = {
    {"err_internal", Result::ServerError},
    {"err_maintenance", Result::Maintenance},
    {"err_illegal_operation", Result::IllegalOperation},
    {"err_already_exists", Result::AlreadyExists},
    {"err_validation_failed", Result::ValidationFailed},
    {"err_player_not_found", Result::PlayerNotFound},
    {"err_account_not_found", Result::AccountNotFound},
    {"err_event_not_found", Result::EventNotFound},
    {"err_leaderboard_not_found", Result::LeaderboardNotFound},
    {"err_leaderboard_closed", Result::LeaderboardClosed},
    {"err_data_unavailable", Result::DataUnavailable},
    {"game_not_logged_in", Result::NotLoggedIn},
    {"game_data_conflict", Result::DataConflict},
    {"game_no_effect", Result::NoEffect},
    {"user_update_app_login", Result::GameUpdateRequiredForLogin},
    {"user_update_app_scores", Result::GameUpdateRequiredForScores},
    {"user_resolve_account_conflict", Result::ResolveLinkConflict},
    {"user_provider_login_again", Result::AccountLogInAgain},
    {"user_provider_blocked", Result::AccountBlocked},
    {"user_provider_update_sso", Result::AccountUpdateSSO},
    {"user_provider_permission", Result::AccountNoPermission},
    {"user_provider_authorise_app", Result::AccountAuthoriseApp},
    {"provider_download", Result::ProviderFailure},
    {"provider_security", Result::ProviderFailure},
    {"provider_timeout", Result::ProviderFailure},
    {"provider_unavailable", Result::ProviderFailure},
    {"provider_throttled", Result::ProviderFailure},
    {"provider_http_status", Result::ProviderFailure},
    {"provider_unexpected", Result::ProviderFailure},
};

std::string Header(const HttpReply& reply, const char* name)
{
    auto found = reply.headers.find(name);
    return found == reply.headers.end() ? "" : found->second;
}

// A callback that throws doesn't keep the others from their answers.
void Answer(const OnlineClient::OnRequestFinishedDelegate& onFinished, const OnlineClient::CachedResponse& response)
{
    if (!onFinished)
        return;
    try {
        onFinished(response.result, response.data, response.responseHeaders);
    } catch (...) {
        LogException("an answer from the server", std::current_exception());
    }
}

bool IsAbsolute(const std::string& address)
{
    return address.starts_with("http://") || address.starts_with("https://");
}

} // namespace

std::string HttpContentType::ParseContentTypeHeader(const std::string& contentType)
{
    return contentType.substr(0, contentType.find(';'));
}

std::string OnlineClient::HashOf(const std::string& bytes)
{
    if (bytes.empty())
        return {};
    unsigned sum1 = 255, sum2 = 255;
    auto reduce = [](unsigned sum) { return (sum & 255) + (sum >> 8); };
    for (size_t at = 0; at < bytes.size(); at += 20) {
        for (size_t i = at; i < std::min(at + 20, bytes.size()); i++) {
            sum1 += static_cast<unsigned char>(bytes[i]);
            sum2 += sum1;
        }
        sum1 = reduce(sum1);
        sum2 = reduce(sum2);
    }
    return Concat(int16_t(reduce(sum2) << 8 | reduce(sum1)));
}

std::string OnlineClient::GetDisplayErrorMessage(Result result)
{
    static constexpr std::pair<Result, const char*> terms[] = {
        {Result::OK, "OK"},
        {Result::DNSError, "DNSERROR"},
        {Result::CouldNotConnect, "COULDNOTCONNECT"},
        {Result::ConnectionClosed, "CONNECTIONCLOSED"},
        {Result::EmptyResponse, "EMPTYRESPONSE"},
        {Result::UnexpectedResponse, "UNEXPECTEDRESPONSE"},
        {Result::ServerNotTrusted, "SERVERNOTTRUSTED"},
        {Result::ServerNotSecure, "SERVERNOTSECURE"},
        {Result::SendError, "SENDERROR"},
        {Result::ReceiveError, "RECEIVEERROR"},
        {Result::RequestCanceled, "REQUESTCANCELED"},
        {Result::WebClientPending, "WEBCLIENTPENDING"},
        {Result::OtherWebException, "OTHERWEBEXCEPTION"},
        {Result::BadRequest, "BADREQUEST"},
        {Result::NotFound, "NOTFOUND"},
        {Result::Forbidden, "FORBIDDEN"},
        {Result::ServerError, "SERVERERROR"},
        {Result::Maintenance, "MAINTENANCE"},
        {Result::IllegalOperation, "ILLEGALOPERATION"},
        {Result::AlreadyExists, "ALREADYEXISTS"},
        {Result::ValidationFailed, "VALIDATIONFAILED"},
        {Result::PlayerNotFound, "PLAYERNOTFOUND"},
        {Result::AccountNotFound, "ACCOUNTNOTFOUND"},
        {Result::EventNotFound, "MISSIONNOTFOUND"},
        {Result::LeaderboardNotFound, "LEADERBOARDNOTFOUND"},
        {Result::LeaderboardClosed, "LEADERBOARDCLOSED"},
        {Result::DataUnavailable, "DATAUNAVAILABLE"},
        {Result::NotLoggedIn, "NOTLOGGEDIN"},
        {Result::DataConflict, "DATACONFLICT"},
        {Result::NoEffect, "NOEFFECT"},
        {Result::GameUpdateRequiredForLogin, "GAMEUPDATEFORLOGIN"},
        {Result::GameUpdateRequiredForScores, "GAMEUPDATEFORSCORES"},
        {Result::ResolveLinkConflict, "RESOLVELINKCONFLICT"},
        {Result::AccountLogInAgain, "ACCOUNTLOGINAGAIN"},
        {Result::AccountBlocked, "ACCOUNTBLOCKED"},
        {Result::AccountUpdateSSO, "ACCOUNTUPDATESSO"},
        {Result::AccountNoPermission, "ACCOUNTNOPERMISSION"},
        {Result::AccountAuthoriseApp, "ACCOUNTAUTHORISEAPP"},
        {Result::ProviderFailure, "PROVIDERFAILURE"},
        {Result::Unknown, "UNKNOWN"},
        {Result::GameCodeException, "GAMECODEEXCEPTION"},
        {Result::ServerBlocked, "SERVERBLOCKED"},
        {Result::Aborted, "ABORTED"},
        {Result::InProgress, "INPROGRESS"},
    };
    for (auto& [value, name] : terms)
        if (value == result)
            return Concat("ONLINE_ERROR_", name);
    return "Unknown error state.";
}

void OnlineClient::OnCreated()
{
    Super::OnCreated();
    if (serverAddress.starts_with("http://"))
        Log::Warning("Everybody on the way to ", serverAddress, " can read the account's id and its save game");
}

void OnlineClient::Get(const std::string& relativeUrl, const OnRequestFinishedDelegate& onFinished)
{
    Begin(relativeUrl, {}, "", onFinished);
}

void OnlineClient::Post(const std::string& relativeUrl, const Hashtable& postData,
                        const OnRequestFinishedDelegate& onFinished)
{
    std::string text;
    try {
        text = postData.dump();
    } catch (const std::exception&) {
        if (onFinished)
            onFinished(Result::SendError, {}, {});
        return;
    }
    Begin(relativeUrl, std::move(text), "application/json", onFinished);
}

void OnlineClient::Post(const std::string& relativeUrl, const std::string& postDataBinary,
                        const OnRequestFinishedDelegate& onFinished)
{
    Begin(relativeUrl, postDataBinary, "application/octet-stream", onFinished);
}

void OnlineClient::Begin(const std::string& relativeUrl, std::optional<std::string> body, const char* contentType,
                         const OnRequestFinishedDelegate& onFinished)
{
    std::string hash = HashOf(body.value_or(""));
    if (AnswerFromCache(relativeUrl, hash, onFinished))
        return;
    Request request{0, onFinished, {relativeUrl, hash, Result::InProgress, {}, {}, Time::RealSinceStart()}};
    std::string address = IsAbsolute(relativeUrl) ? relativeUrl : serverAddress + relativeUrl;
    std::optional<std::string> cookie;
    if (HttpClient::ServerOf(address) == HttpClient::ServerOf(serverAddress))
        cookie = m_cookie;
    try {
        request.transfer = m_webClient.Begin({address, std::move(body), contentType, cookie});
    } catch (const std::exception&) {
        request.response.result = Result::Unknown;
    }
    m_pendingRequests.push_back(std::move(request));
}

// A callback may ask for more, and so change what is kept: it gets copies.
bool OnlineClient::AnswerFromCache(const std::string& relativeUrl, const std::string& hash,
                                   const OnRequestFinishedDelegate& onFinished)
{
    auto find = [&](const std::list<CachedResponse>& cache) {
        return std::find_if(cache.begin(), cache.end(), [&](auto& one) { return one.IsFor(relativeUrl, hash); });
    };
    auto found = find(m_cache);
    if (found == m_cache.end())
        return false;
    if (found->result != Result::OK)
        if (auto stale = find(m_staleCache); stale != m_staleCache.end())
            found = stale;
    CachedResponse response = *found;
    Answer(onFinished, response);
    return true;
}

Result OnlineClient::ParseResult(const HttpReply& reply)
{
    switch (reply.failure) {
    case HttpFailure::None: break;
    case HttpFailure::NameNotFound: return Result::DNSError;
    case HttpFailure::NoConnection: return Result::CouldNotConnect;
    case HttpFailure::ConnectionClosed: return Result::ConnectionClosed;
    case HttpFailure::Sending: return Result::SendError;
    case HttpFailure::Receiving: return Result::ReceiveError;
    case HttpFailure::ServerNotTrusted: return Result::ServerNotTrusted;
    case HttpFailure::ServerNotSecure: return Result::ServerNotSecure;
    case HttpFailure::Protocol: return Result::OtherWebException;
    }
    if (reply.status >= 200 && reply.status < 300)
        return Result::OK;
    std::string reason = Header(reply, ResponseHeaderGameErrorCode);
    for (const Reason& one : Reasons)
        if (reason == one.name)
            return one.result;
    switch (reply.status) {
    case 400: return Result::BadRequest;
    case 401: return Result::NotLoggedIn;
    case 403: return Result::Forbidden;
    case 404: return Result::NotFound;
    case 409: return Result::DataConflict;
    case 500: return Result::ServerError;
    default: return Result::Unknown;
    }
}

Result OnlineClient::ParseText(const std::string& text, Data& data)
{
    if (Trimmed(text).empty())
        return Result::EmptyResponse;
    auto table = HashtableUtils::Decode(text);
    if (!table)
        return Result::UnexpectedResponse;
    if (!table->is_object())
        return Result::EmptyResponse;
    auto result = table->find("result");
    if (result == table->end())
        return Result::UnexpectedResponse;
    if (result->is_null())
        return Result::EmptyResponse;
    data.value = std::make_shared<Hashtable>(std::move(*result));
    return Result::OK;
}

void OnlineClient::Process(Request& request, const HttpReply& reply)
{
    CachedResponse& response = request.response;
    response.result = ParseResult(reply);
    bool isBinary = false;
    if (response.result == Result::OK) {
        if (std::string token = Header(reply, ResponseHeaderSaveToken); !token.empty())
            response.responseHeaders[ResponseHeaderSaveToken] = token;
        isBinary = HttpContentType::ParseContentTypeHeader(Header(reply, "content-type")) == "application/octet-stream";
        if (isBinary)
            response.data.bytes = reply.body;
        else
            response.result = ParseText(StringUtils::FromBytes(reply.body), response.data);
    }
    std::string cookie = Header(reply, "set-cookie");
    if (response.result == Result::OK && !cookie.empty() &&
        HttpClient::ServerOf(reply.address) == HttpClient::ServerOf(serverAddress))
        m_cookie = cookie;
    const CacheSettings* settings = FindSettings(response.relativeUrl);
    if (isBinary || !settings)
        return;
    CachedResponse kept = response;
    kept.expiryTime =
        kept.requestTime + (kept.result == Result::OK ? settings->cacheDuration : settings->cacheDurationOnError);
    AddToCache(std::move(kept));
}

const OnlineClient::CacheSettings* OnlineClient::FindSettings(const std::string& relativeUrl) const
{
    std::string path = relativeUrl.substr(0, relativeUrl.find('?'));
    for (const CacheSettings& one : cacheSettings)
        if (one.relativeUrlPath == path)
            return &one;
    return nullptr;
}

void OnlineClient::AddToCache(CachedResponse response)
{
    auto isSame = [&](const CachedResponse& one) { return one.IsFor(response.relativeUrl, response.postDataHash); };
    if (response.result == Result::OK)
        m_staleCache.remove_if(isSame);
    else if (auto good = std::find_if(m_cache.begin(), m_cache.end(), isSame); good != m_cache.end())
        MoveToStaleCache(*good);
    m_cache.remove_if(isSame);
    m_cache.push_back(std::move(response));
}

// Only good replies are worth keeping for later.
void OnlineClient::MoveToStaleCache(CachedResponse response)
{
    const CacheSettings* settings = FindSettings(response.relativeUrl);
    if (response.result != Result::OK || !settings)
        return;
    response.expiryTime = response.requestTime + settings->cacheDurationStale;
    m_staleCache.remove_if([&](auto& one) { return one.IsFor(response.relativeUrl, response.postDataHash); });
    m_staleCache.push_back(std::move(response));
}

void OnlineClient::ClearCacheUrl(const std::string& relativeUrl, bool exactMatch)
{
    m_cache.remove_if([&](const CachedResponse& one) {
        return exactMatch ? one.relativeUrl == relativeUrl : one.relativeUrl.starts_with(relativeUrl);
    });
}

void OnlineClient::DebugCopyCacheToStaleCache()
{
    for (const CachedResponse& one : m_cache)
        MoveToStaleCache(one);
}

void OnlineClient::DebugForceCacheErrors()
{
    for (CachedResponse& one : m_cache)
        one.result = Result::Unknown;
}

void OnlineClient::OnFrame()
{
    double now = Time::RealSinceStart();
    for (const CachedResponse& one : m_cache)
        if (one.expiryTime <= now)
            MoveToStaleCache(one);
    auto isOver = [&](const CachedResponse& one) { return one.expiryTime <= now; };
    m_cache.remove_if(isOver);
    m_staleCache.remove_if(isOver);

    for (auto& [transfer, reply] : m_webClient.Step())
        for (Request& request : m_pendingRequests)
            if (request.transfer == transfer)
                Process(request, reply);
    std::vector<Request> finished;
    std::erase_if(m_pendingRequests, [&](Request& request) {
        if (request.response.result == Result::InProgress)
            return false;
        finished.push_back(std::move(request));
        return true;
    });
    for (const Request& request : finished) {
        CachedResponse response = request.response;
        // An old good reply is better than none, even if other data was posted for it.
        if (response.result != Result::OK)
            for (const CachedResponse& stale : m_staleCache)
                if (stale.relativeUrl == response.relativeUrl) {
                    response = stale;
                    break;
                }
        Answer(request.onFinished, response);
    }
}

} // namespace vantrel
