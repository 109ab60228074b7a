// Worlds come by their address, and go.
#include "world/Location.h"
#include "core/BundleManager.h"
#include "engine/content/Content.h"
#include "missions/ItemManager.h"
#include "save/SaveGameManager.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class LocationTest : public TestGame {
protected:
    LocationTest()
    {
        Object::Create("AssetManager").AddComponent<AssetManager>();
        auto& holder = Object::Create("BundleManager", nullptr, false);
        bundles = &holder.AddComponent<BundleManager>();
        bundles->bundles = {blue};
        holder.SetActive(true);
        Location::Loaded.Add({[this] { log += Concat("+", Location::Instance()->Name(), " "); }});
        Location::Unloaded.Add({[this] { log += "- "; }});
        Location::LoadFailed.Add({[this] { log += "failed "; }});
    }
    // The last world goes with the game, when there is no log to write into any more.
    ~LocationTest() override { Location::Unloaded.Clear(); }
    std::string Take() { return std::exchange(log, {}); }

    Ref<Bundle> blue = Content::Load<Bundle>("bundles/Blue");
    BundleManager* bundles;
    std::string log;
};

} // namespace

TEST_F(LocationTest, OnlyTheLastOneThatIsAskedForComes)
{
    Location::Load({"test/Slope"});
    Location::Load({"test/Place"});
    Location::Load({"test/Place"});
    EXPECT_EQ(Location::Instance(), nullptr);
    RunFrames(5);
    EXPECT_EQ(Take(), "+Place ");
    Location::Load({"test/Place"});
    EXPECT_EQ(Take(), "- +Place ") << "the same world begins anew";
    Location::Load({"test/Slope"});
    EXPECT_EQ(Take(), "- ");
    RunFrames(5);
    EXPECT_EQ(Take(), "+Slope ");
    EXPECT_EQ(Object::FindComponent<Location>(), Location::Instance().Get());
}

TEST_F(LocationTest, AWorldWaitsForItsBundlesAndLetsThemGo)
{
    Location::Load({"test/Dressed"});
    RunFrames(5);
    EXPECT_EQ(Take(), "+Dressed ");
    EXPECT_TRUE(bundles->IsLoaded({blue}));
    Location::Load({"test/Place"});
    EXPECT_TRUE(bundles->IsLoaded({blue})) << "the next world may need them as well";
    RunFrames(5);
    EXPECT_FALSE(bundles->IsLoaded({blue}));
}

TEST_F(LocationTest, WhatIsWornLivesAsLongAsItsWorld)
{
    Object::Create("Save").AddComponent<SaveGameManager>();
    SaveGameManager::Load();
    auto& items = Object::Create("Items").AddComponent<ItemManager>();
    Object& hat = Object::Create("hat");
    hat.SetActive(false);
    ItemSet& hats = items.itemSets.emplace_back();
    hats.name = "hats";
    hats.items = {&hat.AddComponent<Item>()};
    hats.Load(false);
    EXPECT_FALSE(hats.LiveItem());
    Location::Load({"test/Dressed"});
    RunFrames(5);
    EXPECT_TRUE(hats.LiveItem());
    Location::Load({"test/Place"});
    RunFrames(5);
    EXPECT_FALSE(hats.LiveItem());
}

TEST_F(LocationTest, AWorldThatIsMissingIsSaidToBe)
{
    Location::Load({"test/Missing"});
    RunFrames(5);
    EXPECT_EQ(Take(), "failed ");
    Location::Load(AssetReference{});
    EXPECT_EQ(Take(), "failed ");
    EXPECT_NE(TakeErrors().find("Failed to load location"), std::string::npos);
    // A world that is missing leaves nothing open: bundles and the next world still load.
    bundles->AddReference({blue}, "shop");
    RunFrames(2);
    EXPECT_TRUE(bundles->IsLoaded({blue}));
    Location::Load({"test/Place"});
    RunFrames(5);
    EXPECT_EQ(Take(), "+Place ");
}
