#include "tools/riders/MatchPlayer.h"

#include "engine/content/Content.h"
#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/picture/Screen.h"
#include "engine/system/EnumNames.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Random.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "platform/Device.h"
#include "player/Player.h"
#include "save/SaveGameManager.h"
#include "tools/riders/Matches.h"
#include "tools/riders/Picture.h"
#include "tools/riders/Relay.h"
#include "tools/riders/Rider.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/front/GUIScreen_Launcher.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/missions/Mission_MultiplayerChallengeAttack.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/net/GUIPiece_GamePowerup.h"
#include "ui/net/GUIScreen_GameNetDisconnected.h"
#include "ui/net/GUIScreen_GameNetPodium.h"
#include "ui/net/GUIScreen_GameNetReconnect.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/net/LobbyRows.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePause.h"

#include <csignal>
#include <fstream>
#include <random>
#include <thread>

namespace vantrel {

namespace {

constexpr double FrameLasts = 1.0 / 60;
constexpr int64_t Ahead = 10;
// Seconds after which something must have happened, and what a match may take.
constexpr double Patience = 60;
constexpr double LongestMatch = 1200;
constexpr double StallLasts = 20;
// How long to watch after a trouble, in frames. A player who has lost his line is expected back for half a minute.
constexpr int64_t ShortWatch = 10 * 60, LongWatch = 50 * 60;

template <class T>
bool IsOpen()
{
    return GUIScreen::Get<T>()->IsOpen() && !GUIScreenManager::IsBlocked();
}

void Click(GUIButton& button)
{
    button.OnPress(true);
    button.OnPress(false);
}

ClientBlackboard& Match() { return *NetClient::Instance()->GetClientBlackboard(); }

class Device {
public:
    Device(const MatchTrial& trial, int index, MatchPace& pace, const std::string& folder)
        : m_trial(trial), m_index(index), m_pace(pace), m_file(folder + "/matches")
    {}

    void Play()
    {
        Instantiate(Content::Load<Object>("scenes/Start"));
        Until("title", [] { return GUIScreen::Get<GUIScreen_Title>() && IsOpen<GUIScreen_Title>(); });
        auto* title = GUIScreen::Get<GUIScreen_Title>();
        SaveGameManager::SetLocalPlayerName(MatchPlayers[m_index]);
        ChangeRules();
        Click(*title->versus.button);
        Until("panel for matches", [&] { return title->versus.transition->IsShown(); });
        if (m_trial.isRestless || m_trial.trouble != MatchTrouble::None)
            return Live();
        Click(m_index == 0 ? *title->versus.hostGameButton : *title->versus.chooseGameButton);
        if (m_index > 0)
            HasBadLine() ? JoinThroughRelay() : ChooseHost();
        for (int match = 0; match < m_trial.matches; match++) {
            Begin(m_trial.missions[size_t(match) % m_trial.missions.size()]);
            Ride(match);
        }
        // What is still on its way through a slow relay would be lost with the game.
        if (m_relay) {
            NetClient::Instance()->Disconnect();
            Until("goodbye", [] { return NetClient::Instance()->IsReadyToConnect(); });
        }
        // The host leaves last.
        if (m_index == 0)
            Until("end", [] { return Match().Players().size() == 1; });
    }

private:
    void Until(const char* what, const std::function<bool()>& isSo, double seconds = Patience)
    {
        for (double waited = 0; !isSo(); waited += FrameLasts) {
            if (waited > seconds)
                throw std::runtime_error(Concat(
                    "waited in vain for the ", what, ", on ", GUIScreenManager::CurrentScreen()->Name(),
                    " in a match with ", Match().Players().size(), " that shows ", EnumName(Match().ScreenState())));
            RunFrame();
        }
    }
    void RunFrame()
    {
        m_pace[m_index]++;
        for (int other = 0; other < m_trial.players; other++)
            while (m_pace[other] + Ahead < m_pace[m_index])
                std::this_thread::sleep_for(std::chrono::microseconds(50));
        Time::AdvanceManualClock(FrameLasts);
        IsPictureDue() ? SavePicture() : Frame::Run();
    }

    void ChangeRules()
    {
        for (const Ref<Mission>& mission : MissionManager::Instance()->multiplayerMissions) {
            mission->mustBeOwned = false;
            if (m_trial.maxPoints > 0)
                mission->As<Mission_Multiplayer>()->maxPoints = m_trial.maxPoints;
            if (auto* attack = mission->As<Mission_MultiplayerChallengeAttack>(); attack && m_trial.gameDuration > 0)
                attack->gameDuration = m_trial.gameDuration;
        }
    }

    // By the address, as others may play on this computer, too.
    void ChooseHost()
    {
        GUIElement_HubNetLobbyServer* row = nullptr;
        Until("host", [&] {
            row = GUIScreen::Get<GUIScreen_HubVersus>()->serverList->FindElement<GUIElement_HubNetLobbyServer>(
                [&](auto& one) { return one.Address() == m_trial.address; });
            return row && IsOpen<GUIScreen_HubVersus>();
        });
        Click(*row->button);
    }

    bool HasBadLine() const { return m_trial.hasBadLine && m_index == m_trial.players - 1; }

    void JoinThroughRelay()
    {
        std::string address = m_trial.address;
        address.replace(address.rfind('.'), std::string::npos, ".251");
        m_relay =
            std::make_unique<Relay>(address, m_trial.address, [this] { return double(m_pace[m_index]) * FrameLasts; });
        m_relay->delay = 0.15;
        m_relay->lossChance = 0.05;
        Until("list of hosts",
              [] { return IsOpen<GUIScreen_HubVersus>() && NetClient::Instance()->IsReadyToConnect(); });
        NetClient::Instance()->Connect(address, NetCommType::WiFi);
    }

    void Begin(const std::string& mission)
    {
        auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
        Until("lobby", [&] {
            return IsOpen<GUIScreen_HubVersus>() && lobby->CurrentState() == GUIScreen_HubVersus::State::Lobby;
        });
        if (m_index == 0) {
            Until("players", [&] {
                return std::count_if(Match().Players().begin(), Match().Players().end(), [](const auto& player) {
                           return player->state == BlackboardPlayer::State::Ready;
                       }) == m_trial.players;
            });
            auto* row = lobby->missionList->FindElement<GUIElement_HubNetLobbyMission>(
                [&](auto& one) { return one.GetMission()->MissionId() == mission; });
            if (!row)
                throw std::runtime_error("there is no " + mission);
            Click(*row->button);
            Until("mission", [&] { return Match().MissionName() == mission; });
            // The button below knows of the mission only after another frame.
            RunFrame();
            Until("go", [&] { return !lobby->goButton->IsDisabled(); });
            Click(*lobby->goButton);
        }
        Until("ride", [] {
            return Mission::Instance() && Mission::Instance()->IsMultiplayer() && Mission::Instance()->IsRunning();
        });
    }

    void Ride(int match)
    {
        MatchRecord record{match + 1, Match().MissionName(), 0, "", "-"};
        double start = Time::UnscaledNow();
        bool isLast = m_index == m_trial.players - 1;
        bool isCut = isLast && m_trial.cutsLine, isKilled = isLast && m_trial.killsLast && match == m_trial.matches - 1;
        Ref<Object> rider;
        std::string dare;
        Until(
            "podium",
            [&] {
                if (std::exchange(dare, Match().ChallengeName()) != Match().ChallengeName())
                    DestroyNow(rider);
                if (!rider && Player::Instance())
                    rider = &BeginToRide(match, dare);
                UsePowerup();
                if (m_relay) {
                    double trouble = Time::UnscaledNow() - start - m_trial.secondsToTrouble;
                    m_relay->isStalled = trouble > 0 && trouble < StallLasts;
                }
                if (Time::UnscaledNow() > start + m_trial.secondsToTrouble &&
                    Match().ScreenState() == BlackboardScreenState::Game) {
                    if (isKilled)
                        raise(SIGKILL);
                    if (std::exchange(isCut, false)) {
                        DestroyNow(rider);
                        record.comeback = LoseLine();
                    }
                }
                return IsOpen<GUIScreen_GameNetPodium>();
            },
            LongestMatch);
        record.seconds = Time::UnscaledNow() - start;
        record.result = DescribeResult();
        DestroyNow(rider);
        Write(record);
        if (m_index == 0 && m_trial.matches > 1)
            std::fprintf(stderr, "%d of %d\n", match + 1, m_trial.matches);
        for (int i = 0; i < 300; i++)
            RunFrame();
        Click(*GUIScreen::Get<GUIScreen_GameNetPodium>()->homeButton);
    }

    void Write(const MatchRecord& record) const
    {
        std::ofstream(m_file, std::ios::app) << Concat(record.number, '\n', record.mission, '\n', record.seconds, '\n',
                                                       record.result, '\n', record.comeback, '\n');
    }

    Object& BeginToRide(int match, const std::string& dare = {}) const
    {
        std::vector<std::string_view> riders = Split(m_trial.riders, ',');
        const Skill* skill = FindSkill(riders[size_t(m_index) % riders.size()]);
        Object& rider = Object::Create("Rider");
        rider.AddComponent<Rider>().Begin(Take(dare, *skill),
                                          m_trial.seed + uint32_t(match * Blackboard::MAX_PLAYERS + m_index));
        return rider;
    }

    // As people do: riders who don't care for a dare win fewer points, and their matches last longer than real ones.
    static Skill Take(const std::string& dare, Skill skill)
    {
        auto isOneOf = [&](std::initializer_list<const char*> names) {
            return std::any_of(names.begin(), names.end(),
                               [&](const char* name) { return dare == Concat("GoalVersus", name); });
        };
        if (isOneOf({"NoJump", "Hands"})) {
            skill.kind = Skill::Kind::NeverPresses;
        } else if (isOneOf({"Spins"})) {
            skill.flips = 0;
            skill.keepsSpinning = true;
        } else if (isOneOf({"Flips", "Red", "Burning"})) {
            skill.flips = 1;
            skill.keepsFlipping = true;
        } else if (isOneOf({"NoFall", "NoHead", "Outrun"})) {
            skill.isSober = true;
        }
        return skill;
    }

    // A moment after a crate has brought it, and against the leader.
    void UsePowerup()
    {
        auto& slot = *GUIPiece::Get<GUIPiece_GamePowerup>();
        double now = Time::Now();
        if (slot.CurrentState() != GUIPiece_GamePowerup::PowerupState::Selected)
            m_nextPowerup = now + 1.5;
        if (now < m_nextPowerup || Match().ScreenState() != BlackboardScreenState::Game)
            return;
        m_nextPowerup = now + 1.5;
        auto* leader =
            GUIPiece::Get<GUIPiece_GameNetPoints>()->FindPlayer(Match().GetLeaderUID(NetManager::LocalPlayerUID()));
        if (leader && !leader->IsPowerupTarget())
            Click(*leader->button);
        Click(*slot.powerupButton);
    }

    // Comes back at once, and returns his points before and after.
    std::string LoseLine()
    {
        int before = Match().GetPoints();
        NetClient::Instance()->DebugLoseConnection();
        auto* reconnect = GUIScreen::Get<GUIScreen_GameNetReconnect>();
        Until("question whether to return",
              [&] { return IsOpen<GUIScreen_GameNetReconnect>() && !reconnect->retryButton->IsDisabled(); });
        Click(*reconnect->retryButton);
        Until("line", [] { return NetClient::Instance()->IsConnected(); });
        int after = Match().GetPoints();
        Until("way back", [] { return Player::Instance() && IsOpen<GUIScreen_Game>(); });
        return Concat(MatchPlayers[m_index], " ", before, " -> ", after);
    }

    static std::string DescribeResult()
    {
        std::vector<std::string> players;
        for (const auto& player : Match().Players())
            players.push_back(Concat(player->displayName, " ", player->gamePlacement, ". with ", player->gamePoints,
                                     player->isWinner ? "!" : "", player->IsConnected() ? "" : " (gone)"));
        std::sort(players.begin(), players.end());
        std::string text;
        for (const std::string& player : players)
            text += (text.empty() ? "" : ", ") + player;
        return text;
    }

    std::atomic<int64_t>& MatchNumber() { return m_pace[Blackboard::MAX_PLAYERS]; }
    std::atomic<int64_t>& TroubleFrame() { return m_pace[Blackboard::MAX_PLAYERS + 1]; }
    double Chance(double least, double most) { return std::uniform_real_distribution(least, most)(m_chance); }

    // Whatever happens to him, he finds his way to the others, until all matches are over or the trouble has shown what
    // comes of it.
    void Live()
    {
        m_chance.seed(m_trial.seed * 10 + uint32_t(m_index));
        while (MatchNumber() <= m_trial.matches) {
            RunFrame();
            if (m_trial.trouble != MatchTrouble::None && !MakeTrouble())
                return;
            RideOn();
            if (TroubleFrame() == 0 && Time::UnscaledNow() >= m_nextStep && !GUIScreenManager::IsBlocked()) {
                m_nextStep = Time::UnscaledNow() + 0.5;
                FindWay();
            }
        }
    }

    void RideOn()
    {
        Ref<Mission> mission = Mission::Instance();
        bool rides = mission && mission->IsMultiplayer() && mission->IsRunning() && Player::Instance() &&
                     NetClient::Instance()->IsConnected() && !GUIScreen::Get<GUIScreen_GameNetPodium>()->IsOpen();
        if (!rides) {
            DestroyNow(m_rider);
            return;
        }
        if (!m_rider) {
            m_rider = &BeginToRide(int(MatchNumber()));
            m_wish = m_trial.isRestless && m_index > 0 ? Wish(int(Chance(0, 4))) : Wish::Stay;
            m_wishTime = Time::UnscaledNow() + Chance(1, 60);
        }
        UsePowerup();
        if (m_wish == Wish::Stay || Time::UnscaledNow() < m_wishTime || !IsOpen<GUIScreen_Game>())
            return;
        m_nextStep = Time::UnscaledNow() + Chance(2, 40);
        DestroyNow(m_rider);
        switch (std::exchange(m_wish, Wish::Stay)) {
        case Wish::GoHome: return mission->Abort();
        case Wish::LoseLine: return NetClient::Instance()->DebugLoseConnection();
        default: return mission->Pause();
        }
    }

    // One press further, wherever he is.
    void FindWay()
    {
        auto* title = GUIScreen::Get<GUIScreen_Title>();
        auto* lobby = GUIScreen::Get<GUIScreen_HubVersus>();
        auto* podium = GUIScreen::Get<GUIScreen_GameNetPodium>();
        auto* reconnect = GUIScreen::Get<GUIScreen_GameNetReconnect>();
        auto* notice = GUIScreen::Get<GUIScreen_GameNetDisconnected>();
        auto* pause = GUIScreen::Get<GUIScreen_GamePause>();
        if (title->IsOpen()) {
            if (title->versus.transition->IsShown())
                Click(m_index == 0 ? *title->versus.hostGameButton : *title->versus.chooseGameButton);
            else
                Click(*title->versus.button);
        } else if (lobby->IsOpen()) {
            using State = GUIScreen_HubVersus::State;
            auto* row = lobby->serverList->FindElement<GUIElement_HubNetLobbyServer>(
                [&](auto& one) { return one.Address() == m_trial.address; });
            if (lobby->CurrentState() == State::Discovering && row)
                Click(*row->button);
            else if (lobby->CurrentState() == State::Error)
                lobby->OnBack();
            else if (lobby->CurrentState() == State::Lobby && m_index == 0)
                BeginFromLobby(*lobby);
        } else if (podium->IsOpen()) {
            if (std::exchange(m_seenMatch, int64_t(MatchNumber())) != MatchNumber())
                Write({int(MatchNumber()), Match().MissionName(), Match().GetElapsedMissionTime(), DescribeWinners(),
                       "-"});
            else if (m_trial.trouble == MatchTrouble::None)
                LeavePodium(*podium);
        } else if (reconnect->IsOpen()) {
            Click(*reconnect->retryButton);
        } else if (notice->IsOpen()) {
            Click(*notice->okayButton);
        } else if (pause->IsOpen()) {
            Click(*pause->resumeButton);
        }
    }

    void LeavePodium(GUIScreen_GameNetPodium& podium)
    {
        if (podium.TimeSinceOpen() < 4)
            return;
        if (m_index == 0 && MatchNumber() == m_trial.matches)
            MatchNumber()++;
        Click(*podium.homeButton);
    }

    // The host begins with two or more, no matter who they are.
    void BeginFromLobby(GUIScreen_HubVersus& lobby)
    {
        if (Match().ScreenState() != BlackboardScreenState::Lobby)
            return;
        const std::string& mission = m_trial.missions[size_t(MatchNumber()) % m_trial.missions.size()];
        auto here = std::count_if(Match().Players().begin(), Match().Players().end(),
                                  [](const auto& player) { return player->IsConnected(); });
        if (Match().MissionName() != mission)
            return Match().SetMission(mission);
        // In a trouble all of them have to be there.
        if (lobby.goButton->IsDisabled() || (!m_trial.isRestless && here < m_trial.players))
            return;
        if (m_trial.trouble != MatchTrouble::None && m_trial.troubledScreen == int(BlackboardScreenState::Lobby))
            return;
        if (m_seenMatch == MatchNumber())
            MatchNumber()++;
        Click(*lobby.goButton);
    }

    static std::string DescribeWinners()
    {
        std::vector<std::string> winners;
        for (const auto& player : Match().Players())
            if (player->gamePlacement == 1)
                winners.push_back(Concat(player->displayName, " with ", player->gamePoints));
        std::sort(winners.begin(), winners.end());
        std::string text;
        for (const std::string& winner : winners)
            text += (text.empty() ? "" : ", ") + winner;
        return text;
    }

    // False when there is nothing more to see.
    bool MakeTrouble()
    {
        auto wanted = BlackboardScreenState(m_trial.troubledScreen);
        bool isHostCut = m_trial.trouble == MatchTrouble::Cut && m_trial.troubledPlayer == 0;
        bool isMine = m_index == m_trial.troubledPlayer;
        if (int64_t begin = TroubleFrame()) {
            if (isHostCut && m_index > 0 && !std::exchange(m_isTroubled, true))
                NetClient::Instance()->DebugLoseConnection();
            if (m_pace[m_index] < begin + (isHostCut ? LongWatch : ShortWatch))
                return true;
            Write({1, "-", 0, Concat(GUIScreenManager::CurrentScreen()->Name(), ": ", DescribeResult()), "-"});
            // The others may be some frames behind, and must not see this one leave before they have written down what
            // they see.
            for (int i = 0; i < 60; i++)
                RunFrame();
            return false;
        }
        bool isSo = NetClient::Instance()->IsConnected() && Match().ScreenState() == wanted &&
                    int(Match().Players().size()) == m_trial.players && !GUIScreenManager::IsBlocked();
        if (wanted == BlackboardScreenState::Game)
            isSo = isSo && IsOpen<GUIScreen_Game>();
        m_troubleTime = isSo ? m_troubleTime + FrameLasts : 0;
        if (!isMine || m_troubleTime < 0.3)
            return true;
        TroubleFrame() = int64_t(m_pace[m_index]);
        switch (m_trial.trouble) {
        case MatchTrouble::Kill: raise(SIGKILL); break;
        case MatchTrouble::Close: return false;
        case MatchTrouble::Pause: Mission::Instance()->Pause(); break;
        case MatchTrouble::Cut:
            if (m_index > 0)
                NetClient::Instance()->DebugLoseConnection();
            break;
        case MatchTrouble::None: break;
        }
        return true;
    }

    // A while after each change of the screen, and now and then during the ride: so all devices save the same moments.
    bool IsPictureDue()
    {
        if (m_trial.picture.empty() || !NetClient::Instance())
            return false;
        using State = BlackboardScreenState;
        State state = Match().ScreenState();
        double now = Time::UnscaledNow();
        if (std::exchange(m_seenState, state) != state) {
            m_screens++;
            m_picture = 1;
            m_nextPicture = now + (state == State::Podium ? 5 : state == State::Points ? 2.2 : 1.2);
        }
        if (now < m_nextPicture || state == State::Loading || m_screens == 0)
            return false;
        m_nextPicture = now + (state != State::Game ? 1000 : m_trial.hasBadLine ? 4 : 12);
        return true;
    }

    void SavePicture()
    {
        Image picture = RunFrameForPicture();
        auto number = [](int count) { return Concat(count < 10 ? "0" : "", count); };
        Files::Write(
            Concat(m_trial.picture, "-", number(m_screens), "-", number(m_picture++), "-", m_index + 1, ".png"),
            EncodePng(picture));
    }

    const MatchTrial& m_trial;
    int m_index;
    MatchPace& m_pace;
    std::string m_file;
    BlackboardScreenState m_seenState = BlackboardScreenState::Lobby;
    double m_nextPicture = 0;
    double m_nextPowerup = 0;
    std::unique_ptr<Relay> m_relay;
    // What a restless one does next on his ride, and when.
    enum class Wish { Stay, GoHome, LoseLine, Pause };
    Wish m_wish = Wish::Stay;
    double m_wishTime = 0;
    double m_nextStep = 0;
    std::mt19937 m_chance;
    Ref<Object> m_rider;
    int64_t m_seenMatch = 0;
    double m_troubleTime = 0;
    bool m_isTroubled = false;
    // Changes of the screen so far, and which picture of this one comes next.
    int m_screens = 0;
    int m_picture = 1;
};

} // namespace

void PlayOnDevice(const MatchTrial& trial, int index, MatchPace& pace, const std::string& folder)
{
    static int s_index;
    s_index = index;
    Log::SetTerminal(false);
    Log::AddListener([](Severity severity, std::string_view line) {
        if (severity == Severity::Error)
            std::fprintf(stderr, "%s: %.*s\n", MatchPlayers[s_index], int(line.size()), line.data());
    });
    App::SetHeadless();
    GUIScreen_Launcher::SetBeginsAtTitle(true);
    platform::Device::UseNetworkAddress(trial.address);
    if (!Files::UseDataFolder(folder + "/data"))
        return;
    // Frames are drawn only when pictures of them are saved.
    Screen::DrawWithoutWindow(!trial.picture.empty());
    Game::Begin();
    Screen::DrawWithoutWindow(false);
    Random::Seed(trial.seed);
    try {
        Device(trial, index, pace, folder).Play();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s %s\n", MatchPlayers[index], error.what());
    }
    Game::End();
}

} // namespace vantrel
