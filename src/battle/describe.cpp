/*
 * Gathers the class descriptions of the battle code behind one function, so that a caller needs to
 * know only DescribeBattle. The functions of the separate areas are handed to the registry's
 * Include and not called here directly. An area can include what it builds on in the same way, as
 * DescribeBattleControl does with DescribeData. A new area needs its header above and a line in
 * the list, unless another description already includes it.
 */
#include "battle/describe.h"

#include "base/registry/class_builder.h"
#include "battle/actions/action_classes.h"
#include "battle/buffs/buff_classes.h"
#include "battle/bullets/bullet_classes.h"
#include "battle/card_ai/card_ai_classes.h"
#include "battle/cards/card_classes.h"
#include "battle/control/control_classes.h"
#include "battle/flow/flow_classes.h"
#include "battle/levels/level_classes.h"
#include "battle/replay/replay_classes.h"
#include "battle/scene/scene_classes.h"
#include "battle/skills/skill_classes.h"
#include "battle/teams/team_classes.h"
#include "battle/units/unit_classes.h"
#include "battle/view/bullets/bullet_view_classes.h"
#include "battle/view/effects/effect_classes.h"
#include "battle/view/scenery/scenery_classes.h"
#include "battle/view/screen/screen_classes.h"
#include "battle/view/units/unit_view_classes.h"
#include "battle/view/weather/weather_views.h"
#include "battle/weather/weather_classes.h"

namespace rail {

void DescribeBattle(ClassRegistry& classes) {
    classes.Include(battle::DescribeBattleActions);
    classes.Include(battle::DescribeBattleBuffs);
    classes.Include(battle::DescribeBattleBullets);
    // Covers the controllers of all kinds described there, the card controller among them.
    classes.Include(battle::DescribeBattleControl);
    classes.Include(battle::DescribeBattleFlow);
    classes.Include(battle::DescribeBattleLevels);
    classes.Include(battle::DescribeBattleReplay);
    // Has no battle:: prefix because it isn't declared in that namespace, unlike its neighbours.
    classes.Include(DescribeBattleScene);
    classes.Include(battle::DescribeBattleScenery);
    classes.Include(battle::DescribeBattleScreen);
    classes.Include(battle::DescribeBattleSkills);
    classes.Include(battle::DescribeBulletViews);
    classes.Include(battle::DescribeCards);
    classes.Include(battle::DescribeCardAI);
    classes.Include(battle::DescribeTeams);
    classes.Include(battle::DescribeBattleUnits);
    classes.Include(battle::DescribeUnitViews);
    classes.Include(battle::DescribeWeather);
    classes.Include(battle::DescribeWeatherViews);
    classes.Include(battle::DescribeEffects);
}

}  // namespace rail
