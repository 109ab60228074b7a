#include "core/HashtableUtils.h"
#include "core/GZip.h"
#include "core/TimeUtils.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace vantrel;

enum class Weather { Sunny, Snowy, Stormy };

TEST(HashtableUtilsTest, ReadsWhatIsThereAndTheDefaultOtherwise)
{
    auto table = HashtableUtils::Decode(R"({"whole": 12, "cut": -2.9, "huge": 1e300, "text": "12", "word": "twelve",
        "yes": true, "loud": "TRUE", "none": null, "weather": "sNoWy", "number": "2", "list": [1], "table": {"a": 1},
        "date": "2024-03-05T17:04:09.123Z"})");
    ASSERT_TRUE(table);
    auto integer = [&](const char* key) { return HashtableUtils::GetInt(*table, key, 7); };
    EXPECT_EQ(integer("whole"), 12);
    EXPECT_EQ(integer("cut"), -2);
    EXPECT_EQ(integer("huge"), INT_MAX);
    EXPECT_EQ(integer("text"), 12);
    for (const char* key : {"word", "yes", "none", "missing", "list"})
        EXPECT_EQ(integer(key), 7) << key;
    EXPECT_TRUE(HashtableUtils::GetBool(*table, "loud"));
    EXPECT_FALSE(HashtableUtils::GetBool(*table, "whole"));
    EXPECT_EQ(HashtableUtils::GetString(*table, "whole"), "12");
    EXPECT_EQ(HashtableUtils::GetString(*table, "none", "default"), "default");
    EXPECT_EQ(HashtableUtils::GetEnum<Weather>(*table, "weather"), Weather::Snowy);
    EXPECT_EQ(HashtableUtils::GetEnum<Weather>(*table, "number"), Weather::Stormy);
    EXPECT_EQ(HashtableUtils::GetEnum<Weather>(*table, "word"), Weather::Sunny);
    EXPECT_EQ(HashtableUtils::GetArrayList(*table, "list").size(), 1);
    EXPECT_EQ(HashtableUtils::GetArrayList(*table, "table").size(), 0);
    EXPECT_EQ(TimeUtils::ToSortable(HashtableUtils::GetDate(*table, "date")), "2024-03-05T17:04:09");
    EXPECT_EQ(HashtableUtils::GetDate(*table, "word"), TimeUtils::SmallestDate);
}

TEST(HashtableUtilsTest, RefusesDocumentsThatWouldFillTheMemory)
{
    EXPECT_FALSE(HashtableUtils::Decode("{\"a\": 1"));
    EXPECT_FALSE(HashtableUtils::Decode(std::string(100000, '[')));
    std::string tables = "[";
    for (int i = 0; i < 1000000; i++)
        tables += "{},";
    EXPECT_FALSE(HashtableUtils::Decode(tables + "{}]"));
    EXPECT_EQ(HashtableUtils::Encode("cut \xC3"), "\"cut \xEF\xBF\xBD\"");
}

TEST(HashtableUtilsTest, PacksAndUnpacksTexts)
{
    std::string packed = CompressionUtils::CompressBinaryGzip("ten bytes.");
    EXPECT_EQ(packed.size(), 256);
    EXPECT_EQ(packed.back(), '\0');
    EXPECT_EQ(CompressionUtils::DecompressTextGzip(packed), "ten bytes.");
    EXPECT_EQ(CompressionUtils::DecompressTextGzip(packed, 9), std::nullopt);
    EXPECT_EQ(CompressionUtils::DecompressTextGzip(packed.substr(0, 20)), std::nullopt);
    EXPECT_EQ(CompressionUtils::DecompressTextGzip("no gzip at all"), std::nullopt);
    std::string snow(1000000, 'x');
    EXPECT_EQ(CompressionUtils::DecompressTextGzip(CompressionUtils::CompressBinaryGzip(snow)), snow);
}

TEST(HashtableUtilsTest, ReadsDates)
{
    EXPECT_EQ(TimeUtils::ConvertToUnixTimestamp(1.9), 1);
    EXPECT_EQ(TimeUtils::Parse("1970-01-02"), 86400);
    EXPECT_EQ(TimeUtils::Parse("1970-01-01 02:00:01+02:00"), 1);
    EXPECT_EQ(TimeUtils::Parse("1969-12-31T23:59:59Z"), -1);
    EXPECT_EQ(TimeUtils::ToSortable(-1), "1969-12-31T23:59:59");
    EXPECT_EQ(TimeUtils::ToSortable(TimeUtils::SmallestDate), "0001-01-01T00:00:00");
    for (const char* wrong : {"", "2024-02-30", "2024-03-05T25:00:00", "2024-3-5", "2024-03-05T17:04:09 o'clock"})
        EXPECT_EQ(TimeUtils::Parse(wrong), std::nullopt) << wrong;
}
