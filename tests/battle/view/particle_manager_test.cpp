/*
 * Checks which effects the particle manager still reaches after one is hidden, one is destroyed
 * and all are cleared. The fixture fills EffectFactory with one row, and each effect gets a
 * particle system on its own object, so a test can change one alone.
 */
#include "battle/view/effects/particle_manager.h"

#include <gtest/gtest.h>

#include "battle/view/effects/effect_particle_base.h"
#include "tests/data/sample_tables.h"

namespace rail {
namespace {

class ParticleManagerTest : public testing::Test, protected SampleTables {
protected:
    ParticleManagerTest() {
        Register("EffectFactory", tables::EffectFactory, "<a id='11100001' idCN='smoke'><mod>粒子特效</mod></a>");
        manager.InitParams();
    }
    EffectParticleBase& Smoke() {
        EffectParticleBase* smoke = manager.Create(11100001);
        engine::GameObject& container = engine::GameObject::Create("smoke");
        smoke->_container = container;
        smoke->particleSys = container.AddComponent<engine::ParticleSystem>();
        return *smoke;
    }

    // Registers the manager first, then binds the reference to it. Members come before the
    // constructor's body, which can therefore call InitParams.
    ParticleManager& manager = (CBus::Instance().RegManager("ParticleManager", Make<ParticleManager>()),
                                CBus::Instance().Get<ParticleManager>("ParticleManager"));
};

TEST_F(ParticleManagerTest, PausesAllLiveEffects) {
    const EffectParticleBase &first = Smoke(), &hidden = Smoke(), &gone = Smoke();
    hidden._container->SetActive(false);
    engine::GameObject::DestroyImmediate(gone._container.Get());
    manager.Pause(true);
    EXPECT_TRUE(first.particleSys->IsPaused());
    EXPECT_FALSE(hidden.particleSys->IsPaused());
    // Showing it again doesn't bring it back, since the first Pause dropped it.
    hidden._container->SetActive(true);
    manager.Pause(false);
    EXPECT_TRUE(first.particleSys->IsPlaying());
    manager.Pause(true);
    EXPECT_FALSE(hidden.particleSys->IsPaused()) << "it was forgotten";

    manager.Clear();
    manager.Pause(false);
    // Cleared effects keep their state, so the unpause no longer reaches it.
    EXPECT_TRUE(first.particleSys->IsPaused());
}

}  // namespace
}  // namespace rail
