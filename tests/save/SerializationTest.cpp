// Records without a format of their own.
#include "save/sync/SerializationUtils.h"

#include "engine/system/Files.h"
#include "save/sync/CloudManager.h"
#include "save/sync/FileManager.h"
#include "save/sync/RijndaelEncoder.h"
#include "save/sync/SimpleGrowableBuffer.h"

#include "tests/TestGame.h"

#include <random>

using namespace Orwick::Rimvale::Sync;

namespace {

enum class Mood { Calm, Wild };

struct Part : ITrimmable {
    int size = 0;
    bool ShouldTrim() const override { return size == 0; }
    void Describe(JsonFields& fields) { fields.Add("size", size); }
    bool operator==(const Part& other) const { return size == other.size; }
};

struct Place : IJsonStringConvertable {
    std::string x, y;
    void LoadString(const std::string& text) override
    {
        x = text.substr(0, text.find(' '));
        y = text.substr(text.find(' ') + 1);
    }
    std::string SaveString() const override { return x + " " + y; }
};

struct Cached : IJsonCacheable {
    int number = 0;
    void Describe(JsonFields& fields) { fields.Add("number", number); }
};

struct Diary : FileData<Diary> {
    std::string text;
    int lives = 3;
    int pages = 0;
    bool isOpen = false;
    Mood mood = Mood::Calm;
    JsonDate date;
    std::vector<int> numbers;
    std::map<std::string, Part> parts;
    std::optional<Part> best;
    std::shared_ptr<Part> shared;
    Place place;
    Cached cached;

    void Describe(JsonFields& fields)
    {
        fields.Add("text", text);
        fields.Add("lives", lives, 3);
        fields.Add<FloatToCeilIntSerializer>("pages", pages);
        fields.Add("isOpen", isOpen);
        fields.Add<SafeStringEnumConverter>("mood", mood);
        fields.Add("date", date);
        fields.Add("numbers", numbers);
        fields.Add("parts", parts);
        fields.Add("best", best);
        fields.Add("shared", shared);
        fields.Add<JsonStringConverter>("place", place);
        fields.Add<JsonCacheableConverter>("cached", cached);
    }
};

class SerializationTest : public TestGame {
protected:
    static Diary Read(const std::string& json,
                      const JsonSerializerSettings& settings = SerializationUtils::DefaultJsonSerializerSettings)
    {
        Diary diary;
        diary.lives = 7;
        EXPECT_TRUE(SerializationUtils::FromJson(json, diary, "", settings)) << json;
        return diary;
    }
    static JToken Written(Diary diary, const JsonSerializerSettings& settings)
    {
        return JToken::parse(SerializationUtils::ToJson(diary, settings));
    }
};

std::string FromHex(std::string_view hex)
{
    std::string bytes;
    for (size_t i = 0; i < hex.size(); i += 2)
        bytes += char(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

} // namespace

TEST(RijndaelTest, EnciphersAsOthersDo)
{
    const char* cases[][3] = {
        {"0000000000000000000000000000000000000000000000000000000000000000",
         "0000000000000000000000000000000000000000000000000000000000000000",
         "c6227e7740b7e53b5cb77865278eab0726f62366d9aabad908936123a1fc8af3"},
        {"22fce466da610b63af62bc83b4692f3affaf271693ac071fb86d11342d8def4f",
         "89d4b66335c1c7e4248367d8ed9612ec453902d8e50af89d7709d1a596c1f41f",
         "5121a43b74f2d0567ff2642576a08dd12f509d5a2b21faa7f9210bcb1ea76d2d"},
    };
    for (auto& one : cases) {
        Rijndael256::Block key, block;
        std::memcpy(key.data(), FromHex(one[0]).data(), 32);
        std::memcpy(block.data(), FromHex(one[1]).data(), 32);
        Rijndael256 cipher(key);
        cipher.Encipher(block);
        EXPECT_EQ(std::memcmp(block.data(), FromHex(one[2]).data(), 32), 0);
        cipher.Decipher(block);
        EXPECT_EQ(std::memcmp(block.data(), FromHex(one[1]).data(), 32), 0);
    }
}

TEST_F(SerializationTest, FilesAreEncipheredAndComeBack)
{
    for (size_t size : {0, 1, 31, 32, 33, 70000}) {
        std::string bytes(size, 'x'), encoded(RijndaelEncoder::EncodeBytes(bytes));
        EXPECT_EQ(encoded.size(), 96 + size / 32 * 32);
        EXPECT_NE(encoded, RijndaelEncoder::EncodeBytes(bytes));
        EXPECT_EQ(RijndaelEncoder::DecodeBytes(encoded), bytes);
        for (size_t cut : {size_t(0), size_t(63), size_t(64), encoded.size() - 1})
            EXPECT_THROW(RijndaelEncoder::DecodeBytes(std::string_view(encoded).substr(0, cut)), std::exception);
    }
    EXPECT_THROW(RijndaelEncoder::EncodeBytes(std::string(size_t(1) << 20, 'x')), std::length_error);
    TakeErrors();

    SimpleGrowableBuffer buffer(100, 1000);
    EXPECT_EQ(buffer.GetBytes(150).size(), 200u);
    EXPECT_EQ(buffer.GetBytes(5000).size(), 1000u);
    EXPECT_EQ(TakeErrors(), "");
    EXPECT_EQ(buffer.GetBytes(5000).size(), 1000u);
    EXPECT_NE(TakeErrors(), "");
}

TEST_F(SerializationTest, WhatIsEmptyIsLeftOut)
{
    constexpr auto brief = SerializationUtils::DefaultJsonSerializerSettings;
    constexpr auto full = SerializationUtils::OnlineJsonSerializerSettings;
    Diary diary;
    EXPECT_EQ(Written(diary, brief), JToken::parse(R"({"place":" ","cached":{}})"));
    diary.parts["nothing"];
    EXPECT_EQ(Written(diary, full), JToken::parse(R"({"lives":3,"pages":0,"isOpen":false,"mood":"calm","place":" ",
                                                      "cached":{"number":0}})"));
    diary.parts["one"].size = 1;
    diary.best = diary.parts["one"];
    diary.lives = 0;
    diary.date.seconds = 0;
    diary.mood = Mood::Wild;
    EXPECT_EQ(Written(diary, brief), JToken::parse(R"({"lives":0,"mood":"wild","date":"1970-01-01T00:00:00Z",
        "parts":{"nothing":{},"one":{"size":1}},"best":{"size":1},"place":" ","cached":{}})"));

    EXPECT_EQ(Read("{}", brief).lives, 7);
    EXPECT_EQ(Read("{}", full).lives, 3);
}

TEST_F(SerializationTest, ValuesAreReadWithGoodWill)
{
    struct Case {
        const char* json;
        std::function<bool(const Diary&)> isRight;
        bool hasError = false;
    } cases[] = {
        {R"({"pages":2.0})", [](auto& one) { return one.pages == 2; }},
        {R"({"pages":2.01})", [](auto& one) { return one.pages == 3; }},
        {R"({"pages":-0.7})", [](auto& one) { return one.pages == 0; }},
        {R"({"mood":"WILD"})", [](auto& one) { return one.mood == Mood::Wild; }},
        {R"({"mood":1})", [](auto& one) { return one.mood == Mood::Wild; }},
        {R"({"mood":"odd","lives":1})", [](auto& one) { return one.mood == Mood::Calm && one.lives == 1; }},
        {R"({"lives":"many","text":"a"})", [](auto& one) { return one.lives == 7 && one.text == "a"; }},
        {R"({"lives":1e99})", [](auto& one) { return one.lives == 7; }},
        {R"({"numbers":[1,"x",3]})",
         [](auto& one) {
             return one.numbers == std::vector{1, 3};
         }},
        {R"({"shared":{"size":4}})", [](auto& one) { return one.shared && one.shared->size == 4; }},
        {R"({"place":"1 2"})", [](auto& one) { return one.place.y == "2"; }},
        {R"({"place":[]})", [](auto& one) { return one.place.x.empty(); }, true},
    };
    for (auto& one : cases) {
        EXPECT_TRUE(one.isRight(Read(one.json))) << one.json;
        EXPECT_EQ(TakeErrors() != "", one.hasError) << one.json;
    }
    // A cached record is written as it was read, whatever has changed since.
    Diary diary = Read(R"({"cached":{"number":1,"other":[2]}})");
    diary.cached.number = 5;
    EXPECT_EQ(Written(diary, {})["cached"], JToken::parse(R"({"number":1,"other":[2]})"));
}

TEST_F(SerializationTest, RecordsAreKeptSoByDefault)
{
    CloudManager::Init({.fileTypes = {FileType::Create<Diary>("Diary", "diaries", false)}});
    FileHandle& handle = *CloudManager::GetOrCreateHandle<Diary>("mine");
    std::mt19937 random(1);
    auto& diary = handle.GetData<Diary>();
    // Longer than the room that it is packed into.
    for (int i = 0; i < 1500000; i++)
        diary.text += char('a' + random() % 4);
    diary.SetChangesSinceSave(1);
    EXPECT_TRUE(handle.Save());
    std::string bytes = engine::Files::Read(handle.LocalFilePath()).value();
    EXPECT_LT(bytes.size(), size_t(1) << 20);
    auto copy = SerializationUtils::Load<Diary>(handle.LocalFilePath(), SerializationFlags::CompressedAndEncrypted);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->text, diary.text);

    // What doesn't fit there even when it is packed isn't written.
    for (char& c : diary.text)
        c = char(32 + random() % 90);
    diary.SetChangesSinceSave(1);
    EXPECT_FALSE(handle.Save());
    EXPECT_NE(TakeErrors().find("Failed to compress"), std::string::npos);
    EXPECT_EQ(engine::Files::Read(handle.LocalFilePath()), bytes);

    std::string path = engine::Files::InData("plain");
    engine::Files::Write(path, R"({"lives":5})");
    EXPECT_EQ(SerializationUtils::Load<Diary>(path, SerializationFlags::Compressed)->lives, 5);
    EXPECT_FALSE(SerializationUtils::Load<Diary>(path, SerializationFlags::Encrypted));
    EXPECT_NE(TakeErrors().find("Failed to decrypt"), std::string::npos);
    engine::Files::Write(path, "[5]");
    EXPECT_FALSE(SerializationUtils::Load<Diary>(path, SerializationFlags::None));
    EXPECT_NE(TakeErrors().find("Failed to deserialize"), std::string::npos);
}
