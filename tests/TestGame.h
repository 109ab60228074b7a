// A game without a window for each test: its frames run only when the test says so.
#pragma once

#include "engine/object/App.h"
#include "engine/object/Frame.h"
#include "engine/object/Game.h"
#include "engine/object/Object.h"
#include "engine/system/Text.h"
#include "engine/system/Time.h"

#include <gtest/gtest.h>

class TestGame : public testing::Test {
protected:
    TestGame();
    ~TestGame() override;

    // Each of 1/60 s; two frames make one fixed step.
    static void RunFrames(int count = 1, double seconds = 1.0 / 60);
    // What the game has complained about since the last time. Whatever is taken no longer fails the test.
    static std::string TakeErrors();
    // The test's own folder, also the game's data folder. Empty at first.
    static const std::string& Folder();
};
