// What a phone would supply: adverts, notices, links, a store of files.
#include "core/FileManager.h"
#include "engine/content/Fields.h"
#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "missions/AdManager_Test.h"
#include "platform/DesktopTimer.h"
#include "platform/Notifications.h"
#include "save/ProgressRecords.h"
#include "save/SaveGameManager.h"
#include "save/online/OnlineLeaderboard.h"
#include "save/online/OnlineRecords.h"
#include "ui/core/NotificationManager.h"
#include "ui/front/DeepLinks.h"

#include "tests/TestGame.h"

#include <filesystem>
#include <map>
#include <thread>

using namespace vantrel;

namespace {

// Adverts that show at once, and wait for the test to say how they ended.
class QuickAds : public AdManager {
    COMPONENT(QuickAds, AdManager)
public:
    bool accepts = true;
    int shown = 0;
    std::string Id() const override { return Name(); }
    bool CacheAdForZone(const std::string&, AdType) override { return accepts; }
    bool CanShowAdForZone(const std::string&, AdType) const override { return true; }

protected:
    void DoShowAdForZone(const std::string&, AdType) override { shown++; }
};
FIELDS(QuickAds)

class AdsTest : public TestGame {
protected:
    std::string Show(const char* zone = "zone")
    {
        answers.clear();
        AdManager::ShowAd(zone, AdType::Video, {[this](bool shown) { answers += shown ? "yes " : "no "; }});
        return answers;
    }
    QuickAds& Add(const char* name) { return Object::Create(name).AddComponent<QuickAds>(); }

    std::string answers;
};

class LinksTest : public TestGame {
protected:
    LinksTest() { Object::Create("SaveGameManager").AddComponent<SaveGameManager>(); }
};

} // namespace

TEST_F(AdsTest, EachCallGetsOneAnswer)
{
    EXPECT_FALSE(AdManager::CanShowAd("zone", AdType::Video));
    EXPECT_EQ(Show(), "no ");
    QuickAds& ads = Add("a");
    EXPECT_EQ(Show(), "");
    std::string second;
    AdManager::ShowAd("zone", AdType::Video, {[&](bool shown) { second = shown ? "yes" : "no"; }});
    EXPECT_EQ(second, "no");
    EXPECT_TRUE(AdManager::IsShowingAd());
    AdManager::HandleShowAdFinished(true);
    AdManager::HandleShowAdFinished(true);
    EXPECT_EQ(answers, "yes ");
    EXPECT_EQ(ads.shown, 1);
    // A player who breaks off an advert late has seen enough of it.
    for (auto [seconds, answer] : {std::pair(15, "no "), {25, "yes "}}) {
        Show();
        RunFrames(1, seconds);
        AdManager::HandleShowAdFinished(false);
        EXPECT_EQ(answers, answer);
    }
}

TEST_F(AdsTest, ServicesTakeTurnsWithinTheirLimits)
{
    QuickAds &a = Add("a"), &b = Add("b");
    auto showAll = [&](int count) {
        for (int i = 0; i < count; i++) {
            Show();
            AdManager::HandleShowAdFinished(true);
        }
        return Concat(a.shown, " ", b.shown);
    };
    EXPECT_EQ(showAll(4), "2 2");
    OnlineAdsConfig config;
    config.Queue = {"b", "nobody", "a"};
    config.ManagerConfigDict["b"] = {.cycleCap = 1, .sessionCap = 3};
    config.IgnoredZones = {"quiet"};
    AdManager::SetConfig(config);
    EXPECT_FALSE(AdManager::CanShowInterstitials());
    RunFrames(1, 61);
    EXPECT_TRUE(AdManager::CanShowAd("again", AdType::ForcedInterstitial));
    EXPECT_EQ(Show("quiet"), "no ");
    EXPECT_EQ(showAll(3), "4 3");
    EXPECT_FALSE(AdManager::CanShowAd("again", AdType::ForcedInterstitial));
    RunFrames(1, 121);
    EXPECT_TRUE(AdManager::CanShowAd("again", AdType::ForcedInterstitial));
}

TEST_F(AdsTest, AServiceThatHasOneReadyIsAskedFirst)
{
    QuickAds &a = Add("a"), &b = Add("b");
    a.accepts = false;
    AdManager::CacheAd("zone", AdType::Video);
    Show();
    AdManager::HandleShowAdFinished(true);
    EXPECT_EQ(b.shown, 1);
    Show();
    AdManager::HandleShowAdFinished(true);
    EXPECT_EQ(a.shown, 1);
    a.accepts = true;
    AdManager::CacheAd("zone", AdType::Video);
    AdManager::HandleAdFailedToLoad(b, "");
    Show();
    EXPECT_EQ(a.shown, 2);
}

TEST_F(AdsTest, TheTestServiceLasts)
{
    auto& ads = Object::Create("test").AddComponent<AdManager_Test>();
    EXPECT_EQ(Show(), "");
    RunFrames(150, 0.01);
    EXPECT_EQ(answers, "");
    RunFrames(300, 0.01);
    EXPECT_EQ(answers, "yes ");
    ads.testCanShowVideo = false;
    RunFrames();
    EXPECT_FALSE(AdManager::CanShowAd("zone", AdType::Video));
}

TEST_F(LinksTest, AddressesBecomeLinks)
{
    struct Case {
        const char* url;
        const char* text;
        bool isValid = true;
    } cases[] = {
        {"gift://t1/coins/250", "NEWS_BUTTON_GIFT_CLAIM"},
        {"gift://t1/coins/0", "NEWS_BUTTON_GIFT_CLAIM", false},
        {"gift://t1/coins/x", "NEWS_BUTTON_GIFT_CLAIM", false},
        {"gift://t1/coins", "NEWS_BUTTON_GIFT_CLAIM", false},
        {"news://", "TITLE_NEWS"},
        {"event://Nobody", "NEWS_BUTTON_OPEN_EVENT", false},
        {"store://update", "STORE_BUTTON_UPDATE", false},
        {"store://", "STORE_BUTTON_OPEN", false},
        {"https://example.org", "SUPPORT_WEBSITE"},
    };
    for (auto& one : cases) {
        auto link = DeepLink::CreateFromUrl(one.url);
        ASSERT_TRUE(link) << one.url;
        EXPECT_EQ(link->Text(), one.text) << one.url;
        EXPECT_EQ(link->IsValid(), one.isValid) << one.url;
    }
    for (const char* url : {"", "HTTPS://example.org", "file:///etc/passwd"})
        EXPECT_FALSE(DeepLink::CreateFromUrl(url)) << url;
}

TEST_F(LinksTest, AGiftIsClaimedOnceAndOnlyWhenItWasPromised)
{
    auto start = [] {
        Game::End();
        Game::Begin();
        Object::Create("SaveGameManager").AddComponent<SaveGameManager>();
        Object::Create("NotificationManager").AddComponent<NotificationManager_Android>();
        RunFrames();
    };
    start();
    SaveGameManager::Load();
    NotificationManager::Instance()->ProcessLink("gift://invented/Goat/1000");
    EXPECT_FALSE(NotificationManager::CanOpenDeepLink());
    std::string url = DeepLink_Gift::GenerateURL("Goat", 2, "free-1");
    NotificationManager::ScheduleNotification("gift", Time::WallClock() - 10, "", "notification/FREE_GIFT_1", "", "",
                                              url);
    start();
    // The present is kept until there is a save game to put it into.
    EXPECT_FALSE(NotificationManager::OpenNextDeepLink());
    SaveGameManager::Load();
    EXPECT_TRUE(NotificationManager::OpenNextDeepLink());
    EXPECT_EQ(SaveGameManager::GetItem("Goat").Count, 2);
    start();
    SaveGameManager::Load();
    NotificationManager::Instance()->ProcessLink(url);
    EXPECT_FALSE(NotificationManager::OpenNextDeepLink());
}

// The game may be killed right after the notice is written down: its present has to be known by then.
TEST_F(LinksTest, ANoticePromisesNoPresentThatTheNextStartDoesNotKnow)
{
    Object::Create("NotificationManager").AddComponent<NotificationManager_Android>();
    std::string url = DeepLink_Gift::GenerateURL("Goat", 2, "free-1");
    NotificationManager::ScheduleNotification("gift", Time::WallClock() + 10, "", "notification/FREE_GIFT_1", "", "",
                                              url);
    static std::string known;
    known.clear();
    Files::betweenSteps = [](const char*) {
        if (known.empty() && Files::Exists(Files::InData("notifications")))
            known = Files::Read(Files::InData("preferences")).value_or("nothing");
    };
    RunFrames();
    Files::betweenSteps = nullptr;
    EXPECT_NE(known.find(url), std::string::npos) << known;
}

TEST_F(LinksTest, APlayerCalledBackToAnOpenWindowGetsHisPresentToo)
{
    Object::Create("SaveGameManager").AddComponent<SaveGameManager>();
    Object::Create("NotificationManager").AddComponent<NotificationManager_Android>();
    SaveGameManager::Load();
    double now = Time::WallClock();
    NotificationManager::ScheduleNotification("gift", now + 1000, "", "notification/FREE_GIFT_1", "", "",
                                              DeepLink_Gift::GenerateURL("Goat", 2, "free-1"));
    App::FocusChanged.Raise(false);
    App::FocusChanged.Raise(true);
    EXPECT_FALSE(NotificationManager::OpenNextDeepLink());
    App::FocusChanged.Raise(false);
    Time::UseManualClock(now + 1001);
    App::FocusChanged.Raise(true);
    EXPECT_TRUE(NotificationManager::OpenNextDeepLink());
    EXPECT_EQ(SaveGameManager::GetItem("Goat").Count, 2);
    // The window may also have stayed in front while the computer slept.
    NotificationManager::ScheduleNotification("gift", now + 2000, "", "notification/FREE_GIFT_1", "", "",
                                              DeepLink_Gift::GenerateURL("Goat", 2, "free-2"));
    Time::UseManualClock(now + 2001);
    App::Woken.Raise();
    EXPECT_TRUE(NotificationManager::OpenNextDeepLink());
    EXPECT_EQ(SaveGameManager::GetItem("Goat").Count, 4);
}

TEST_F(LinksTest, WhatIsDueStaysUntilSomebodyHasFollowedIt)
{
    using platform::Notifications;
    auto due = [] {
        std::string all;
        for (const platform::Notification& one : Notifications::Due())
            all += one.data;
        return all;
    };
    double now = Time::WallClock();
    int past = Notifications::Schedule({.date = now - 10, .data = "b"});
    int future = Notifications::Schedule({.date = now + 500, .data = "c"});
    Notifications::Schedule({.date = now - 50, .data = "a"});
    for (int id : {0, past, future})
        Notifications::Cancel(id);
    for (int i = 0; i < 2; i++) {
        Game::End();
        Game::Begin();
        Time::UseManualClock(now + 100);
        EXPECT_EQ(due(), "ab");
    }
    Notifications::Finish("a");
    EXPECT_EQ(due(), "b");
}

TEST_F(LinksTest, AfterAWeekAwayOneNoticeCallsToAPresent)
{
    using platform::Notifications;
    auto show = [] {
        std::string all;
        Notifications::ShowDue([&](const platform::Notification& one) { all += one.text + " "; });
        return all;
    };
    constexpr double day = 24 * 60 * 60;
    double now = Time::WallClock();
    for (int days : {1, 3, 7, 30})
        Notifications::Schedule({.date = now + days * day, .text = std::to_string(days), .data = "present"});
    Notifications::Schedule({.date = now + 2 * day, .text = "sale", .data = "shop"});
    EXPECT_EQ(show(), "");
    Time::UseManualClock(now + 1.5 * day);
    EXPECT_EQ(show(), "1 ");
    Time::UseManualClock(now + 8 * day);
    EXPECT_EQ(show(), "7 sale ");
    EXPECT_EQ(show(), "");
}

// The desktop cuts titles off at the end of their line.
TEST_F(LinksTest, ANoticeOfOneSentenceStandsBelowTheNameOfTheGame)
{
    using platform::Notifications;
    double now = Time::WallClock();
    Notifications::Schedule({.date = now - 2, .title = "The harbour set costs less this month."});
    Notifications::Schedule({.date = now - 1, .text = "There's a present in the hut for you."});
    auto due = Notifications::Due();
    ASSERT_EQ(due.size(), 2u);
    for (const platform::Notification& one : due)
        EXPECT_EQ(one.title, "Vantrel");
    EXPECT_EQ(due[0].text, "The harbour set costs less this month.");
    EXPECT_EQ(due[1].text, "There's a present in the hut for you.");
}

// Scripts stand in for the desktop's own programs, and write down what they are told.
TEST_F(LinksTest, ADesktopTimerWaitsOnlyWhileThereIsSomethingToTell)
{
    using platform::DesktopTimer;
    std::string folder = Folder(), told = folder + "/told";
    std::map<std::string, std::string> before;
    auto set = [&](const char* name, const std::string& value) {
        const char* old = std::getenv(name);
        before[name] = old ? old : "";
        setenv(name, value.c_str(), 1);
    };
    for (const char* name : {"systemctl", "notify-send"}) {
        Files::MakeFolder(folder + "/bin");
        Files::Write(folder + "/bin/" + name, "#!/bin/sh\necho \"$@\" >> '" + told + "'\n");
        std::filesystem::permissions(folder + "/bin/" + name, std::filesystem::perms::owner_all);
    }
    set("PATH", Concat(folder, "/bin:", std::getenv("PATH")));
    set("XDG_RUNTIME_DIR", folder);
    set("XDG_CONFIG_HOME", folder + "/settings");
    EXPECT_FALSE(DesktopTimer::IsAvailable());
    Files::MakeFolder(folder + "/systemd");
    Files::Write(folder + "/systemd/private", "");
    EXPECT_TRUE(DesktopTimer::IsAvailable());

    Files::UseDataFolder(std::filesystem::relative(folder).string() + "/50% \"off\" $HOME \\");
    auto finish = [&](const std::vector<double>& dates) {
        for (int i = 0; i < 1000 && !DesktopTimer::Set(dates); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    };
    auto read = [&](const char* ending) {
        return Files::Read(Concat(folder, "/settings/systemd/user/vantrel-notices", ending)).value_or("");
    };
    finish({1800000000, 1800086400});
    finish({1800000000, 1800086400});
    EXPECT_NE(read(".timer").find("OnCalendar=2027-01-15 08:00:00 UTC\nOnCalendar=2027-01-16 08:00:00 UTC\n"),
              std::string::npos);
    EXPECT_NE(read(".service").find(" --notices \"/"), std::string::npos) << "the timer begins in another folder";
    EXPECT_NE(read(".service").find("/50%% \\\"off\\\" $HOME \\\\\"\n"), std::string::npos);
    std::string begun = "--user daemon-reload\n--user enable vantrel-notices.timer\n"
                        "--user restart vantrel-notices.timer\n";
    EXPECT_EQ(Files::Read(told), begun) << "once, as nothing has changed since";
    finish({});
    finish({});
    EXPECT_EQ(Files::Read(told), begun + "--user disable --now vantrel-notices.timer\n"
                                         "--user clean --what=state vantrel-notices.timer\n--user daemon-reload\n");
    EXPECT_TRUE(std::filesystem::is_empty(folder + "/settings/systemd/user"));
    for (auto& [name, value] : before)
        value.empty() ? unsetenv(name.c_str()) : setenv(name.c_str(), value.c_str(), 1);
    Files::UseDataFolder(folder);
}

TEST_F(LinksTest, ThePlayerDecidesAboutNotices)
{
    EXPECT_FALSE(NotificationManager::AreNotificationsEnabled());
    Object::Create("NotificationManager").AddComponent<NotificationManager_Android>();
    EXPECT_FALSE(NotificationManager::AreNotificationsEnabled());
    NotificationManager::ToggleEnableNotifications();
    EXPECT_TRUE(NotificationManager::AreNotificationsEnabled());
    NotificationManager::ToggleEnableNotifications();
    EXPECT_FALSE(NotificationManager::AreNotificationsEnabled());
}

class FilesTest : public TestGame {
protected:
    static std::string Read(FileManager& files, const char* name, bool preferLocal = true)
    {
        double date = 0;
        bool isShared = false;
        std::string bytes = files.ReadAllBytes(name, preferLocal, date, isShared).value_or("none");
        return bytes + (isShared ? " shared" : "");
    }
};

TEST_F(FilesTest, BackupsTakeThePlaceOfWhatIsLost)
{
    auto& files = Object::Create("files").AddComponent<FileManager_Local>();
    files.SetLocalDocumentsPath(Folder() + "/own");
    files.SetBackupDocumentsPath(Folder() + "/second");
    double date = 0;
    bool isShared = true;
    EXPECT_TRUE(files.WriteAllBytes("a.txt", "one", true, date, isShared));
    EXPECT_FALSE(isShared);
    files.WriteAllBytes("b.dat", "two", true, date, isShared);
    Files::Remove(Folder() + "/own/a.txt");
    EXPECT_EQ(Read(files, "a.txt"), "one");
    Files::Write(Folder() + "/own/b.dat", "new");
    files.RestoreBackupFiles();
    EXPECT_EQ(Read(files, "b.dat"), "new");
    auto list = files.GetFileList("*.txt");
    ASSERT_TRUE(list && list->size() == 1);
    EXPECT_NEAR(list->at(0).date, double(time(nullptr)), 100);
    files.SetBackupDocumentsPath("");
    files.DeleteAllFiles();
    EXPECT_EQ(Read(files, "a.txt"), "none");
}

TEST_F(FilesTest, TheSharedCopyStaysWhenItIsNewer)
{
    auto& files = Object::Create("files").AddComponent<FileManager_CloudDirectory>();
    files.SetLocalDocumentsPath(Folder() + "/own");
    std::string shared = Folder() + "/shared";
    Files::MakeFolder(shared);
    files.SetCloudDocumentsPath(shared);
    double date = 0;
    bool wasShared = false;
    EXPECT_TRUE(files.WriteAllBytes("a", "one", true, date, wasShared));
    EXPECT_TRUE(wasShared);
    EXPECT_EQ(Read(files, "a", false), "one shared");
    double old = date - 100;
    EXPECT_TRUE(files.WriteAllBytes("a", "two", true, old, wasShared));
    EXPECT_FALSE(wasShared);
    EXPECT_EQ(Read(files, "a", false), "one shared");
    EXPECT_EQ(Read(files, "a"), "two");
}

TEST_F(LinksTest, FriendsStandInOrder)
{
    auto isFirst = [](const OnlinePlayer& a, const OnlinePlayer& b) {
        return a.CompareTo(b) < 0 && b.CompareTo(a) > 0;
    };
    EXPECT_TRUE(isFirst({.name = "b", .stars = 10}, {.name = "a", .stars = 9}));
    EXPECT_TRUE(isFirst({.name = "b", .stars = 10, .goldMedals = 3}, {.name = "a", .stars = 10, .goldMedals = 5}));
    EXPECT_TRUE(isFirst({.name = "älter"}, {.name = "Zoe"}));
    EXPECT_TRUE(isFirst({.name = "ann"}, {.name = "Bea"}));
    int answers = 0;
    OnlineLeaderboard board("World", LeaderboardUnits::Point, LeaderboardScope::Global,
                            {[&](OnlineLeaderboard&, OnlineClient::Result) { answers++; }});
    board.Load();
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(board.EntryCount(), 0);
}
