// A match from the title to the podium and back into its lobby, in the whole game. The other player is a line of bytes.
#include "core/DataUtils.h"
#include "core/PhysicsManager.h"
#include "engine/content/Content.h"
#include "engine/gui/Interface.h"
#include "engine/gui/Label.h"
#include "engine/gui/Panel.h"
#include "engine/gui/Pictures.h"
#include "engine/input/Input.h"
#include "engine/language/Language.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Screen.h"
#include "engine/sound/AudioMixer.h"
#include "engine/system/Preferences.h"
#include "missions/MissionManager.h"
#include "net/ClientBlackboard.h"
#include "net/NetClient.h"
#include "net/NetDiscovery.h"
#include "net/NetManager.h"
#include "net/NetServer.h"
#include "net/PacketServer.h"
#include "net/ServerBlackboard.h"
#include "net/SpeechBag.h"
#include "net/powerups/GUIPiece_GameNetPowerupLabels.h"
#include "net/powerups/Powerup.h"
#include "net/powerups/PowerupManager.h"
#include "net/powerups/PowerupOwner.h"
#include "platform/Device.h"
#include "platform/Sockets.h"
#include "player/Player.h"
#include "player/PlayerManager.h"
#include "presentation/audio/SoundManager.h"
#include "presentation/camera/MainCamera.h"
#include "scoring/challenges/BasicChallenges.h"
#include "scoring/comments/Comment.h"
#include "scoring/comments/CommentManager.h"
#include "scoring/comments/GUIPiece_Commentator.h"
#include "scoring/stunts/Stunts.h"
#include "tests/net/MatchGame.h"
#include "tests/net/WirePeer.h"
#include "threats/Collectable.h"
#include "threats/Threat.h"
#include "ui/core/GUILabelTheme.h"
#include "ui/core/GUIScreenManager.h"
#include "ui/core/GUIWorldSpaceLabel.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/missions/Mission_MultiplayerChallengeAttack.h"
#include "ui/missions/Mission_MultiplayerPointRush.h"
#include "ui/net/ChallengeScreens.h"
#include "ui/net/GUINotice.h"
#include "ui/net/GUIPiece_GameNetChallenge.h"
#include "ui/net/GUIPiece_GameNetPoints.h"
#include "ui/net/GUIPiece_GamePowerup.h"
#include "ui/net/GUIScreen_GameNetDisconnected.h"
#include "ui/net/GUIScreen_GameNetPodium.h"
#include "ui/net/GUIScreen_GameNetReconnect.h"
#include "ui/net/GUIScreen_HubVersus.h"
#include "ui/net/LobbyRows.h"
#include "ui/run/GUIPiece_GameBooster.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GamePause.h"
#include "world/Location.h"
#include "world/Terrain.h"

#include <chrono>
#include <thread>

using namespace vantrel;

namespace {

constexpr int Mira = 2'000'000;

class VersusTest : public TestGame {
protected:
    using State = GUIScreen_HubVersus::State;
    using Row = GUIElement_HubNetLobbyPlayer;

    VersusTest()
    {
        platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
        Instantiate(Content::Load<Object>("scenes/Start"));
        RunFrames(120);
        lobby = GUIScreen::Get<GUIScreen_HubVersus>();
        auto* title = GUIScreen::Get<GUIScreen_Title>();
        Click(*title->versus.button);
        RunFrames(45);
        Click(*title->versus.hostGameButton);
        EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
        // Until all of the lobby stands in its place.
        RunFrames(90);
    }
    static void Click(GUIButton& button)
    {
        button.OnPress(true);
        button.OnPress(false);
    }
    static void Jump()
    {
        Input::PressKey(Key::Space, true);
        RunFrames(2);
        Input::PressKey(Key::Space, false);
        RunFrames(2);
    }
    // Waits at most this many seconds of the game.
    static bool Until(const std::function<bool()>& condition, int mostSeconds = 60)
    {
        for (int i = 0; i < mostSeconds * 60 && !condition(); i++) {
            RunFrames();
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
        return condition();
    }
    template <class T>
    static bool Shows()
    {
        return Until([] { return GUIScreen::Get<T>()->IsOpen() && !GUIScreenManager::IsBlocked(); });
    }
    // In the run, sideways and up.
    static Vec3 PlaceOfView()
    {
        Vec2 place = MainCamera::Instance()->GetTransform().WorldPosition().XY();
        return Vec3(place - Location::Instance()->AccumulatedOriginOffset());
    }
    static ClientBlackboard& Match() { return *NetClient::Instance()->GetClientBlackboard(); }
    Row& RowAt(int i) const { return *lobby->playerList->GetElementAt<Row>(i); }
    void LetMiraIn()
    {
        mira = std::make_unique<WirePeer>(MatchDevice::OwnAddress());
        mira->Join(Mira, "Mira");
        ASSERT_TRUE(Until([&] { return RowAt(1).PlayerUID() == Mira; }));
    }
    void Say(BlackboardPlayer::State state) { mira->Say(113, 2, Wire().IntArg(Mira).ByteArg(int(state))); }
    // Begins a match, up to where the world loads.
    void Begin(const std::string& mission = "MatchPointHunt")
    {
        LetMiraIn();
        Click(*lobby->missionList
                   ->FindElement<GUIElement_HubNetLobbyMission>(
                       [&](auto& row) { return row.GetMission()->MissionId() == mission; })
                   ->button);
        ASSERT_TRUE(Until([&] { return Match().MissionName() == mission; }));
        Say(BlackboardPlayer::State::Ready);
        ASSERT_TRUE(Until([&] { return !lobby->goButton->IsDisabled(); }));
        Click(*lobby->goButton);
        ASSERT_TRUE(Until([] { return Mission::Instance() && Mission::Instance()->IsRunning(); }));
    }
    void Ride(const std::string& mission = "MatchPointHunt")
    {
        Begin(mission);
        Say(BlackboardPlayer::State::Loaded);
        ASSERT_TRUE(Shows<GUIScreen_Game>());
        ASSERT_TRUE(Until([] { return Player::Instance() != nullptr; }));
    }
    // How far the podium's view moves at most in a frame. Behind the threat there is less slope than the ride would
    // show, and more than the podium does. Until the podium opens its length is `slopeBefore`.
    float LeapOnPodium(float slopeBefore)
    {
        Ride();
        Location::Instance()->SpawnThreat(0);
        Threat& threat = *Threat::Instance();
        threat.SetEnabled(false);
        auto leaveSlope = [&](float length) {
            float end = Player::Instance()->GetTransform().WorldPosition().x;
            while (Terrain::Instance()->IsPositionInBounds(end))
                end--;
            Transform& place = threat.GetTransform();
            place.SetWorldPosition(place.WorldPosition() + Vec3(end + length - threat.GetCameraTarget().x, 0, 0));
        };
        mira->Say(131, 2, Wire().IntArg(Mira).IntArg(Mission::Instance()->As<Mission_Multiplayer>()->maxPoints));
        EXPECT_TRUE(Until([&] {
            leaveSlope(slopeBefore);
            return GUIScreen::Get<GUIScreen_GameNetPodium>()->IsOpen();
        }));
        leaveSlope(30);
        float leap = 0;
        for (int i = 0; i < 180; i++) {
            Vec3 seen = PlaceOfView();
            RunFrames();
            leap = std::max(leap, (PlaceOfView() - seen).Length());
        }
        return leap;
    }

    GUIScreen_HubVersus* lobby;
    std::unique_ptr<WirePeer> mira;
};

} // namespace

TEST_F(VersusTest, TheLobbySaysWhyItDoesNotBeginAndAnybodyCallsItOff)
{
    EXPECT_EQ(lobby->playerList->ElementCount(), 4);
    EXPECT_GT(Distance(RowAt(0).GetTransform().Position(), RowAt(1).GetTransform().Position()), 50);
    EXPECT_TRUE(RowAt(0).IsLocalPlayer());
    EXPECT_EQ(RowAt(1).PlayerUID(), 0);
    EXPECT_EQ(Match().MissionName(), "MatchSnowDares");
    Click(*lobby->goButton);
    EXPECT_EQ(lobby->goButtonMessageLabel->GetText(), Language::Translate("MP_NOT_ENOUGH_PLAYERS"));
    // The host is told how others find him until the first one has.
    EXPECT_TRUE(lobby->inviteTransition->IsShown());
    EXPECT_FALSE(lobby->gameCodeCornerTransition->IsShowing());
    EXPECT_EQ(lobby->inviteCodeLabel->GetText(), NetServer::Instance()->GameCode());
    LetMiraIn();
    EXPECT_FALSE(lobby->inviteTransition->IsShowing());
    EXPECT_TRUE(lobby->gameCodeCornerTransition->IsShowing());
    EXPECT_EQ(lobby->gameCodeLabel->GetText(), NetServer::Instance()->GameCode());
    EXPECT_TRUE(RowAt(1).waitingObject->IsActive());
    Click(*lobby->goButton);
    EXPECT_EQ(lobby->goButtonMessageLabel->GetText(), Language::Translate("MP_NOT_ALL_READY"));
    Say(BlackboardPlayer::State::Ready);
    ASSERT_TRUE(Until([&] { return !lobby->goButton->IsDisabled(); }));
    // When nothing stands in the way any more the line tells what the match is about.
    EXPECT_EQ(lobby->goButtonMessageLabel->GetText(),
              MissionManager::Instance()->multiplayerMissions[0]->Description());
    // The key that jumps presses here, as everywhere.
    Interface::Select(&lobby->goButton->GetObject());
    Jump();
    ASSERT_TRUE(Until([&] { return Match().ScreenState() == BlackboardScreenState::Countdown; }, 2));
    // A second press, because both have pressed at once, doesn't call it off.
    RunFrames(20);
    Click(*lobby->goButton);
    EXPECT_TRUE(lobby->goButton->IsSelected());
    ASSERT_TRUE(Until([&] { return lobby->countdownLabel->GetText() == "2"; }, 3));
    mira->Say(122, 1, Wire().IntArg(Mira));
    ASSERT_TRUE(Until([&] { return !lobby->goButton->IsSelected(); }));
    RunFrames(240);
    EXPECT_EQ(lobby->CurrentState(), State::Lobby);
    EXPECT_EQ(Match().ScreenState(), BlackboardScreenState::Lobby);

    // Mira's head goes down before her place is free.
    mira->Say(101, 1, Wire().IntArg(Mira));
    mira.reset();
    ASSERT_TRUE(Until([&] { return !Match().FindPlayerByUID(Mira); }));
    EXPECT_EQ(RowAt(1).PlayerUID(), Mira);
    // Should she come back before that, her head comes up again.
    ServerBlackboard& host = *NetServer::Instance()->GetServerBlackboard();
    host.AddPlayer(Mira);
    host.SetPlayerConnectionState(Mira, BlackboardPlayer::ConnectionState::Connected);
    EXPECT_TRUE(Until([&] { return RowAt(1).headTransition->IsShown(); }, 2));
    host.SetPlayerConnectionState(Mira, BlackboardPlayer::ConnectionState::ManualQuit);
    host.RemovePlayer(Mira);
    EXPECT_TRUE(Until([&] { return RowAt(1).PlayerUID() == 0; }, 2));
    EXPECT_TRUE(lobby->inviteTransition->IsShowing());
}

TEST_F(VersusTest, WithNobodyToJoinHeCanInvite)
{
    lobby->OnBack();
    ASSERT_TRUE(Until([] { return !GUIScreenManager::IsBlocked(); }));
    ASSERT_TRUE(Until([] { return NetServer::Instance()->State() == NetServer::NetState::None; }));
    lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::AutoJoin);
    GUIScreenManager::PushScreen<GUIScreen_HubVersus>();
    // Others may play on this network, and must not be heard here.
    NetDiscovery::Instance()->GetObject().SetActive(false);
    RunFrames(60);
    EXPECT_FALSE(lobby->chooseGameTransition->IsShowing());
    ASSERT_TRUE(Until([&] { return lobby->chooseGameTransition->IsShown(); }, 6));
    NetDiscovery::Instance()->GetObject().SetActive(true);
    // A look at the help that ends at once doesn't end the search.
    Click(*lobby->helpButton);
    lobby->OnBack();
    RunFrames(3);
    EXPECT_EQ(NetDiscovery::Instance()->GetState(), NetDiscovery::State::Running);
    Click(*lobby->hostGameButton);
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
}

TEST_F(VersusTest, ThoseWhoInviteAreListedFromTheTopEachTime)
{
    for (int time = 0; time < 3; time++) {
        lobby->OnBack();
        ASSERT_TRUE(Until([] { return !GUIScreenManager::IsBlocked() && NetClient::Instance()->IsReadyToConnect(); }));
        lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::Choose);
        GUIScreenManager::PushScreen<GUIScreen_HubVersus>();
        NetDiscovery& discovery = *NetDiscovery::Instance();
        ASSERT_TRUE(Until([&] { return discovery.GetState() == NetDiscovery::State::Running; }));
        discovery.ServerList.push_back(std::make_shared<NetDiscoveryServer>());
        ASSERT_TRUE(Until([&] { return lobby->serverListTransition->IsShown(); }));
        auto* first = lobby->serverList->GetElementAt<GUIElement_HubNetLobbyServer>(0);
        auto* view = first->GetComponentInParents<ScrollView>();
        float height = view->GetTransform().FromWorld(first->GetTransform().WorldPosition()).y;
        EXPECT_GT(height, view->ClipOffset().y + view->clipSize.y / 4);
    }
}

TEST_F(VersusTest, APointHuntEndsOnThePodiumAndLeadsBackToTheLobby)
{
    // A match begins for all, whatever window the host looks at.
    App::SetFocus(false);
    Ride();
    App::SetFocus(true);
    auto& hunt = *Mission::Instance()->As<Mission_MultiplayerPointRush>();
    auto points = [] { return Match().GetPoints(); };
    auto& point = Object::Create("Point").AddComponent<Collectable_Point>();
    for (int i = 0; i < hunt.pointsLostOnTumble + 2; i++)
        Collectable_Point::OnCollectPoint.Raise(point);
    EXPECT_TRUE(Until([&] { return points() == hunt.pointsLostOnTumble + 2; }));

    // All stand still while one player has paused.
    mira->Say(180, 3, Wire().BoolArg(true).IntArg(Mira).ByteArg(2));
    EXPECT_TRUE(Shows<GUIScreen_GamePause>());
    mira->Say(180, 3, Wire().BoolArg(false).IntArg(Mira).ByteArg(2));
    EXPECT_TRUE(Shows<GUIScreen_Game>());

    mira->Say(131, 2, Wire().IntArg(Mira).IntArg(hunt.maxPoints));
    ASSERT_TRUE(Shows<GUIScreen_GameNetPodium>());
    EXPECT_TRUE(SoundManager::Instance()->IsPlayingSting());
    auto* podium = GUIScreen::Get<GUIScreen_GameNetPodium>();
    auto* winner = podium->playerPlacementList->GetElementAt<GUIElement_GameNetPodiumPlacement>(0);
    EXPECT_EQ(podium->playerPlacementList->ElementCount(), 2);
    EXPECT_EQ(winner->nameLabel->GetText(), "Mira");
    EXPECT_EQ(winner->Placement(), 1);
    EXPECT_FALSE(GUIPiece::Get<GUIPiece_GameNetPoints>()->IsShowing());
    // A powerup that Mira uses in the last moment doesn't turn the podium's picture over.
    mira->Say(140, 2, Wire().IntArg(Mira).TextArg("Powerup_Flip"));
    mira->Say(141, 2, Wire().IntArg(Mira).IntArg(0));
    RunFrames(30);
    EXPECT_FALSE(MainCamera::Instance()->FlipVertical());

    // The podium doesn't show how long the hero may still sit on a sled.
    Player& hero = *Player::Instance();
    Vec3 seen = PlaceOfView();
    hero.Mount(Content::Load<Player>("player/HeroOnSled"), hero.GetTransform().WorldPosition() + Vec3(12, 4, 0), {},
               false, {20, 0}, nullptr, true);
    RunFrames();
    EXPECT_LT((PlaceOfView() - seen).Length(), 4);
    EXPECT_TRUE(Player::Instance()->HasTimeToLive());
    EXPECT_FALSE(GUIPiece::Get<GUIPiece_GameBooster>()->IsShowing());

    // A press that was meant for a jump doesn't leave the podium.
    Jump();
    EXPECT_TRUE(Shows<GUIScreen_GameNetPodium>());
    RunFrames(300);
    Jump();
    RunFrames(20);
    EXPECT_GT(MainCamera::Instance()->GetCamera().WorldToViewport(Player::Instance()->LookAtPos()).y, 0.2f)
        << "the view leaves him before it is covered";
    ASSERT_TRUE(Until([&] { return lobby->IsOpen(); }));
    RunFrames(2);
    EXPECT_GT(SoundManager::Instance()->GetCurrentMusicLayer()->TimeSamples(), AudioSamples::Rate / 4)
        << "the lobby's tune began on the podium, and not once more";
    ASSERT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
    EXPECT_FALSE(SoundManager::Instance()->IsPlayingSting());
    EXPECT_EQ(RowAt(1).PlayerUID(), Mira);
    EXPECT_EQ(Match().ScreenState(), BlackboardScreenState::Lobby);
    // Behind the lobby the title's own world is back, which doesn't push the lobby away.
    RunFrames(300);
    EXPECT_TRUE(lobby->IsOpen());
    EXPECT_FALSE(Mission::Instance()->IsMultiplayer());
    EXPECT_EQ(SoundManager::Instance()->GetCurrentMusicLayer()->GetClip(), lobby->music->clip.Get());
}

TEST_F(VersusTest, ThePodiumDoesNotLeapBackToWhatIsFarBehind) { EXPECT_LT(LeapOnPodium(30), 4); }

TEST_F(VersusTest, ThePodiumDoesNotLeapBackToWhatFallsBehindAsItOpens) { EXPECT_LT(LeapOnPodium(60), 4); }

TEST_F(VersusTest, ThePodiumsSheetDoesNotHideAHeroPulledByReindeer)
{
    Ride();
    mira->Say(131, 2, Wire().IntArg(Mira).IntArg(Mission::Instance()->As<Mission_Multiplayer>()->maxPoints));
    ASSERT_TRUE(Shows<GUIScreen_GameNetPodium>());
    RunFrames(120);
    Player& hero = *Player::Instance();
    ASSERT_TRUE(hero.TryFollow(Content::Load<Player>("player/ReindeerTeam"), hero.GetTransform()));
    RunFrames(75);
    ASSERT_EQ(Player::Instance()->Followers().size(), 1u);
    EXPECT_NEAR(MainCamera::Instance()->GetCamera().WorldToViewport(Player::Instance()->LookAtPos()).x, 0.5f, 0.05f);
}

TEST_F(VersusTest, JumpingOnPressesNothingThatTheOthersBringUp)
{
    Ride();
    // He goes on jumping for two seconds, by key, pad or thumb.
    auto jumpOn = [](const std::function<void(bool)>& press) {
        for (int frame = 0; frame < 120; frame++) {
            if (frame % 20 == 0 || frame % 20 == 5)
                press(frame % 20 == 0);
            RunFrames();
        }
    };
    auto byKey = [](bool isDown) { Input::PressKey(Key::Space, isDown); };
    auto byPad = [](bool isDown) { Input::PressPadButton(0, isDown); };
    auto byThumb = [](bool isDown) {
        if (isDown)
            Input::BeginTouch(1,
                              GUIButton::GetCenter(GUIScreen::Get<GUIScreen_GamePause>()->resumeButton->GetObject()));
        else
            Input::EndTouch(1);
    };
    auto setPaused = [&](bool isPaused) { mira->Say(180, 3, Wire().BoolArg(isPaused).IntArg(Mira).ByteArg(2)); };
    for (const std::function<void(bool)>& hand : {std::function<void(bool)>(byKey), {byPad}, {byThumb}}) {
        setPaused(true);
        ASSERT_TRUE(Until([] { return GUIScreen::Get<GUIScreen_GamePause>()->IsOpen(); }));
        jumpOn(hand);
        EXPECT_TRUE(GUIScreen::Get<GUIScreen_GamePause>()->IsOpen());
        setPaused(false);
        ASSERT_TRUE(Shows<GUIScreen_Game>());
    }
    mira->Say(131, 2, Wire().IntArg(Mira).IntArg(Mission::Instance()->As<Mission_Multiplayer>()->maxPoints));
    ASSERT_TRUE(Until([] { return GUIScreen::Get<GUIScreen_GameNetPodium>()->IsOpen(); }));
    jumpOn(byPad);
    EXPECT_TRUE(GUIScreen::Get<GUIScreen_GameNetPodium>()->IsOpen());
}

TEST_F(VersusTest, APlayerWhoPausesSaysWhyAndTheOthersAnswer)
{
    Ride();
    GUIScreen_GamePause& pause = *GUIScreen::Get<GUIScreen_GamePause>();
    pause.speechOnBored->chanceToSpeak = 1;
    std::vector<std::string> said;
    NetClient::Instance()->BlackboardMessageReceived.Add([&](BlackboardMessage& message) {
        if (message.type == BlackboardMessageType::Speech)
            said.push_back(message.dataString);
    });
    auto isAnswer = [&](const std::string& line) { return Contains(pause.speechOnBored->speechLines, line); };
    Mission::Instance()->Pause();
    ASSERT_TRUE(Shows<GUIScreen_GamePause>());
    RunFrames(30);
    ASSERT_EQ(said.size(), 1u);
    EXPECT_FALSE(isAnswer(said[0]));
    EXPECT_GT(GUIPiece::Get<GUIPiece_GameNetPoints>()->GetComponent<Panel>()->depth, pause.GetComponent<Panel>()->depth)
        << "his bubble lies under the shade";
    Mission::Instance()->Resume();
    ASSERT_TRUE(Shows<GUIScreen_Game>());
    mira->Say(180, 3, Wire().BoolArg(true).IntArg(Mira).ByteArg(2));
    ASSERT_TRUE(Shows<GUIScreen_GamePause>());
    RunFrames(30);
    ASSERT_EQ(said.size(), 2u);
    EXPECT_TRUE(isAnswer(said[1]));
}

TEST_F(VersusTest, DaresGivePointsUntilTheLastOneIsToGetAway)
{
    ListUtils::FindByName(MissionManager::Instance()->multiplayerMissions, "MatchSnowDares")->challenges = {
        Content::Load<Challenge>("challenges/versus/GoalVersusFlips")};
    Ride("MatchSnowDares");
    auto& attack = *Mission::Instance()->As<Mission_MultiplayerChallengeAttack>();
    auto& banner = *GUIPiece::Get<GUIPiece_GameNetChallenge>();
    auto& rows = *GUIPiece::Get<GUIPiece_GameNetPoints>();
    auto& mine = *rows.FindPlayer(NetManager::LocalPlayerUID());
    auto litMarks = [](const GUIElement_GameNetPlayerPoints& row) {
        int count = 0;
        row.pointList->ForEachElement<GUIElement_CommonToggleSprite>([&](auto& mark) { count += mark.IsToggled(); });
        return count;
    };
    // Both players have the same face, and are told apart by their colours.
    EXPECT_NE(mine.backSprite->GetColor(), rows.FindPlayer(Mira)->backSprite->GetColor());
    // The ride stands still until all have read what to do.
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeIntro>());
    EXPECT_TRUE(Until([] { return Time::Scale() == 0; }, 2));
    auto* flips = attack.GetComponentInChildren<Challenge_Count>(true);
    ASSERT_TRUE(flips);
    // Nor does a flip count until then.
    Stunt_Backflip::OnBackflipLanded.Raise(1, "");
    EXPECT_EQ(banner.descriptionText->GetText(), flips->Description());
    EXPECT_EQ(banner.countToggleList->ElementCount(), flips->countRequirements.count);
    ASSERT_TRUE(Shows<GUIScreen_Game>());
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_EQ(flips->Count(), 0);
    Stunt_Backflip::OnBackflipLanded.Raise(1, "");
    EXPECT_EQ(flips->Count(), 1);
    // The mark on the left, which is the list's last, stands for the first flip.
    GUIElementList& marks = *banner.countToggleList;
    auto isLit = [&](int i) { return marks.GetElementAt<GUIElement_CommonToggleSprite>(i)->IsToggled(); };
    EXPECT_TRUE(Until([&] { return isLit(marks.ElementCount() - 1); }, 1));
    EXPECT_FALSE(isLit(0));

    // With two players the first to finish ends the dare, and the other is last.
    flips->Complete();
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeResult>());
    EXPECT_TRUE(mine.tickSprite->GetObject().IsActive());
    EXPECT_TRUE(rows.FindPlayer(Mira)->crossSprite->GetObject().IsActive());
    EXPECT_TRUE(Until([&] { return mine.IsShowingAddedPoints() && rows.FindPlayer(Mira)->IsShowingAddedPoints(); }, 3));
    EXPECT_EQ(mine.addedPointsLabel->GetText(), "+1");
    EXPECT_EQ(rows.FindPlayer(Mira)->addedPointsLabel->GetText(), "-1");
    EXPECT_EQ(litMarks(mine), attack.startingPoints + 1);
    // There is only this one dare, so it follows itself and begins anew. The players' names stay from one to the other.
    ASSERT_TRUE(Until([] { return GUIScreen::Get<GUIScreen_GameNetChallengeIntro>()->IsOpen(); }));
    EXPECT_EQ(rows.nameTransition->GetTransform().Position(), *rows.nameTransition->showPos);
    RunFrames(2);
    EXPECT_TRUE(banner.completeDescriptionTextTheme->MatchesLabel(*banner.descriptionText)) << "done until it goes";
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeIntro>());
    EXPECT_EQ(Match().GetPoints(), attack.startingPoints + 1);
    ASSERT_TRUE(Shows<GUIScreen_Game>());
    flips = attack.GetComponentInChildren<Challenge_Count>();
    ASSERT_TRUE(flips);
    EXPECT_EQ(flips->Count(), 0);
    flips->Complete();
    attack.gameDuration = 0;
    ASSERT_TRUE(Until([&] { return Match().ChallengeIsFinal(); }, 20));
    EXPECT_EQ(Match().GetPoints(), attack.startingPoints + 2);

    ASSERT_TRUE(Shows<GUIScreen_Game>());
    ASSERT_TRUE(Threat::Instance());
    float lead =
        Player::Instance()->GetTransform().WorldPosition().x - Threat::Instance()->GetTransform().WorldPosition().x;
    EXPECT_NEAR(lead, -attack.finalChallengeThreatOffset, 20);
    // A hero who stands still is caught, and the match goes on until the other one is, too.
    int caught = 0;
    Mission::PlayerKilled.Add([&] { caught++; });
    float leap = 0;
    auto watch = [&leap, seen = PlaceOfView()]() mutable {
        leap = std::max(leap, (PlaceOfView() - seen).Length());
        seen = PlaceOfView();
    };
    ASSERT_TRUE(Until([&] {
        watch();
        if (Player* player = Player::Instance())
            player->GetActor().SetVelocity({});
        return Match().GetLocalPlayer().isDead;
    }));
    for (int i = 0; i < 120; i++) {
        RunFrames();
        watch();
    }
    EXPECT_LT(leap, 3) << "the view glides from him to what has taken him";
    EXPECT_EQ(Match().ScreenState(), BlackboardScreenState::Game);
    // What has buried him isn't loud while he waits for that.
    float loudness = 0;
    ASSERT_TRUE(Content::Load<AudioMixer>("sounds/Mixer")->GetFloat("WorldVolume", loudness));
    EXPECT_LT(loudness, -9);
    // Nor does a crate that he is pushed into bring him anything.
    Instantiate(Content::Load<Object>("collectables/Powerup"))
        ->GetComponent<Collectable>()
        ->Collect(*Player::Instance());
    EXPECT_EQ(GUIPiece::Get<GUIPiece_GamePowerup>()->CurrentState(), GUIPiece_GamePowerup::PowerupState::Empty);
    mira->Say(130, 2, Wire().IntArg(Mira).TextArg(Match().ChallengeName()));
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeResult>());
    EXPECT_EQ(caught, 1);
    // The threat is far behind him by now, where the slope is gone.
    Transform& chaser = Threat::Instance()->GetTransform();
    chaser.SetWorldPosition(chaser.WorldPosition() - Vec3(1000, 0, 0));
    ASSERT_TRUE(Shows<GUIScreen_GameNetPodium>());
    EXPECT_EQ(Match().GetLocalPlayer().gamePlacement, 1);
    EXPECT_FALSE(banner.IsShowing());
    RunFrames(150);
    EXPECT_TRUE(PhysicsManager::Instance()->GetGroundHeight(MainCamera::Instance()->GetTransform().WorldPosition().x));
}

TEST_F(VersusTest, WhatIsDoneAfterADareIsLostNoLongerShows)
{
    ListUtils::FindByName(MissionManager::Instance()->multiplayerMissions, "MatchSnowDares")->challenges = {
        Content::Load<Challenge>("challenges/versus/GoalVersusFlips")};
    Ride("MatchSnowDares");
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeIntro>());
    ASSERT_TRUE(Shows<GUIScreen_Game>());
    mira->Say(130, 2, Wire().IntArg(Mira).TextArg(Match().ChallengeName()));
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeResult>());
    Stunt_Backflip::OnBackflipLanded.Raise(1, "");
    RunFrames(2);
    GUIPiece_GameNetChallenge::Banner().countToggleList->ForEachElement<GUIElement_CommonToggleSprite>(
        [](auto& mark) { EXPECT_FALSE(mark.IsToggled()); });
}

TEST_F(VersusTest, APauseAsADareOrItsResultComesUpBeginsAfterIt)
{
    ListUtils::FindByName(MissionManager::Instance()->multiplayerMissions, "MatchSnowDares")->challenges = {
        Content::Load<Challenge>("challenges/versus/GoalVersusFlips")};
    Ride("MatchSnowDares");
    auto pause = [&] {
        mira->Say(180, 3, Wire().BoolArg(true).IntArg(Mira).ByteArg(2));
        ASSERT_TRUE(Shows<GUIScreen_GamePause>());
        RunFrames(90);
        EXPECT_FALSE(GUIPiece_GameNetChallenge::Banner().closeUpTransition->IsShowing()) << "it lies on the menu";
        // Anybody can end the pause.
        Click(*GUIScreen::Get<GUIScreen_GamePause>()->resumeButton);
        ASSERT_TRUE(Shows<GUIScreen_Game>());
        EXPECT_EQ(Time::Scale(), 1);
    };
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeIntro>());
    pause();
    auto* flips = Mission::Instance()->GetComponentInChildren<Challenge_Count>();
    ASSERT_TRUE(flips);
    flips->Complete();
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeResult>());
    pause();
}

TEST_F(VersusTest, ANewcomerToAPausedMatchWaitsWithTheOthers)
{
    Begin();
    // The others ride already, and have paused. This player may hear nothing more of them until they ride on.
    ASSERT_TRUE(Until([] {
        return Match().GetLocalPlayer().state == BlackboardPlayer::State::Loaded && !GUIScreenManager::IsBlocked();
    }));
    ServerBlackboard& host = *NetServer::Instance()->GetServerBlackboard();
    host.SetIsPaused(true, Mira, NetPauseReason::UserInput);
    host.SetScreenState(BlackboardScreenState::Pause);
    ASSERT_TRUE(Until([] { return GUIScreen::Get<GUIScreen_GamePause>()->IsOpen(); }, 2));
    ASSERT_TRUE(Shows<GUIScreen_GamePause>());
    Click(*GUIScreen::Get<GUIScreen_GamePause>()->resumeButton);
    ASSERT_TRUE(Shows<GUIScreen_Game>());
    EXPECT_TRUE(Until([] { return Player::Instance() != nullptr; }, 5));
}

TEST_F(VersusTest, APlayerWhoHeardNothingOfTheEndFollowsTheOthersIntoTheLobby)
{
    Ride("MatchSnowDares");
    ServerBlackboard& host = *NetServer::Instance()->GetServerBlackboard();
    host.SetScreenState(BlackboardScreenState::Points);
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeResult>());
    // After a time without a word this player hears of the podium and the lobby at once.
    host.SetScreenState(BlackboardScreenState::Podium);
    host.SetScreenState(BlackboardScreenState::Lobby);
    ASSERT_TRUE(Shows<GUIScreen_HubVersus>());
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(VersusTest, ALatecomerFindsTheOthersInTheLobby)
{
    Begin();
    ASSERT_TRUE(Until([] {
        return Match().GetLocalPlayer().state == BlackboardPlayer::State::Loaded && !GUIScreenManager::IsBlocked();
    }));
    NetServer::Instance()->GetServerBlackboard()->SetScreenState(BlackboardScreenState::Lobby);
    ASSERT_TRUE(Shows<GUIScreen_HubVersus>());
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
}

TEST_F(VersusTest, APlayerWhoComesInAsADareEndsSeesHimselfMeanwhile)
{
    // The camera still knows his last ride, which has ended far down.
    using Type = PlayerManager::PlayerType;
    PlayerManager::SpawnPlayer(PlayerManager::GetHeroPrefab(), Type::Human_Local, {0, -300, 0}, {});
    CameraTarget last;
    GUIScreen::Get<GUIScreen_Game>()->UpdateCameraTarget(1, 1, {}, last);
    PlayerManager::RemovePlayer(Type::Human_Local);
    Begin("MatchSnowDares");
    ASSERT_TRUE(Until([] {
        return Match().GetLocalPlayer().state == BlackboardPlayer::State::Loaded && !GUIScreenManager::IsBlocked();
    }));
    NetServer::Instance()->GetServerBlackboard()->SetScreenState(BlackboardScreenState::Points);
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeResult>());
    ASSERT_TRUE(Until([] { return Player::Instance() != nullptr; }, 1));
    RunFrames(60);
    EXPECT_TRUE(GUIScreen::Get<GUIScreen_GameNetChallengeResult>()->IsOpen());
    Vec3 hero = MainCamera::Instance()->GetCamera().WorldToViewport(Player::Instance()->LookAtPos());
    EXPECT_NEAR(hero.y, 0.5f, 0.2f);
}

TEST_F(VersusTest, HeMayLeaveARowOfCoinsBeforeTheyAreForbidden)
{
    ListUtils::FindByName(MissionManager::Instance()->multiplayerMissions, "MatchSnowDares")->challenges = {
        Content::Load<Challenge>("challenges/versus/GoalVersusNoCoin")};
    Ride("MatchSnowDares");
    ASSERT_TRUE(Shows<GUIScreen_GameNetChallengeIntro>());
    ASSERT_TRUE(Shows<GUIScreen_Game>());
    auto* coins = Mission::Instance()->GetComponentInChildren<Challenge_Count>(true);
    ASSERT_TRUE(coins);
    auto collect = [] {
        Instantiate(Content::Load<Object>("collectables/Coin"))
            ->GetComponent<Collectable>()
            ->Collect(*Player::Instance());
    };
    collect();
    EXPECT_EQ(coins->Count(), 0);
    RunFrames(120);
    collect();
    EXPECT_EQ(coins->Count(), 1);
}

TEST_F(VersusTest, StickingInTheSnowFailsTheDareNotToFall)
{
    Ride();
    for (Player::DamageFlags damage : {Player::Piledrive, Player::NoDamageFlags}) {
        ASSERT_TRUE(Until([] { return Player::Instance()->category == "hero"; }));
        auto& falls = *Instantiate(Content::Load<Challenge_Count>("challenges/versus/GoalVersusNoFall"));
        Player::Instance()->TakeDamage(Player::IgnoreInvulnerability | damage);
        EXPECT_EQ(falls.Count(), 1) << Player::Instance()->category;
    }
}

TEST_F(VersusTest, WhatACrateBringsIsHeldUntilItFliesToTheChosenPlayer)
{
    Ride();
    using Slot = GUIPiece_GamePowerup::PowerupState;
    auto& slot = *GUIPiece::Get<GUIPiece_GamePowerup>();
    auto& players = *GUIPiece::Get<GUIPiece_GameNetPoints>();
    auto& victim = *players.FindPlayer(Mira);
    Powerup* snowball = PowerupManager::FindPowerup("Powerup_Snowball");
    PowerupManager::Instance()->SetPowerupList({snowball});
    auto openCrate = [] {
        Instantiate(Content::Load<Object>("collectables/Powerup"))
            ->GetComponent<Collectable>()
            ->Collect(*Player::Instance());
    };
    openCrate();
    EXPECT_EQ(slot.CurrentState(), Slot::Tweening);
    ASSERT_TRUE(Until([&] { return slot.CurrentState() == Slot::Selected; }, 5));
    EXPECT_TRUE(Until([&] { return Match().GetPowerup() == snowball; }, 1));
    // There is no room for what a second crate brings.
    openCrate();
    EXPECT_EQ(slot.CurrentState(), Slot::Selected);
    // A press on somebody aims at him, a second one lets him go. Nobody aims at himself.
    for (auto [uid, chosen] : {std::pair(NetManager::LocalPlayerUID(), 0), {Mira, Mira}, {Mira, 0}, {Mira, Mira}}) {
        Click(*players.FindPlayer(uid)->button);
        EXPECT_EQ(players.PowerupTargetPlayerUID(), chosen);
    }
    // Nobody is hit while the match is paused. When it goes on the button answers at once, though the screens still
    // change.
    mira->Say(180, 3, Wire().BoolArg(true).IntArg(Mira).ByteArg(2));
    ASSERT_TRUE(Shows<GUIScreen_GamePause>());
    slot.UsePowerup();
    EXPECT_EQ(slot.CurrentState(), Slot::Selected);
    mira->Say(180, 3, Wire().BoolArg(false).IntArg(Mira).ByteArg(2));
    ASSERT_TRUE(Until([] { return GUIScreen::Get<GUIScreen_Game>()->IsOpen(); }));
    RunFrames(20);
    EXPECT_TRUE(GUIScreenManager::IsBlocked());
    Input::BeginTouch(1, GUIButton::GetCenter(slot.powerupButton->GetObject()));
    RunFrames();
    Input::EndTouch(1);
    EXPECT_EQ(slot.CurrentState(), Slot::Used);
    EXPECT_EQ(players.PowerupTargetPlayerUID(), 0);
    EXPECT_EQ(victim.powerupReceivedSprite->SpriteName(), snowball->iconName);
    EXPECT_TRUE(victim.powerupReceivedSprite->GetObject().IsActive());
    auto& mailbox = NetServer::Instance()->GetServerBlackboard()->FindPlayerByUID(Mira)->messages;
    EXPECT_TRUE(std::any_of(mailbox.begin(), mailbox.end(), [](const auto& message) {
        return message->type == BlackboardMessageType::ApplyPowerup && message->dataInt == NetManager::LocalPlayerUID();
    }));
    EXPECT_TRUE(Until([&] { return !Match().GetPowerup(); }, 1));
    RunFrames(90);
    EXPECT_LT(victim.powerupReceivedSprite->GetTransform().Scale().x, 0.02f);

    // A player who has paused and left has no name any more.
    mira->Say(180, 3, Wire().BoolArg(true).IntArg(Mira).ByteArg(2));
    ASSERT_TRUE(Shows<GUIScreen_GamePause>());
    ServerBlackboard& host = *NetServer::Instance()->GetServerBlackboard();
    auto sendHome = [&](int uid) {
        host.SetPlayerConnectionState(uid, BlackboardPlayer::ConnectionState::ManualQuit);
        host.RemovePlayer(uid);
    };
    constexpr int Otto = Mira + 1;
    host.AddPlayer(Otto);
    host.SetPlayerConnectionState(Otto, BlackboardPlayer::ConnectionState::Connected);
    sendHome(Mira);
    const Label& reason = *GUIScreen::Get<GUIScreen_GamePause>()->pausedByLabel;
    EXPECT_TRUE(Until([&] { return reason.GetText() == Language::Translate("MP_PAUSED_AND_LEFT"); }, 5));
    // When nobody else is left he doesn't ride on, but has won.
    sendHome(Otto);
    EXPECT_TRUE(Shows<GUIScreen_GameNetPodium>());
    EXPECT_TRUE(Match().GetLocalPlayer().isWinner);
}

TEST_F(VersusTest, NoticesHideNeitherTheHeroNorWhatACrateHasBrought)
{
    Ride();
    auto& slot = *GUIPiece::Get<GUIPiece_GamePowerup>();
    slot.transition->SnapShow();
    GUINotice::Notify("Connection", "MP_SILENCE");
    RunFrames(30);
    const Object& notice = GUINotice::Instance()->transition->GetObject();
    int hidden = 0;
    for (int frame = 0; frame < 120; frame++) {
        RunFrames();
        Vec3 hero = Player::Instance()->GetTransform().WorldPosition();
        hidden += Interface::AreaOf(notice)->Contains(MainCamera::Instance()->GetCamera().WorldToScreen(hero).XY());
    }
    EXPECT_EQ(hidden, 0);
    EXPECT_GT(Interface::AreaOf(notice)->x, Interface::AreaOf(slot.powerupButton->GetObject())->Right());
}

TEST_F(VersusTest, TwoWhoSendSomethingAtOnceAreBothNamed)
{
    Ride();
    auto& labels = *GUIPiece::Get<GUIPiece_GameNetPowerupLabels>();
    auto& badger = *GUIPiece::Get<GUIPiece_Commentator>();
    CommentMessage message;
    Term::FromText("TALK_LINE_3", message.text);
    badger.ShowMessage(message);
    RunFrames(60);
    auto areaOf = [](const Component& one) { return *Interface::AreaOf(one.GetObject()); };
    // In the sky and on the ground, both still beyond the picture.
    for (float height : {20, -500}) {
        Object& sent = Object::Create("Sent");
        sent.GetTransform().SetWorldPosition(Player::Instance()->GetTransform().WorldPosition() + Vec3(200, height, 0));
        auto& first = labels.AddLabel("", "Mira", "", sent, {});
        auto& second = labels.AddLabel("", "Otto", "", sent, {});
        RunFrames(3);
        EXPECT_GE(second.GetTransform().Position().y - first.GetTransform().Position().y,
                  float(first.background->Height()) - 1);
        EXPECT_LT(areaOf(*second.background).Top(), areaOf(*badger.bubbleBackground).y) << "he hides a name";
        labels.Reset();
    }
    MainCamera::Instance()->SetFlipVertical(true);
    RunFrames(60);
    EXPECT_LT(areaOf(*badger.bubbleBackground).Top(), float(Screen::Height()) / 2) << "the way hangs above";
}

TEST_F(VersusTest, APlayerWhoseHeroWasCaughtIsWarnedOfNoStone)
{
    Ride();
    Object* stone = Pool::Spawn(Content::Load<Object>("obstacles/PopUpStone"),
                                Player::Instance()->GetTransform().WorldPosition() + Vec3(100, 0, 0));
    stone->GetComponent<PowerupOwner>()->SetOwnerPlayerUID(Mira);
    auto& labels = *GUIPiece::Get<GUIPiece_GameNetPowerupLabels>();
    EXPECT_EQ(labels.GetObject().Children().size(), 1);
    PlayerManager::RemovePlayer(PlayerManager::PlayerType::Human_Local);
    RunFrames(60);
    EXPECT_TRUE(labels.GetObject().Children().empty());
}

TEST_F(VersusTest, TheCommentatorGivesNoAdviceThatHeCannotFollow)
{
    // Advice about the map and the shop at home, and about what a crate has brought.
    std::set<std::string> advice = {"TalkSixth", "TalkSeventh", "TalkPower"};
    CommentManager& comments = *CommentManager::Instance();
    comments.UnloadAllComments();
    comments.ForAllComments(
        [&](Comment& comment) { Preferences::SetInt(comment.Name(), advice.contains(comment.Name()) ? 0 : 9999); });
    Ride();
    RunFrames(240);
    auto openCrate = [] {
        Instantiate(Content::Load<Object>("collectables/Powerup"))
            ->GetComponent<Collectable>()
            ->Collect(*Player::Instance());
    };
    openCrate();
    mira->Say(131, 2, Wire().IntArg(Mira).IntArg(99));
    ASSERT_TRUE(Shows<GUIScreen_GameNetPodium>());
    // Behind the podium the hero rides on, into whatever comes.
    advice.insert("TalkUp");
    Preferences::SetInt("TalkUp", 0);
    comments.SyncComments();
    openCrate();
    Player::Instance()->TakeDamage(Player::IgnoreInvulnerability);
    RunFrames(900);
    for (const std::string& name : advice)
        EXPECT_EQ(Preferences::GetInt(name), 0) << name << " was said";
}

TEST_F(VersusTest, APlayerWhoLosesTheLineIsAskedToComeBack)
{
    Ride();
    NetClient::Instance()->DebugLoseConnection();
    ASSERT_TRUE(Shows<GUIScreen_GameNetReconnect>());
    auto* reconnect = GUIScreen::Get<GUIScreen_GameNetReconnect>();
    // The commentator may just be speaking, as after a fall.
    auto* words = GUIPiece::Get<GUIPiece_Commentator>();
    words->ShowMessage({.text = {"TALK_LINE_3"}});
    RunFrames(60);
    const Object& sheet = *reconnect->errorPivot->GetObject().Children()[0];
    EXPECT_FALSE(Interface::AreaOf(words->bubbleBackground->GetObject())->Overlaps(*Interface::AreaOf(sheet)));
    ASSERT_TRUE(Until([&] { return !reconnect->retryButton->IsDisabled(); }));
    // When he tries and nobody answers, he may try once more.
    const GUITransition& buttons = *reconnect->buttonTransitions[0];
    NetClient::Instance()->Connecting.Raise("", NetCommType::WiFi);
    EXPECT_FALSE(buttons.IsShowing());
    NetClient::Instance()->Disconnected.Raise(NetDisconnectReason::ConnectionLost);
    EXPECT_TRUE(buttons.IsShowing());
    Click(*reconnect->cancelButton);
    ASSERT_TRUE(Shows<GUIScreen_Title>());
    EXPECT_FALSE(NetServer::Instance()->IsHosting());
}

TEST_F(VersusTest, ALineThatEndsWhileTheLobbyLoadsIsTold)
{
    lobby->OnBack();
    ASSERT_TRUE(Until([] { return !GUIScreenManager::IsBlocked() && NetClient::Instance()->IsReadyToConnect(); }));
    lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::Host);
    GUIScreenManager::PushScreen<GUIScreen_HubVersus>();
    ASSERT_TRUE(Until([&] { return lobby->CurrentState() == State::LoadingLobby; }));
    NetClient::Instance()->DebugLoseConnection();
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Error; }, 5));
}

TEST_F(VersusTest, InvitingOthersEndsAllNewsOfTheMatchThatHeTurnedBackFrom)
{
    const NetClient& client = *NetClient::Instance();
    PacketServer other;
    auto open = [&](GUIScreen_HubVersus::DiscoverMode mode) {
        EXPECT_TRUE(Until([] { return !GUIScreenManager::IsBlocked(); }));
        lobby->SetInitialMode(mode);
        GUIScreenManager::PushScreen<GUIScreen_HubVersus>();
    };
    lobby->OnBack();
    for (bool staysHost : {false, true}) {
        ASSERT_TRUE(other.Start(MatchDevice::OtherAddress(), NetManager::TCP_PORT));
        open(GUIScreen_HubVersus::DiscoverMode::Choose);
        ASSERT_TRUE(Until([&] { return client.IsReadyToConnect() && !GUIScreenManager::IsBlocked(); }));
        NetClient::Instance()->Connect(MatchDevice::OtherAddress(), NetCommType::WiFi);
        ASSERT_TRUE(Until([&] {
            other.Update();
            return client.GetState() == NetClient::State::Negotiating;
        }));
        lobby->OnBack();
        lobby->OnBack();
        open(GUIScreen_HubVersus::DiscoverMode::Host);
        ASSERT_TRUE(Until([] { return NetServer::Instance()->State() == NetServer::NetState::Ready; }));
        ASSERT_EQ(client.GetState(), NetClient::State::Quitting);
        if (staysHost)
            other.Stop();
        else
            lobby->OnBack();
        EXPECT_TRUE(Until([&] { return lobby->CurrentState() != State::Connecting || !lobby->IsOpen(); }));
        EXPECT_NE(lobby->CurrentState(), State::Error) << staysHost;
        other.Stop();
    }
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
}

TEST_F(VersusTest, SaysWhyTheNextMatchCannotOpenEvenIfItHadToWait)
{
    lobby->OnBack();
    platform::TcpListener other;
    auto address = *platform::Address::Parse(MatchDevice::OwnAddress(), NetManager::TCP_PORT);
    ASSERT_TRUE(Until([&] { return other.Listen(address); }));
    ASSERT_TRUE(Until([] { return !GUIScreenManager::IsBlocked(); }));
    lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::Host);
    GUIScreenManager::PushScreen<GUIScreen_HubVersus>();
    ASSERT_EQ(NetServer::Instance()->State(), NetServer::NetState::Stopping);
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Error; }));
    EXPECT_EQ(lobby->errorMessageLabel->GetText(), Language::Translate("MP_ERROR_COULD_NOT_START_SERVER_MESSAGE"));
    TakeErrors();
}

TEST_F(VersusTest, WithoutANetworkTheLobbyWaitsForOne)
{
    std::string code = lobby->inviteCodeLabel->GetText();
    platform::Device::UseNetworkAddress("");
    // The old code would lead nowhere, and goes.
    EXPECT_TRUE(Until([&] { return lobby->inviteCodeLabel->GetText() == "-"; }));
    EXPECT_EQ(lobby->inviteTextLabel->GetText(), Language::Translate("MP_ERROR_NO_WIFI_ADDRESS_MESSAGE"));
    platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
    EXPECT_TRUE(Until([&] { return lobby->inviteCodeLabel->GetText() == code; }));
    platform::Device::UseNetworkAddress("");
    lobby->OnBack();
    ASSERT_TRUE(Until([] {
        return !GUIScreenManager::IsBlocked() && NetServer::Instance()->State() == NetServer::NetState::None &&
               NetClient::Instance()->IsReadyToConnect();
    }));
    lobby->SetInitialMode(GUIScreen_HubVersus::DiscoverMode::Host);
    GUIScreenManager::PushScreen<GUIScreen_HubVersus>();
    ASSERT_TRUE(Until([&] { return lobby->CurrentState() == State::Error; }));
    EXPECT_EQ(lobby->errorMessageLabel->GetText(), Language::Translate("MP_ERROR_NO_WIFI_ADDRESS_MESSAGE"));
    platform::Device::UseNetworkAddress(MatchDevice::OwnAddress());
    EXPECT_TRUE(Until([&] { return lobby->CurrentState() == State::Lobby; }));
    TakeErrors();
}
