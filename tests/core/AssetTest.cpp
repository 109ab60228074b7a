// What is loaded on demand: templates, pictures, bundles.
#include "core/AssetManager.h"
#include "core/BundleManager.h"
#include "engine/gui/Pictures.h"
#include "missions/BundleOverrideManager.h"
#include "missions/ItemManager.h"
#include "presentation/audio/Sound.h"
#include "tests/TestGame.h"
#include "tests/engine/Probe.h"
#include "world/Location.h"

using namespace vantrel;

namespace {

using Handle = GameObjectAsset<Probe>;
using Callback = Handle::LoadedCallback;

class AssetTest : public TestGame {
protected:
    AssetTest() { Object::Create("AssetManager").AddComponent<AssetManager>(); }

    Callback Note(const char* name)
    {
        return {[this, name](Handle* handle) {
            log += Concat(name, !handle ? ":null " : handle->IsLoaded() ? " " : ":failed ");
        }};
    }
    std::string Take() { return std::exchange(log, {}); }

    std::string log;
};

class BundleTest : public TestGame {
protected:
    BundleTest()
    {
        auto& holder = Object::Create("BundleManager", nullptr, false);
        manager = &holder.AddComponent<BundleManager>();
        manager->bundles = {blue, red, broken};
        holder.SetActive(true);
    }
    // Which bundle's sound is in the slot.
    const char* Heard() const
    {
        return !jingle->clip                                                  ? "nothing"
               : jingle->clip == Content::Load<AudioClip>("sounds/Coin1.wav") ? "blue"
                                                                              : "red";
    }

    Ref<Bundle> blue = Content::Load<Bundle>("bundles/Blue");
    Ref<Bundle> red = Content::Load<Bundle>("bundles/Red");
    Ref<Bundle> broken = Content::Load<Bundle>("bundles/Broken");
    Sound* jingle = Content::Load<Sound>("bundles/Jingle");
    BundleManager* manager;
};

} // namespace

TEST_F(AssetTest, ATemplateLoadsOnceForAllWhoAsk)
{
    AssetReference rock{"test/Rock"};
    Callback first = Note("first"), second = Note("second"), third = Note("third");
    Handle* handle = AssetManager::LoadAssetAsync<Probe>(rock, first);
    EXPECT_EQ(AssetManager::LoadAssetAsync<Probe>(rock, second), handle);
    EXPECT_FALSE(handle->IsLoaded());
    EXPECT_EQ(Take(), "");
    RunFrames();
    EXPECT_EQ(Take(), "first second ");
    EXPECT_EQ(handle->Prefab, Content::Load<Probe>("test/Rock"));
    AssetManager::LoadAssetAsync<Probe>(rock, third);
    EXPECT_EQ(Take(), "third ");

    AssetManager::ReleaseAsset(handle, first);
    AssetManager::ReleaseAsset(handle, second);
    EXPECT_TRUE(handle->IsLoaded());
    for (int i = 0; i < 3; i++)
        AssetManager::ReleaseAsset(handle, third);
    EXPECT_FALSE(handle->IsLoaded());

    // A caller who gives it back while it loads isn't told that it is there; one who asks meanwhile is.
    AssetManager::LoadAssetAsync<Probe>(rock, first);
    AssetManager::ReleaseAsset(handle, first);
    EXPECT_EQ(AssetManager::LoadAssetAsync<Probe>(rock, second), handle);
    RunFrames(2);
    EXPECT_EQ(Take(), "second ");
    AssetManager::ReleaseAsset<Probe>(nullptr);
}

TEST_F(AssetTest, EveryRequestGetsOneAnswer)
{
    AssetReference missing{"test/Missing"}, rock{"test/Rock"};
    Handle* handle = AssetManager::LoadAssetAsync<Probe>(missing, Note("first"));
    RunFrames();
    EXPECT_EQ(Take(), "first:failed ");
    AssetManager::LoadAssetAsync<Probe>(missing, Note("again"));
    RunFrames();
    EXPECT_EQ(Take(), "again:failed ");
    EXPECT_FALSE(handle->IsLoaded());
    EXPECT_EQ(AssetManager::LoadAssetAsync<Probe>({}, Note("none")), nullptr);
    EXPECT_EQ(Take(), "none:null ");

    // One answer throws, and the next one takes back the request of "last": "other" still gets its own.
    Callback last = Note("last");
    AssetManager::LoadAssetAsync<Probe>(rock, {[](Handle*) { throw std::runtime_error("no room"); }});
    AssetManager::LoadAssetAsync<Probe>(rock, {[&](Handle* loaded) { AssetManager::ReleaseAsset(loaded, last); }});
    AssetManager::LoadAssetAsync<Probe>(rock, last);
    AssetManager::LoadAssetAsync<Probe>(rock, Note("other"));
    RunFrames();
    EXPECT_EQ(Take(), "other ");
    EXPECT_NE(TakeErrors().find("no room"), std::string::npos);
}

TEST_F(AssetTest, AssetsOfBundlesAreCountedByName)
{
    AssetManager::AddBundleAsset<Sound>("Jump", nullptr, nullptr, 1);
    AssetManager::AddBundleAsset<Texture>("Jump", nullptr, nullptr, 5);
    AssetManager::AddBundleAsset<Sound>("Jump", nullptr, nullptr, 2);
    ASSERT_EQ(AssetManager::GetReferencedAssetsForType<Sound>().size(), 1u);
    EXPECT_EQ(AssetManager::GetReferencedAssetsForType<Sound>()[0].refCount, 3);
}

TEST_F(AssetTest, APictureIsSeenOnceItIsThere)
{
    Object& frame = Object::Create("frame");
    auto& widget = frame.AddComponent<TextureWidget>();
    auto& loader = frame.AddComponent<TextureResourceLoader>();
    EXPECT_TRUE(loader.IsLoaded());
    loader.SetTextureName("interface/atlas/Front.pixels");
    EXPECT_FALSE(loader.IsLoaded());
    EXPECT_EQ(widget.GetColor().a, 0);
    RunFrames(2);
    EXPECT_TRUE(loader.IsLoaded());
    EXPECT_EQ(widget.GetTexture(), Content::Load<Texture>("interface/atlas/Front.pixels"));
    EXPECT_EQ(widget.GetColor().a, 1);

    frame.SetActive(false);
    EXPECT_EQ(widget.GetTexture(), nullptr);
    frame.SetActive(true);
    RunFrames(3);
    EXPECT_NE(widget.GetTexture(), nullptr);

    // Another name while one loads: the last one counts, and one that doesn't exist is asked for once.
    loader.SetTextureName("pictures/Missing.png");
    loader.SetTextureName("interface/atlas/Front.pixels");
    loader.SetTextureName("");
    EXPECT_TRUE(loader.IsLoaded());
    RunFrames(3);
    EXPECT_EQ(widget.GetTexture(), nullptr);
    TakeErrors();
    loader.SetTextureName("pictures/Missing.png");
    RunFrames(5);
    std::string errors = TakeErrors();
    EXPECT_EQ(std::count(errors.begin(), errors.end(), '\n'), 1) << errors;
    EXPECT_FALSE(loader.IsLoaded());
}

TEST_F(BundleTest, OnlyWhatSomebodyNeedsIsLoaded)
{
    manager->AddReference({blue}, "ride");
    EXPECT_TRUE(manager->IsLoading());
    EXPECT_FALSE(manager->IsLoaded({blue}));
    RunFrames();
    EXPECT_TRUE(manager->IsLoaded({blue}));
    EXPECT_FALSE(manager->IsLoaded({blue, red}));
    EXPECT_TRUE(manager->IsLoaded({}));
    EXPECT_STREQ(Heard(), "blue");

    // Both bring this sound: the bundle that was asked for last is heard, until the other is put on top.
    manager->AddReference({blue, red}, "shop");
    RunFrames();
    EXPECT_STREQ(Heard(), "red");
    manager->ForceLink({blue});
    EXPECT_STREQ(Heard(), "blue");
    manager->RemoveReference({blue}, "ride");
    EXPECT_STREQ(Heard(), "blue");
    manager->RemoveReference({blue}, "shop");
    EXPECT_STREQ(Heard(), "red");
    EXPECT_FALSE(manager->IsLoaded({blue}));

    // What arrives when nobody wants it any more stays out.
    manager->AddReference({blue}, "ride");
    manager->RemoveReference({blue}, "ride");
    RunFrames();
    EXPECT_STREQ(Heard(), "red");
    EXPECT_FALSE(manager->IsLoaded({blue}));
}

TEST_F(BundleTest, ABundleMovesWithinAScopeWithoutUnloading)
{
    manager->AddReference({blue}, "title");
    RunFrames();
    manager->BeginReferenceScope("outer");
    manager->BeginReferenceScope("inner");
    manager->RemoveReference({blue}, "title");
    manager->AddReference({red}, "ride");
    EXPECT_TRUE(manager->IsLoaded({blue}));
    manager->EndReferenceScope("outer");
    manager->EndReferenceScope("never");
    EXPECT_TRUE(manager->IsLoaded({blue}));
    manager->AddReference({blue}, "ride");
    manager->EndReferenceScope("inner");
    EXPECT_TRUE(manager->IsLoaded({blue}));
    RunFrames();
    EXPECT_TRUE(manager->IsLoaded({blue, red}));
}

TEST_F(BundleTest, NobodyWaitsForABrokenOne)
{
    manager->AddReference({broken}, "ride");
    EXPECT_TRUE(manager->IsLoading());
    RunFrames();
    EXPECT_FALSE(manager->IsLoading());
    EXPECT_NE(TakeErrors().find("Broken"), std::string::npos);
    manager->AddReference({broken}, "ride");
    EXPECT_TRUE(manager->IsLoading());
    RunFrames();
    TakeErrors();
}

TEST_F(BundleTest, SeasonsBringTheirOwn)
{
    auto& items = Object::Create("ItemManager").AddComponent<ItemManager>();
    items.monthFlags.assign(12, {});
    auto& seasons = Object::Create("seasons").AddComponent<BundleOverrideManager>();
    seasons.bundleSets.resize(1);
    seasons.bundleSets[0].onlineFlag = "winter";
    seasons.bundleSets[0].bundles = {red};
    manager->AddReference({blue}, "ride");
    RunFrames(2);
    EXPECT_STREQ(Heard(), "blue");
    for (ItemManager::MonthFlags& month : items.monthFlags)
        month.flags = {"winter"};
    items.CheckMonthFlags();
    RunFrames();
    EXPECT_STREQ(Heard(), "red");
    manager->ForceLink({blue});
    Location::Loaded.Raise();
    EXPECT_STREQ(Heard(), "red");
    items.monthFlags.assign(12, {});
    Time::AdvanceManualClock(31 * 24 * 60 * 60);
    items.CheckMonthFlags();
    EXPECT_STREQ(Heard(), "blue");
    EXPECT_FALSE(manager->IsLoaded({red}));
}
