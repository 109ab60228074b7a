#include "engine/content/Content.h"

#include <cstdlib>
#include <gtest/gtest.h>

// The graphics driver keeps a little for itself when it is unloaded.
extern "C" const char* __lsan_default_suppressions() { return "leak:<unknown module>"; }

// The tests bring some content of their own.
int main(int argumentCount, char** arguments)
{
    setenv("LC_ALL", "C", 1);
    engine::Content::AddFolder(VANTREL_TEST_CONTENT);
    testing::InitGoogleTest(&argumentCount, arguments);
    return RUN_ALL_TESTS();
}
