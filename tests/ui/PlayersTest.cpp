// Who plays, and where he stands on the boards.
#include "core/BundleManager.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/system/Preferences.h"
#include "missions/ItemManager.h"
#include "missions/Leaderboards.h"
#include "missions/MissionObjectives.h"
#include "net/NetManager.h"
#include "save/SaveGameLeaderboard.h"
#include "save/SaveGameManager.h"
#include "tests/TestGame.h"
#include "ui/front/GUILeaderboard.h"
#include "ui/front/GUIPlayerName.h"
#include "ui/missions/Mission_Escape.h"

using namespace vantrel;

namespace {

class PlayersTest : public TestGame {
protected:
    PlayersTest()
    {
        Object::Create("Bundles").AddComponent<BundleManager>();
        Object::Create("Save").AddComponent<SaveGameManager>();
        SaveGameManager::Load();
        for (const char* address : {"interface/LocManager", "interface/Interface", "items/ItemManager"})
            Instantiate(Content::Load<Object>(address));
        ItemManager::Instance()->Load(false);
    }
    template <class T>
    static T& Make(const char* address)
    {
        return *Instantiate(Content::Load<Object>(address))->GetComponent<T>();
    }
    static void Press(GUIButton& button)
    {
        button.OnPress(true);
        button.OnPress(false);
    }
};

} // namespace

TEST_F(PlayersTest, NamesAreWrittenOrTakenFromEarlierOnes)
{
    auto& player = Make<GUIPlayerName>("interface/pieces/PlayerName");
    std::vector<std::string> changes;
    player.NameChanged.Add([&](const std::string& name) { changes.push_back(name); });
    auto write = [&](const char* text) {
        Press(*player.nameEditButton);
        if (player.recentNamesTransition->IsShowing())
            Press(*player.recentNamesList->GetElementAt<GUIElement_RecentPlayer>(0)->button);
        EXPECT_TRUE(player.nameInput->HasFocus());
        EXPECT_EQ(player.nameInput->GetText(), "");
        if (*text)
            Input::TypeText(text);
        RunFrames();
        player.StopEditing();
        EXPECT_FALSE(player.IsEditing());
        RunFrames(20);
        EXPECT_FALSE(player.overlay->GetObject().IsActive());
    };
    EXPECT_EQ(player.nameInput->GetText(), "Torvik");
    // Nothing written, only blanks, more than fits with what can't be written.
    for (const char* text : {"", "  ", " Ann\n\xf0\x9f\x90\x90 of the goats and hills"})
        write(text);
    EXPECT_EQ(changes, (std::vector<std::string>{"Torvik", " Ann of the goats a"}));
    for (const char* name : {"Bo", "Cy", "Di", "Ed"})
        write(name);

    Press(*player.nameEditButton);
    auto row = [&](int i) { return player.recentNamesList->GetElementAt<GUIElement_RecentPlayer>(i); };
    ASSERT_EQ(player.recentNamesList->ElementCount(), 4);
    EXPECT_EQ(row(3)->nameLabel->GetText(), "Bo");
    Press(*row(2)->button);
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Cy");
    EXPECT_EQ(SaveGameManager::RecentPlayerNames().front(), "Cy");

    // A name that comes from another device may be too long.
    Preferences::SetString("local_player_name", "A name that is much too long\nand more");
    EXPECT_EQ(GUIPlayerName::GetCurrentPlayerName(), "A name that is much ");
    EXPECT_EQ(GUIPlayerName::Shown("Two\nlines"), "Two");
}

TEST_F(PlayersTest, FacesAreChosenAmongThoseThatHeHas)
{
    auto& player = Make<GUIPlayerName>("interface/pieces/PlayerName");
    Preferences::SetString("local_player_avatar", "Gone");
    Press(*player.avatarEditButton);
    auto cell = [&](std::string_view name) {
        for (auto* one : player.avatarGrid->GetObject().GetComponentsInChildren<GUIElement_HubPlayerAvatar>())
            if (one->Avatar()->Name() == name)
                return one;
        return static_cast<GUIElement_HubPlayerAvatar*>(nullptr);
    };
    ASSERT_TRUE(cell("AvatarMira") && cell("AvatarKnight"));
    EXPECT_TRUE(cell("AvatarTorvik")->IsSelected());
    Press(*cell("AvatarKnight")->button);
    EXPECT_TRUE(player.IsEditing());
    // A player who begins to write his name has done with the faces, and the name stays when he goes back to them.
    player.nameInput->Focus();
    EXPECT_FALSE(player.avatarEditTransition->IsShowing());
    Input::TypeText("Ann");
    RunFrames(20);
    Press(*player.avatarEditButton);
    EXPECT_EQ(SaveGameManager::LocalPlayerName(), "Ann");
    Press(*cell("AvatarMira")->button);
    EXPECT_FALSE(player.IsEditing());
    EXPECT_EQ(player.avatarSprite->SpriteName(), "IconCostumeMira");
    // The sheet behind the faces stays for a moment, so that a second press meets nothing below.
    RunFrames(10);
    EXPECT_TRUE(player.overlay->GetObject().IsActive());
    RunFrames(10);
    EXPECT_FALSE(player.overlay->GetObject().IsActive());
    // A press on the face that he has already ends the choice, too.
    Press(*player.avatarEditButton);
    Press(*cell("AvatarMira")->button);
    EXPECT_FALSE(player.IsEditing());
    for (Item* face : {GUIPlayerName::GetCurrentPlayerAvatar(), SaveGameManager::LocalPlayerAvatar(),
                       NetManager::LocalPlayerAvatar()})
        EXPECT_EQ(face->Name(), "AvatarMira");
}

TEST_F(PlayersTest, BoardsShowTheOwnRowAmongMedalsAndRivals)
{
    auto& mission = Object::Create("World", nullptr, false).AddComponent<Mission_Escape>();
    auto& medal = Object::Create("Medal_Gold", nullptr, false).AddComponent<MissionMedal>();
    medal.mission = &mission;
    medal.score = 900;
    mission.medals = {&medal};
    mission.dummyScores.resize(1);
    mission.dummyScores[0].score = 1000;
    SaveGameManager::CreateMission("World", mission.Units(), mission.Sorting());
    SaveGameManager::CreateMedal("World", "Medal_Gold");
    std::shared_ptr<SaveGameLeaderboardEntry> recent, last;
    for (int score : {700, 600, 500, 500, 400, 300, 200, 100}) {
        auto entry = SaveGameManager::GenerateLeaderboardEntry("IconCostumeFox", score == 400 ? "" : "Ann", score,
                                                               Difficulty::Hard, "");
        SaveGameManager::AddLeaderboardEntry("World", entry);
        recent = score == 500 ? entry : recent;
        last = entry;
    }
    auto group = std::make_shared<LeaderboardGroup>(mission);
    auto& board = Make<GUILeaderboard>("interface/pieces/Leaderboard");
    auto marked = [&] {
        std::string rows;
        board.entryList->ForEachElement<GUIElement_CommonLeaderboardEntry>([&](auto& row) {
            if (row.highlightSprite->GetObject().IsActive())
                rows += row.rankLabel->GetText();
        });
        return rows;
    };
    auto row = [&](int i) { return board.entryList->GetElementAt<GUIElement_CommonLeaderboardEntry>(i); };

    board.Setup(nullptr, LeaderboardScope::Local);
    EXPECT_TRUE(board.noEntriesObject->IsActive());
    board.Setup(group, LeaderboardScope::Local);
    EXPECT_FALSE(board.noEntriesObject->IsActive());
    ASSERT_EQ(board.entryList->ElementCount(), 10);
    EXPECT_EQ(marked(), "3.");
    EXPECT_EQ(row(0)->playerNameLabel->GetColor(), row(0)->dummyPlayerNameTheme->color);
    EXPECT_TRUE(row(1)->medalSprite->GetObject().IsActive());
    EXPECT_EQ(row(1)->rewardSprite->SpriteName(), row(1)->starRewardSpriteName);
    // A player without a name is called after his face.
    EXPECT_EQ(row(6)->playerNameLabel->GetText(), "Fox");

    // Two equal runs are both marked, and the later one is in view.
    board.Setup(group, LeaderboardScope::Local, recent);
    EXPECT_EQ(marked(), "5.6.");
    EXPECT_TRUE(board.scrollPanel->Shows(row(5)->GetTransform().WorldPosition()));
    EXPECT_FALSE(board.scrollPanel->Shows(row(0)->GetTransform().WorldPosition()));
    // No row is cut in half.
    EXPECT_NEAR(std::remainder(board.scrollPanel->ClipOffset().y, board.entryList->elementOffset.y), 0, 10);
    // No empty rows below the last one, also where the board has yet to pop in.
    board.GetTransform().SetScale(0);
    board.Setup(group, LeaderboardScope::Local, last);
    board.GetTransform().SetScale(1);
    EXPECT_TRUE(board.scrollPanel->Shows(row(4)->GetTransform().WorldPosition()));
    // There are no boards of friends or of the world, and no tabs for them, though each ride asks for friends' scores.
    group->LoadLeaderboard(LeaderboardScope::Friends);
    board.Setup(group, LeaderboardScope::Local);
    for (GUIButton* tab : {board.localScopeButton.Get(), board.friendsScopeButton.Get(), board.globalScopeButton.Get()})
        EXPECT_FALSE(tab->GetObject().IsActive());
}
