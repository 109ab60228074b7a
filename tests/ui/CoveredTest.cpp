#include "engine/content/Content.h"
#include "engine/gui/Panel.h"
#include "ui/front/GUIScreen_Title.h"
#include "ui/run/HUDPieces.h"

#include "tests/ui/Covered.h"
#include "tests/ui/PlayedGame.h"

using namespace vantrel;

namespace {

class CoveredTest : public PlayedGame {};

} // namespace

TEST_F(CoveredTest, FindsWhatLiesOnAButtonOrItsText)
{
    Instantiate(Content::Load<Object>("scenes/Start"));
    ASSERT_TRUE(RunUntil(IsOn<GUIScreen_Title>));
    RunFrames(60);
    EXPECT_EQ(FindCovered(), "");
    const GUIButton& ride = *GUIPiece::Get<GUIPiece_CommonGoButton>()->button;
    Object& plate = Object::Create("plate", &GUIScreenManager::Instance()->GetObject(), false);
    plate.AddComponent<Panel>().depth = 1000;
    auto& sprite = plate.AddComponent<Sprite>();
    sprite.SetSpriteName("Plate");
    sprite.SetSize(200, 1000);
    plate.GetTransform().SetWorldPosition(ride.GetTransform().WorldPosition());
    plate.SetActive(true);
    RunFrames();
    std::string found = FindCovered();
    EXPECT_NE(found.find("/Go lies under /Screens/plate"), found.npos) << found;
    EXPECT_NE(found.find("\"Ride!\" lies under /Screens/plate"), found.npos) << found;
}
