#include "world/scenery/WaterContact.h"

#include "engine/content/Fields.h"
#include "engine/object/Object.h"
#include "player/Player_Skier.h"
#include "player/effects/FXWaterEffects.h"
#include "world/scenery/Ocean.h"
#include "world/scenery/River.h"

namespace vantrel {

FIELDS(WaterContact, skin)

// Level at 0 where there is neither sea nor river.
static void FindSurface(float posX, float& height, Vec2& normal)
{
    height = 0;
    normal = {0, 1};
    if (Ocean* ocean = Ocean::Instance())
        ocean->GetHeightAndNormal(posX, height, normal);
    float riverHeight = 0;
    Vec2 riverNormal;
    if (River::Instance() && River::Instance()->GetHeightAndNormal(posX, riverHeight, riverNormal) &&
        riverHeight > height) {
        height = riverHeight;
        normal = riverNormal;
    }
}

void WaterContact::OnCreated() { FXWaterEffects::FindSurface = FindSurface; }

// From a copy of the list: a hero who touches water may be given another body at once.
void WaterContact::OnFixedStep()
{
    m_actors.assign(Actor::AllActors().begin(), Actor::AllActors().end());
    for (const Ref<Actor>& actor : m_actors)
        if (actor && actor->IsActiveAndEnabled())
            Touch(*actor);
}

static bool FindWater(float posX, float& height, Vec2& normal)
{
    if (River::Instance() && River::Instance()->GetHeightAndNormal(posX, height, normal))
        return true;
    return Ocean::Instance() && Ocean::Instance()->GetHeightAndNormal(posX, height, normal);
}

// Measured at the foot of a body: so one that floats stands on the water.
void WaterContact::Touch(Actor& actor)
{
    Vec2 position = actor.GetTransform().WorldPosition().XY();
    Vec2 foot{position.x, position.y - actor.MinHeightAboveGround()};
    float height = 0;
    Vec2 normal;
    if (!FindWater(foot.x, height, normal))
        return;
    float depth = (height - foot.y) * normal.y;
    float submergeSpeed = -Dot(actor.Velocity(), normal);
    bool wasInWater = actor.InWater();
    // Only a body that sinks into the water enters it, not one that rises out of it.
    if (depth < (wasInWater ? -skin : 0) || (!wasInWater && submergeSpeed <= 0))
        return;
    if (!wasInWater)
        if (auto* skier = actor.GetComponent<Player_Skier>())
            skier->OnPreEnterWater({foot.x, height}, normal);
    if (actor.IsActiveAndEnabled())
        actor.TouchWater({foot.x, height}, normal, depth, submergeSpeed);
}

} // namespace vantrel
