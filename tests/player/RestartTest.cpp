// One run after the other, as people play for an hour.
#include "engine/content/Content.h"
#include "engine/system/Random.h"
#include "missions/Mission.h"

#include "tests/TestGame.h"

#if defined(__SANITIZE_ADDRESS__)
// GCC has this function, but no header that declares it.
extern "C" size_t __sanitizer_get_current_allocated_bytes();
static size_t AllocatedBytes() { return __sanitizer_get_current_allocated_bytes(); }
#else
#include <malloc.h>
static size_t AllocatedBytes() { return mallinfo2().uordblks + mallinfo2().hblkhd; }
#endif

using namespace vantrel;

namespace {

class RestartTest : public TestGame {};

} // namespace

TEST_F(RestartTest, NothingIsLeftOfFormerRuns)
{
    // Some memory grows in the first few runs, and perhaps once more later. Only what each run adds counts.
    constexpr int warmUp = 8, runs = 24;
    Random::Seed(1);
    Instantiate(Content::Load<Object>("scenes/Start"));
    RunFrames(90);
    ASSERT_TRUE(Mission::Instance());
    Mission::Instance()->Begin();
    RunFrames(180);
    size_t before = 0, halfway = 0;
    for (int run = 0; run < warmUp + runs; run++) {
        if (run == warmUp)
            before = AllocatedBytes();
        if (run == warmUp + runs / 2)
            halfway = AllocatedBytes();
        ASSERT_TRUE(Mission::Instance() && Mission::Instance()->IsRunning()) << run;
        RunFrames(120);
        Mission::Instance()->Restart();
        RunFrames(240);
    }
    double first = double(halfway) - double(before), second = double(AllocatedBytes()) - double(halfway);
    EXPECT_LT(std::min(first, second), runs / 2 * 4000.0);
}
