#include "core/CSV.h"
#include "core/DataUtils.h"
#include "core/GeometryUtils.h"
#include "core/LoggerModule.h"
#include "core/MomentumScalar.h"
#include "core/RandomUtils.h"
#include "engine/system/Files.h"
#include "engine/system/Log.h"
#include "engine/system/Preferences.h"
#include "tests/TestGame.h"

using namespace vantrel;

using DataTest = TestGame;

TEST_F(DataTest, TablesSurviveAFile)
{
    std::string path = Folder() + "/photos.csv";
    {
        CSVWriter writer(path, {"id", "name", "score"});
        writer.WriteInt(-7);
        writer.WriteString(" \"Ada\" ");
        writer.WriteInt(12);
        writer.EndRow();
        writer.WriteString("x9");
        writer.EndRow();
        EXPECT_TRUE(writer.Close());
    }
    EXPECT_EQ(Files::Read(path), "id,name,score\n-7, \"Ada\" ,12\nx9\n");
    CSVReader reader(path);
    ASSERT_TRUE(reader.NextRow());
    EXPECT_EQ(reader.ReadInt(), -7);
    EXPECT_EQ(reader.ReadString(), "Ada");
    EXPECT_EQ(reader.ReadInt(), 12);
    EXPECT_EQ(reader.ReadString(), "");
    ASSERT_TRUE(reader.NextRow());
    EXPECT_EQ(reader.ReadInt(), 0);
    EXPECT_EQ(reader.ReadInt(), 0);
    EXPECT_FALSE(reader.NextRow());
    EXPECT_FALSE(CSVReader(path + ".missing").NextRow());
    EXPECT_FALSE(CSVWriter(Folder() + "/none/here.csv", {"id"}).Close());
    TakeErrors();
}

TEST_F(DataTest, IdentifiersNeitherRepeatNorTell)
{
    Random::Seed(5);
    std::string first = UUIDUtils::GenerateUUID();
    Random::Seed(5);
    EXPECT_NE(UUIDUtils::GenerateUUID(), first);
    EXPECT_EQ(first.size(), 40u);
    EXPECT_EQ(first.find_first_not_of("0123456789ABCDEF"), first.npos);

    std::string device = UUIDUtils::GetUniqueDeviceId();
    EXPECT_EQ(UUIDUtils::GetUniqueDeviceId(), device);
    EXPECT_EQ(Trimmed(Files::Read(Files::InData("device-id")).value_or("")), device);
}

TEST_F(DataTest, TextsInOtherEncodings)
{
    EXPECT_EQ(StringUtils::FromBytes("\xef\xbb\xbfgr\xc3\xb6\xc3\x9f"), "größ");
    EXPECT_EQ(StringUtils::FromBytes({"\xff\xfe\xf6\0=\xd8\0\xde", 8}), "ö😀");
    EXPECT_EQ(StringUtils::FromBytes({"\xfe\xff\0\xf6", 4}), "ö");
    EXPECT_EQ(StringUtils::StripUnicodeSurrogates("Zoë 😀 雪"), "Zoë  雪");
}

TEST_F(DataTest, Lists)
{
    using Names = std::vector<std::string>;
    EXPECT_EQ(ListUtils::Except(Names{"a", "b", "a"}, Names{"a"}), (Names{"b", "a"}));
    Names names{"a"};
    ListUtils::AddRangeUnique(names, {"b", "a", "b", "c"});
    EXPECT_EQ(names, (Names{"a", "b", "c"}));

    std::vector<int> numbers(50), shuffled;
    for (int i = 0; i < 50; i++)
        numbers[size_t(i)] = i;
    shuffled = numbers;
    ListUtils::Shuffle(shuffled);
    EXPECT_NE(shuffled, numbers);
    std::sort(shuffled.begin(), shuffled.end());
    EXPECT_EQ(shuffled, numbers);

    std::vector<Object*> objects{&Object::Create("rock"), &Object::Create("tree")};
    EXPECT_EQ(ListUtils::FindByName(objects, "tree"), objects[1]);
    EXPECT_EQ(ListUtils::FindByName(objects, "fish"), nullptr);
}

TEST_F(DataTest, GeneratorsDrawFromTheirOwnStreams)
{
    RandomUtils::Init();
    auto draw = [](Random::State& state) {
        SeededSection section(state, nullptr);
        return Random::Range(0, 1000000);
    };
    Random::State terrain = RandomUtils::InitialState(), coins = terrain;
    Random::State before = Random::GetState();
    std::vector<int> slopes, places;
    for (int i = 0; i < 5; i++)
        slopes.push_back(draw(terrain));
    for (int i = 0; i < 5; i++)
        places.push_back(draw(coins));
    EXPECT_EQ(slopes, places);
    EXPECT_NE(slopes[0], slopes[1]);
    EXPECT_EQ(Random::GetState(), before);
}

TEST_F(DataTest, Geometry)
{
    Vec2 place;
    EXPECT_TRUE(GeometryUtils::LineLineIntersection2D({0, 0}, {2, 2}, {2, 2}, {4, 0}, place));
    EXPECT_EQ(place, Vec2(2, 2));
    EXPECT_FALSE(GeometryUtils::LineLineIntersection2D({0, 0}, {2, 2}, {3, 0}, {3, 9}, place));
    EXPECT_FALSE(GeometryUtils::LineLineIntersection2D({0, 0}, {2, 0}, {0, 0}, {2, 0}, place));
    EXPECT_EQ(GeometryUtils::CalculateNormal({0, 0}, {1, 0}), Vec2(0, 1));
    for (auto [angle, normal] : {std::pair{540.0f, 180.0f}, {-190, 170}, {180, 180}, {-180, -180}, {36010, 10}})
        EXPECT_EQ(GeometryUtils::NormaliseAngle180(angle), normal) << angle;
    EXPECT_NEAR(GeometryUtils::AngleAroundAxis({1, 0, 5}, {0, 1, -3}, Vec3::Forward), 90, 1e-4f);
    EXPECT_NEAR(GeometryUtils::AngleAroundAxis({0, 1}, {1, 0}, Vec3::Forward), -90, 1e-4f);

    // On a slope a body's up is the ground's normal.
    Vec2 normal = Vec2{-1, 2}.Normalized();
    EXPECT_LT(Distance(GeometryUtils::QuaternionFromUp(normal) * Vec3::Up, Vec3(normal)), 1e-5f);
    EXPECT_LT(Distance(GeometryUtils::QuaternionFromRight({0, 1}) * Vec3::Up, Vec3::Right), 1e-5f);
    EXPECT_EQ(MathUtils::Ease(10, 20, Ease::Linear, 9, 3), 20);
}

TEST_F(DataTest, ADraggedValueGlidesBouncesAndSettles)
{
    auto run = [](MomentumScalar& scalar, int frames) {
        for (int i = 0; i < frames; i++) {
            RunFrames();
            scalar.Update();
        }
    };
    MomentumScalar scalar;
    scalar.limit = {-1, 1};
    RunFrames();
    scalar.SetIsPressed(true);
    scalar.Drag(0.1f);
    EXPECT_NEAR(scalar.Speed(), 6, 0.01f);
    scalar.Update();
    scalar.SetIsPressed(false);
    run(scalar, 5);
    EXPECT_GT(scalar.Speed(), 3);
    EXPECT_GT(scalar, 0.1f);
    // It comes back from the limit at a quarter of its speed.
    float before = 0;
    while (scalar.Speed() > 0) {
        before = scalar.Speed();
        run(scalar, 1);
    }
    EXPECT_NEAR(scalar.Speed(), -before * 0.25f, 0.1f);

    scalar.useSoftLimit = true;
    scalar.Reset(0.9f);
    run(scalar, 120);
    EXPECT_NEAR(scalar, 0.5f, 0.01f);
    scalar.returnToDefault = true;
    run(scalar, 200);
    EXPECT_NEAR(scalar, 0, 0.01f);
    Time::AdvanceManualClock(0);
    Frame::Run();
    scalar.Drag(5);
    EXPECT_EQ(scalar.Speed(), 0);
}

TEST_F(DataTest, ChannelsSayAsMuchAsTheirPreferenceAllows)
{
    static const LoggerModule sync("TestSync"), serialization("TestSerialization", LoggerDetail::Warning),
        silenced("TestSilenced");
    Preferences::SetInt("logger:TestSilenced", 1);
    std::vector<std::string>& lines = Quenlow::Logger::Logs();
    for (const LoggerModule* module : {&sync, &serialization, &silenced}) {
        module->Log("{0} of {1}", 3, "many");
        module->LogWarning("{0} as it is");
    }
    EXPECT_EQ(lines, (std::vector<std::string>{"[TestSync] 3 of many", "[TestSync] {0} as it is",
                                               "[TestSerialization] {0} as it is"}));
    AllLogs::SetEnabled(false);
    sync.LogError("unheard");
    EXPECT_EQ(lines.size(), 3u);
    AllLogs::SetEnabled(true);
    for (int i = 0; i < 1001; i++)
        sync.Log("line {0}", i);
    EXPECT_EQ(lines.size(), 1000u);
    EXPECT_EQ(lines.front(), "[TestSync] line 1");
    Logger::Assets.SetEnabled(true);
    EXPECT_FALSE(Logger::Assets.Enabled());
}
