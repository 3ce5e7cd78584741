/*
 * Registers the effect classes in a class registry, under the names and with the members by which
 * they can be reached at run time. DescribeEffects is the single entry: it includes the data
 * descriptions, adds the shared bases and the particle manager, and then lets each family add its
 * own kinds. The bases come before the families because the kinds name them as their parents.
 */
#include "battle/view/effects/effect_classes.h"

#include "base/registry/class_builder.h"
#include "battle/units/unit.h"
#include "battle/view/effects/effect_families.h"
#include "battle/view/effects/effect_particle_base.h"
#include "battle/view/effects/particle_manager.h"
#include "data/describe_data.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::battle {

void DescribeEffects(ClassRegistry& classes) {
    classes.Include(DescribeData);
    // A pointer to a virtual member calls the override of the actual object, so SetScale,
    // registered once here, still runs AttackAreaEffect's version on such an effect. A kind has to
    // register only what it adds.
    classes.Add<EffectBase, Product>("EffectBase")
        .Property("isEnd", &EffectBase::isEnd)
        .Property("container", &EffectBase::container)
        .Property("view", &EffectBase::view)
        .Property(
            "direction", +[](const EffectBase& effect) { return Sign(effect.direction); })
        .Field("isCantPauseByEffectPause", &EffectBase::isCantPauseByEffectPause)
        .Method("GetOwner", &EffectBase::GetOwner)
        .Method("SetOwner", &EffectBase::SetOwner)
        .Method("SetDirection", &EffectBase::SetDirection)
        .Method("SetLocalPosition", &EffectBase::SetLocalPosition)
        .Method("SetPosition", &EffectBase::SetPosition)
        .Method("Centre", &EffectBase::Centre)
        .Method("SetScale", &EffectBase::SetScale)
        .Method("SetRotation", &EffectBase::SetRotation)
        .Method("SetParent", &EffectBase::SetParent)
        .Method("SetActive", &EffectBase::SetActive)
        .Method("SetOffsetX", &EffectBase::SetOffsetX)
        .Method("SetOffsetY", &EffectBase::SetOffsetY)
        .Method("SetOffsetZ", &EffectBase::SetOffsetZ)
        .Method("AddOffsetX", &EffectBase::AddOffsetX)
        .Method("AddOffsetY", &EffectBase::AddOffsetY)
        .Method("AddOffsetZ", &EffectBase::AddOffsetZ)
        .Method("SetDelayFrame", &EffectBase::SetDelayFrame)
        .Method("SetTotalFrame", &EffectBase::SetTotalFrame)
        .Method("Excute", &EffectBase::Excute)
        .Method("OnEnd", &EffectBase::OnEnd);
    // Both forms of SetRotation, with one angle and with three, share a name. The cast picks the
    // second, since the bare name would be ambiguous.
    classes.Add<EffectViewBase, EffectBase>("EffectViewBase")
        .Method("SetRotation", &EffectBase::SetRotation)
        .Method("SetRotation", static_cast<void (EffectViewBase::*)(float, float, float)>(&EffectViewBase::SetRotation))
        .Method("SetSortOrder", &EffectViewBase::SetSortOrder)
        .Method("GetPositionZ", &EffectViewBase::GetPositionZ);

    classes.Add<ParticleManager, ManagerBase>("ParticleManager")
        .Method("Create", &ParticleManager::Create)
        .Method("Pause", &ParticleManager::Pause);

    // A new family needs its function declared in effect_families.h and called here, or its kinds
    // stay unregistered.
    DescribeSkeletalEffects(classes);
    DescribeCompositeEffects(classes);
    DescribeParticleEffects(classes);
    DescribeAssetEffects(classes);
    DescribeFigureEffects(classes);
    DescribeScreenEffects(classes);
    DescribePostEffects(classes);
    DescribeShakes(classes);
}

}  // namespace rail::battle
