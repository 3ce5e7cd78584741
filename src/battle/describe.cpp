#include "battle/describe.h"

#include "base/registry/class_builder.h"
#include "battle/buffs/buff_classes.h"
#include "battle/flow/flow_classes.h"
#include "battle/levels/level_classes.h"
#include "battle/replay/replay_classes.h"
#include "battle/scene/scene_classes.h"
#include "battle/skills/skill_classes.h"
#include "battle/units/unit_classes.h"
#include "battle/view/effects/effect_particle_base.h"
#include "data/describe_data.h"

namespace rail {

void DescribeBattle(ClassRegistry& classes) {
    classes.Include(battle::DescribeBattleBuffs);
    classes.Include(battle::DescribeBattleFlow);
    classes.Include(battle::DescribeBattleLevels);
    classes.Include(battle::DescribeBattleReplay);
    classes.Include(DescribeBattleScene);
    classes.Include(battle::DescribeBattleSkills);
    classes.Include(battle::DescribeBattleUnits);
    classes.Include(DescribeData);
    classes.Add<EffectParticleBase, battle::EffectBase>("EffectParticleBase");
}

}  // namespace rail
