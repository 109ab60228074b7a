// The slope that a run lays before itself.
#include "world/Terrain.h"
#include "core/Pool.h"
#include "core/RandomUtils.h"
#include "engine/content/Content.h"
#include "engine/picture/Camera.h"
#include "missions/Mission_Escape.h"
#include "presentation/camera/MainCamera.h"
#include "world/Location.h"

#include "tests/TestGame.h"

#include <map>

using namespace vantrel;

namespace {

// A view that is moved by hand.
class TerrainTest : public TestGame {
protected:
    void Begin(const char* world)
    {
        Object::Create("AssetManager").AddComponent<AssetManager>();
        Object::Create("Pool").AddComponent<Pool>();
        Object& eye = Object::Create("eye");
        eye.AddComponent<Camera>();
        camera = &eye.AddComponent<MainCamera>();
        camera->SetEnabled(false);
        terrain = &Object::Create("terrain").AddComponent<Terrain>();
        Random::Seed(7);
        RandomUtils::Init();
        auto& mission = Object::Create("mission").AddComponent<Mission_Escape>();
        mission.location = {world};
        mission.OnInstantiated();
        RunFrames(4);
    }
    static Vec2 Offset() { return Location::Instance()->AccumulatedOriginOffset(); }

    // One line for each piece: where in the run it begins, which it is, and of what kind.
    std::string RideTo(float distance, float pace, float shiftAt)
    {
        std::map<long, std::string> pieces;
        for (float at = 0; at < distance; at += pace) {
            camera->GetTransform().SetPosition({at + Offset().x, Offset().y, -40});
            if (at + Offset().x > shiftAt)
                Location::Instance()->RecentreOrigin();
            // Whoever else draws numbers.
            Random::Value();
            RunFrames(2);
            for (const Object* piece : terrain->GetObject().Children()) {
                Vec2 place = piece->WorldPosition().XY() - Offset();
                if (place.x < distance)
                    pieces[std::lround(place.x)] = Concat(std::lround(place.y), " ", piece->Name(), " ",
                                                          terrain->GetChunkCategory(piece->WorldPosition().x + 1));
            }
        }
        std::string all;
        for (const auto& [x, piece] : pieces)
            all += Concat(x, " ", piece, "\n");
        return all;
    }

    MainCamera* camera = nullptr;
    Terrain* terrain = nullptr;
};

} // namespace

TEST_F(TerrainTest, TheSlopeKnowsNothingOfShiftsNorOfTheView)
{
    Begin("test/Terrain");
    std::string plain = RideTo(16000, 50, Infinity);
    Location::Instance()->Reload();
    terrain->spawnAheadDistance = 700;
    std::string shifted = RideTo(16000, 40, 4000);
    EXPECT_LT(Offset().x, -11000);
    EXPECT_EQ(plain, shifted);
    // Counted from the start, also where the world lies near its origin again.
    size_t late = plain.find("late");
    ASSERT_NE(late, std::string::npos) << plain;
    EXPECT_GE(std::stoi(plain.substr(plain.rfind('\n', late) + 1)), 12000);
    EXPECT_NE(plain.find("deep"), std::string::npos);
}
