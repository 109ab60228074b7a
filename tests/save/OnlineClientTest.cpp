// Against a real server on this computer.
#include "save/online/OnlineClient.h"

#include "engine/content/Fields.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"

#include "tests/TestGame.h"
#include "tests/save/LocalServer.h"

#include <atomic>
#include <nlohmann/json.hpp>

using namespace vantrel;
using Result = OnlineClient::Result;

namespace {

class OnlineClientTest : public TestGame {
protected:
    struct Got {
        Result result = Result::InProgress;
        OnlineClient::Data data;
        OnlineClient::Headers headers;
        int count = 0;
    };

    OnlineClient& Start(const std::string& address)
    {
        Object& object = Object::Create("OnlineClient", nullptr, false);
        client = &object.AddComponent<OnlineClient>();
        client->serverAddress = address.empty() ? "" : address + "/api";
        object.SetActive(true);
        return *client;
    }

    OnlineClient::OnRequestFinishedDelegate Note(Got& got)
    {
        return {[&got](Result result, const OnlineClient::Data& data, const OnlineClient::Headers& headers) {
            got = {result, data, headers, got.count + 1};
        }};
    }

    // Waits by the real clock, as the server answers by that.
    static void Wait(const Got& got)
    {
        auto start = std::chrono::steady_clock::now();
        while (got.count == 0 && std::chrono::steady_clock::now() - start < std::chrono::seconds(20)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            RunFrames(1, 1e-4);
        }
    }

    Got Get(const std::string& url)
    {
        Got got;
        client->Get(url, Note(got));
        Wait(got);
        EXPECT_EQ(got.count, 1);
        return got;
    }

    OnlineClient* client = nullptr;
};

std::string Json(const std::string& text) { return LocalServer::Reply(text, "Content-Type: application/json\r\n"); }

} // namespace

TEST_F(OnlineClientTest, WhateverTheServerSaysBecomesOneResult)
{
    struct Case {
        std::string reply;
        Result result;
    };
    std::map<std::string, Case> cases{
        {"/value", {Json(R"({"result":{"a":1}})"), Result::OK}},
        {"/null", {Json(R"({"result":null})"), Result::EmptyResponse}},
        {"/list", {Json("[1]"), Result::EmptyResponse}},
        {"/nothing", {Json(""), Result::EmptyResponse}},
        {"/other", {Json(R"({"answer":1})"), Result::UnexpectedResponse}},
        {"/cut", {Json(R"({"result":{"a")"), Result::UnexpectedResponse}},
        {"/deep", {Json(std::string(100000, '[')), Result::UnexpectedResponse}},
        {"/400", {LocalServer::Reply("", "", "400 No"), Result::BadRequest}},
        {"/401", {LocalServer::Reply("", "", "401 No"), Result::NotLoggedIn}},
        {"/402", {LocalServer::Reply("", "", "402 No"), Result::Unknown}},
        {"/404", {LocalServer::Reply("", "", "404 No"), Result::NotFound}},
        {"/409", {LocalServer::Reply("", "", "409 No"), Result::DataConflict}},
        {"/mended",
         {LocalServer::Reply("", "X-Game-Error-Reason: err_maintenance\r\n", "401 No"), Result::Maintenance}},
        {"/silent", {"", Result::ConnectionClosed}},
        {"/half", {"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nabc", Result::ConnectionClosed}},
        {"/huge", {"HTTP/1.1 200 OK\r\nContent-Length: 99999999999\r\n\r\nabc", Result::OtherWebException}},
        {"/file", {LocalServer::Reply("", "Location: file:///etc/passwd\r\n", "302 Go"), Result::OtherWebException}},
        {"/round", {LocalServer::Reply("", "Location: /api/round\r\n", "302 Go"), Result::OtherWebException}},
    };
    LocalServer server([&](const std::string& request) {
        std::string path = request.substr(8, request.find(' ', 5) - 8);
        return cases.contains(path) ? cases[path].reply : Json("{}");
    });
    Start(server.Address());
    for (auto& [path, wanted] : cases)
        EXPECT_EQ(int(Get(path).result), int(wanted.result)) << path;
    EXPECT_EQ((*Get("/value").data.value)["a"], 1);
}

TEST_F(OnlineClientTest, BytesComeAsTheyAre)
{
    LocalServer server([](const std::string&) {
        return LocalServer::Reply(std::string("a\0b", 3),
                                  "Content-Type: application/octet-stream; v=1\r\nX-Game-Save-Token: t\r\n");
    });
    Start(server.Address());
    Got got;
    client->Post("/save", std::string("xyz"), Note(got));
    Wait(got);
    EXPECT_EQ(got.result, Result::OK);
    EXPECT_EQ(got.data.bytes, std::string("a\0b", 3));
    EXPECT_EQ(got.headers.at("x-game-save-token"), "t");
    std::string request = server.Requests().at(0);
    EXPECT_TRUE(request.starts_with("POST /api/save ") && request.ends_with("\r\n\r\nxyz")) << request;
    EXPECT_EQ(OnlineClient::HashOf("abcde"), Concat(int16_t(0xC8F0)));
}

TEST_F(OnlineClientTest, TheCookieStaysWithItsServer)
{
    LocalServer other([](const std::string&) { return Json(R"({"result":1})"); });
    LocalServer server([&](const std::string& request) {
        if (request.starts_with("GET /api/away"))
            return LocalServer::Reply("", "Location: " + other.Address() + "/x?u=http://a\r\n", "302 Go");
        return LocalServer::Reply(R"({"result":1})", "Set-Cookie: me=1\r\n");
    });
    Start(server.Address());
    for (const std::string& address : {std::string("/first"), std::string("/second"), std::string("/away"),
                                       other.Address() + "/?to=" + server.Address()})
        EXPECT_EQ(Get(address).result, Result::OK) << address;
    EXPECT_NE(server.Requests().at(1).find("cookie: me=1"), std::string::npos);
    ASSERT_EQ(other.Requests().size(), 2u);
    for (const std::string& request : other.Requests())
        EXPECT_EQ(request.find("me=1"), std::string::npos) << request;
}

TEST_F(OnlineClientTest, OnlyServersThatProveWhoTheyAre)
{
    for (const char* name : {"IP:127.0.0.1", "DNS:elsewhere.example"}) {
        LocalServer server([](const std::string&) { return Json(R"({"result":1})"); }, name);
        Start(server.Address());
        EXPECT_EQ(Get("/unknown").result, Result::ServerNotTrusted);
        std::string path = Files::InData("certificate");
        Files::Write(path, server.Certificate());
        client->WebClient().trustedCertificates = path;
        EXPECT_EQ(Get("/known").result == Result::OK, std::string(name).starts_with("IP")) << name;
    }
}

TEST_F(OnlineClientTest, NobodyWaitsForEver)
{
    Start("");
    Got got;
    client->Get("/x", Note(got));
    EXPECT_EQ(got.count, 0);
    RunFrames();
    EXPECT_EQ(got.result, Result::Unknown);

    LocalServer server([](const std::string&) {
        std::this_thread::sleep_for(std::chrono::milliseconds(400));
        return "";
    });
    Start(server.Address()).WebClient().timeout = 100;
    EXPECT_EQ(Get("/slow").result, Result::CouldNotConnect);
    Start("http://127.0.0.1:1");
    EXPECT_EQ(Get("/closed").result, Result::CouldNotConnect);
}

TEST_F(OnlineClientTest, WhatIsKnownIsNotAskedAgain)
{
    std::atomic<bool> works = true;
    std::atomic<int> number = 0;
    LocalServer server([&](const std::string&) {
        return works ? Json(Concat("{\"result\":", ++number, "}")) : LocalServer::Reply("", "", "500 No");
    });
    Start(server.Address()).cacheSettings.resize(1);
    client->cacheSettings[0].relativeUrlPath = "/kept";
    auto value = [&](const char* url) {
        Got got = Get(url);
        return got.data.value ? int(*got.data.value) : -int(got.result);
    };
    EXPECT_EQ(value("/other"), 1);
    EXPECT_EQ(value("/other"), 2);
    EXPECT_EQ(value("/kept?a"), 3);
    EXPECT_EQ(value("/kept?a"), 3);
    RunFrames(1, 31);
    EXPECT_EQ(value("/kept?a"), 4);
    // An old answer is better than none.
    works = false;
    RunFrames(1, 31);
    EXPECT_EQ(value("/kept?a"), 4);
    EXPECT_EQ(value("/kept?a"), 4);
    size_t asked = server.Requests().size();
    EXPECT_EQ(value("/kept?b"), -int(Result::ServerError));
    EXPECT_EQ(value("/kept?b"), -int(Result::ServerError));
    EXPECT_EQ(server.Requests().size(), asked + 1);
    RunFrames(1, 1801);
    EXPECT_EQ(value("/kept?a"), -int(Result::ServerError));
}
