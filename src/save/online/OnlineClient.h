// The way to the game's own server: requests below one address, and one Result for whatever may become of them. Replies
// come with a later frame, those that are kept at once. No address is shipped: then every request fails.
#pragma once

#include "core/HashtableUtils.h"
#include "core/Singleton.h"
#include "engine/object/Asset.h"
#include "platform/HttpClient.h"

#include <list>

namespace vantrel {

struct HttpContentType {
    // The type alone, as it stands before the first semicolon.
    static std::string ParseContentTypeHeader(const std::string& contentType);
};

class OnlineClient : public Singleton<OnlineClient> {
    COMPONENT(OnlineClient, Singleton<OnlineClient>)
public:
    enum class Result {
        OK = 0,
        DNSError = 100,
        CouldNotConnect,
        ConnectionClosed,
        EmptyResponse,
        UnexpectedResponse,
        ServerNotTrusted,
        ServerNotSecure,
        SendError,
        ReceiveError,
        RequestCanceled,
        WebClientPending,
        OtherWebException,
        BadRequest = 200,
        NotFound,
        Forbidden,
        ServerError,
        Maintenance,
        IllegalOperation,
        AlreadyExists,
        ValidationFailed,
        PlayerNotFound,
        AccountNotFound,
        EventNotFound,
        LeaderboardNotFound,
        LeaderboardClosed,
        DataUnavailable,
        NotLoggedIn,
        DataConflict,
        NoEffect,
        GameUpdateRequiredForLogin,
        GameUpdateRequiredForScores,
        ResolveLinkConflict,
        AccountLogInAgain,
        AccountBlocked,
        AccountUpdateSSO,
        AccountNoPermission,
        AccountAuthoriseApp,
        ProviderFailure,
        Unknown = 800,
        GameCodeException,
        ServerBlocked,
        Aborted,
        InProgress = 900,
    };

    struct CacheSettings {
        RECORD(CacheSettings)
        // The address as it is given to Get and Post, up to its question mark.
        std::string relativeUrlPath;
        // Seconds of real time. A good reply, then the same one in case that later ones fail, and a failure.
        float cacheDuration = 30;
        float cacheDurationStale = 1800;
        float cacheDurationOnError = 15;
    };

    // What a reply brought: the value of "result" in its JSON, or plain bytes, or neither.
    struct Data {
        std::shared_ptr<const Hashtable> value;
        std::optional<std::string> bytes;
    };
    using Headers = std::map<std::string, std::string>;
    // Called once.
    using OnRequestFinishedDelegate = Delegate<void(Result, const Data&, const Headers&)>;

    static constexpr const char* ResponseHeaderErrorMessage = "x-status-reason";
    static constexpr const char* ResponseHeaderGameErrorCode = "x-game-error-reason";
    static constexpr const char* ResponseHeaderSaveToken = "x-game-save-token";

    // Ends without a slash.
    std::string serverAddress;
    std::vector<CacheSettings> cacheSettings;

    const std::string& ActiveServerAddress() const { return serverAddress; }
    void Get(const std::string& relativeUrl, const OnRequestFinishedDelegate& onFinished);
    void Post(const std::string& relativeUrl, const Hashtable& postData, const OnRequestFinishedDelegate& onFinished);
    void Post(const std::string& relativeUrl, const std::string& postDataBinary,
              const OnRequestFinishedDelegate& onFinished);
    // A term.
    static std::string GetDisplayErrorMessage(Result result);

    void ClearCache() { m_cache.clear(); }
    void ClearStaleCache() { m_staleCache.clear(); }
    void ClearCacheUrl(const std::string& relativeUrl, bool exactMatch);
    void OnLoggedIn() { ClearCache(); }
    void OnLoggedOut() { ClearCache(); }

    struct CachedResponse {
        std::string relativeUrl;
        // For a POST, from its body.
        std::string postDataHash;
        Result result = Result::Unknown;
        Data data;
        Headers responseHeaders;
        // By the real clock.
        double requestTime = 0;
        double expiryTime = 0;

        bool IsFor(const std::string& url, const std::string& hash) const
        {
            return relativeUrl == url && postDataHash == hash;
        }
    };

    // For developers.
    const std::list<CachedResponse>& DebugCache() const { return m_cache; }
    const std::list<CachedResponse>& DebugStaleCache() const { return m_staleCache; }
    void DebugResetCookie() { m_cookie.clear(); }
    void DebugCopyCacheToStaleCache();
    void DebugForceCacheErrors();
    platform::HttpClient& WebClient() { return m_webClient; }

    // Fletcher-16, as a signed number. Nothing for no bytes.
    static std::string HashOf(const std::string& bytes);

protected:
    void OnCreated() override;
    void OnFrame() override;

private:
    struct Request {
        // The number that the web client gave it; 0 when it couldn't even begin.
        int transfer;
        OnRequestFinishedDelegate onFinished;
        // Filled by the reply.
        CachedResponse response;
    };

    void Begin(const std::string& relativeUrl, std::optional<std::string> body, const char* contentType,
               const OnRequestFinishedDelegate& onFinished);
    bool AnswerFromCache(const std::string& relativeUrl, const std::string& hash,
                         const OnRequestFinishedDelegate& onFinished);
    void Process(Request& request, const platform::HttpReply& reply);
    static Result ParseResult(const platform::HttpReply& reply);
    static Result ParseText(const std::string& text, Data& data);
    const CacheSettings* FindSettings(const std::string& relativeUrl) const;
    void AddToCache(CachedResponse response);
    void MoveToStaleCache(CachedResponse response);

    platform::HttpClient m_webClient;
    // Given by the configured server, and sent to no other.
    std::string m_cookie;
    std::vector<Request> m_pendingRequests;
    std::list<CachedResponse> m_cache;
    std::list<CachedResponse> m_staleCache;
};

} // namespace vantrel
