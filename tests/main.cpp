#include "engine/content/Content.h"

#include <gtest/gtest.h>

int main(int argumentCount, char** arguments)
{
    engine::Content::AddFolder("tests/content");
    engine::Content::AddFolder("content");
    testing::InitGoogleTest(&argumentCount, arguments);
    return RUN_ALL_TESTS();
}
