// Two computers, each with a data folder of its own, and the folder of the account that both have.
#pragma once

#include "engine/system/Files.h"
#include "engine/system/Preferences.h"
#include "save/SaveGameManager.h"
#include "ui/net/OnlineAccount_GooglePlayGames.h"

#include "tests/TestGame.h"

#include <filesystem>

class TwoComputersTest : public TestGame {
protected:
    TwoComputersTest() { engine::Game::End(); }
    ~TwoComputersTest() override
    {
        if (!isOn)
            engine::Game::Begin();
        engine::Files::UseDataFolder(Folder());
    }

    static std::string Shared() { return Folder() + "/shared"; }
    static std::string Snapshot() { return Shared() + "/snapshots/default"; }

    // Sits down at one of the computers.
    void Start(const std::string& computer, const std::string& accountFolder = Shared())
    {
        Leave();
        std::filesystem::create_directories(Folder() + "/" + computer);
        engine::Files::UseDataFolder(Folder() + "/" + computer);
        engine::Game::Begin();
        isOn = true;
        engine::Preferences::SetString("account_folder", accountFolder);
        engine::Object::Create("SaveGameManager").AddComponent<vantrel::SaveGameManager>();
        account = &engine::Object::Create("Account").AddComponent<vantrel::OnlineAccount_GooglePlayGames>();
        // The launcher waits for the account as well.
        for (int i = 0; i < 10 && account->IsProcessing(); i++)
            RunFrames();
        vantrel::SaveGameManager::Load();
    }
    void Leave()
    {
        if (std::exchange(isOn, false))
            engine::Game::End();
    }

    bool isOn = false;
    vantrel::OnlineAccount_GooglePlayGames* account = nullptr;
};
