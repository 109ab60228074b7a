// All that flies, sparks and glows.
#include "core/Pool.h"
#include "engine/content/Content.h"
#include "engine/picture/ParticleSystem.h"
#include "presentation/effects/FXEffects.h"

#include "tests/TestGame.h"

using namespace vantrel;

namespace {

class EffectsTest : public TestGame {
protected:
    static int Particles(Object& effect)
    {
        int count = 0;
        for (const ParticleSystem* particles : effect.GetComponentsInChildren<ParticleSystem>())
            count += particles->Count();
        return count;
    }
};

TEST_F(EffectsTest, EveryOneIsSeenEachTimeThePoolHandsItOut)
{
    Object::Create("Pool").AddComponent<Pool>();
    int checked = 0;
    std::vector<std::string> addresses = Content::Addresses("effects/");
    for (const std::string& address : Content::Addresses("threats/"))
        addresses.push_back(address);
    for (const std::string& address : addresses) {
        auto* prefab = dynamic_cast<Object*>(Content::LoadThing(address));
        if (!prefab || prefab->GetComponentsInChildren<ParticleSystem>(true).empty())
            continue;
        checked++;
        for (int life = 0; life < 2; life++) {
            Ref<Object> effect = Pool::Spawn(prefab, {}, Quat());
            ASSERT_TRUE(effect) << address;
            // Where nothing on the effect begins it, its owner does.
            if (!effect->GetComponentInChildren<FXEmissionController>())
                for (ParticleSystem* particles : effect->GetComponentsInChildren<ParticleSystem>())
                    particles->Play();
            int most = 0;
            // What is left on a way must be carried along one.
            for (int i = 0; i < 90 && most == 0 && effect; i++) {
                effect->GetTransform().SetPosition({float(i) * 10, 0, 0});
                RunFrames();
                most = effect ? Particles(*effect) : 0;
            }
            EXPECT_GT(most, 0) << address << ", life " << life;
            if (effect && effect->IsActiveInHierarchy())
                Pool::Despawn(effect.Get());
            RunFrames(2);
        }
    }
    EXPECT_GT(checked, 100);
}

} // namespace
