// The whole game right before a run: a test can ride, be caught, and see what it has brought.
#pragma once

#include "engine/content/Content.h"
#include "engine/system/Random.h"
#include "missions/Boosters.h"
#include "player/Player_SecondChance.h"
#include "save/SaveGameManager.h"
#include "scoring/RankManager.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/missions/Mission_Escape.h"
#include "ui/run/GUIElement_GameBooster.h"
#include "ui/run/GUIScreen_Game.h"
#include "ui/run/GUIScreen_GameDead.h"
#include "ui/run/GUIScreen_GameOver.h"

#include "tests/ui/PlayedGame.h"

class PlayedRun : public PlayedGame {
protected:
    PlayedRun()
    {
        Instantiate(engine::Content::Load<engine::Object>("scenes/Start"));
        RunUntil(IsOn<vantrel::GUIScreen_Title>);
        engine::Random::Seed(7);
        Run().threatStartDistance = -45;
        vantrel::RankManager::Instance()->SetCurrentRank(3);
        dead = vantrel::GUIScreen::Get<vantrel::GUIScreen_GameDead>();
        result = vantrel::GUIScreen::Get<vantrel::GUIScreen_GameOver>();
    }
    static vantrel::Mission_Escape& Run() { return *vantrel::Mission::Instance()->As<vantrel::Mission_Escape>(); }
    static bool IsRiding() { return IsOn<vantrel::GUIScreen_Game>() && vantrel::Player::Instance(); }
    static bool IsFlying()
    {
        vantrel::Player* player = vantrel::Player::Instance();
        return player && player->As<vantrel::Player_SecondChance>();
    }
    static void Ride()
    {
        Run().Begin();
        ASSERT_TRUE(RunUntil(IsRiding));
    }
    // The hero stands still until the avalanche has him.
    void Bury() const
    {
        ASSERT_TRUE(RunUntil([&] {
            if (vantrel::Player* player = vantrel::Player::Instance(); player && !dead->IsOpen())
                player->GetActor().SetVelocity({});
            return dead->IsOpen();
        }));
    }
    static void Own(const vantrel::Item_Booster& booster, int count = 1)
    {
        using Saves = vantrel::SaveGameManager;
        Saves::BuyItem(0, booster.Name(), count, Saves::GenerateUniqueTransactionId("test"));
    }
    // One of the boosters that are offered for a second chance, null without an offer.
    vantrel::GUIElement_GameBooster* Offer(int i = 0) const
    {
        return dead->secondChanceTransition->IsShowing()
                   ? dead->boosterList->GetElementAt<vantrel::GUIElement_GameBooster>(i)
                   : nullptr;
    }

    engine::Ref<vantrel::GUIScreen_GameDead> dead;
    engine::Ref<vantrel::GUIScreen_GameOver> result;
};
