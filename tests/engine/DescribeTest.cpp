#include "engine/content/Describe.h"
#include "engine/content/Fields.h"
#include "engine/content/Unused.h"
#include "tests/TestGame.h"

namespace engine {
namespace {

struct Shade {
    RECORD(Shade)
    Unused<bool> isSoft{true};
    float depth = 2;
};

class Parasol : public Component {
    COMPONENT(Parasol, Component)
public:
    Unused<std::vector<std::string>> stripes;
    std::vector<Shade> shades;
    float width = 3;
};

FIELDS(Shade, isSoft, depth)
FIELDS(Parasol, stripes, shades, width)

// Also the fields of a list's entries, whose defaults aren't known.
TEST(DescribeTest, SaysWhichSettingsDoNothing)
{
    testing::internal::CaptureStdout();
    EXPECT_TRUE(Describe("Parasol"));
    std::string text = testing::internal::GetCapturedStdout();
    auto saysSo = [&](std::string_view field) {
        size_t line = text.find(field);
        return text.substr(line, text.find('\n', line) - line).find("does nothing") != text.npos;
    };
    EXPECT_TRUE(saysSo("stripes"));
    EXPECT_TRUE(saysSo("isSoft")) << text;
    EXPECT_FALSE(saysSo("depth"));
    EXPECT_FALSE(saysSo("width"));
}

} // namespace
} // namespace engine
