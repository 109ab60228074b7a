#include "engine/content/Content.h"
#include "engine/system/Options.h"
#include "tests/net/PeerProcess.h"
#include "tools/riders/Matches.h"
#include "ui/front/GUIScreen_Launcher.h"

#include <cstdlib>
#include <gtest/gtest.h>

// The search for leaks would also look where graphics drivers have memory for each thread. Where that lies is guessed,
// and one guess in some hundreds ends the tests.
// New memory is filled with 255, as what is read before it is written would often pass for a harmless 0.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0:max_malloc_fill_size=65536:malloc_fill_byte=255";
}
// A null pointer is often noticed in a header that everybody uses: only the stack tells who has called it.
extern "C" const char* __ubsan_default_options() { return "print_stacktrace=1"; }

// The tests bring some content of their own.
int main(int argumentCount, char** arguments)
{
    setenv("LC_ALL", "C", 1);
    // Other fonts of this computer would change what is seen.
    setenv("FONTCONFIG_FILE", VANTREL_TEST_CONTENT "/fonts.conf", 1);
    engine::Content::AddFolder(VANTREL_TEST_CONTENT);
    if (PlayAsPeer() || vantrel::PlayInMatch())
        return 0;
    vantrel::GUIScreen_Launcher::SetBeginsAtTitle(true);
    // What a test meets by chance, it meets each time.
    char seed[] = "--seed", number[] = "1";
    char* always[] = {arguments[0], seed, number};
    engine::Options::Read(3, always);
    testing::InitGoogleTest(&argumentCount, arguments);
    return RUN_ALL_TESTS();
}
