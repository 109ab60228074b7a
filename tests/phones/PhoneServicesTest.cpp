#include "phones/PhoneServices.h"
#include "tests/TestGame.h"

using namespace vantrel;

using PhoneServicesTest = TestGame;

TEST_F(PhoneServicesTest, PermissionsAreAnsweredTogether)
{
    auto& manager = Object::Create("AndroidUtilsManager").AddComponent<Quenlow::AndroidUtilsManager>();
    std::string answers;
    Quenlow::AndroidPermission::Granted.Add({[&](const std::string& permission) { answers += permission + " "; }});
    manager.RequestStarted("camera");
    RunFrames(2);
    manager.RequestStarted("camera");
    manager.RequestStarted("microphone");
    RunFrames(2);
    EXPECT_EQ(answers, "");
    RunFrames(5);
    EXPECT_EQ(answers, "camera microphone ");
}
